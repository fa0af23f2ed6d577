import { isSameValue } from '@wemblix/client/state';
import { useNavigation } from 'expo-router';
import { useRef, useState } from 'react';

import { LEAVING, useBusyAction } from './busyAction';
import { useLatestActions } from './latestActions';
import { useLeaveScreen } from './leaveScreen';
import { useUnsavedWork } from './unsavedWork';

/** Result of a save after which there are no unsaved changes. */
const SAVED = Symbol('saved');

interface EditorOptions<Draft> {
  /** The edited value. */
  draft: Draft;
  /** The last saved value. */
  saved: Draft;
  /** False if the draft is invalid. */
  canSave?: boolean;
  /** Saves the draft. Rejects or resolves to false if that fails. */
  save: () => Promise<unknown>;
  /** Error text if the server returns none. */
  failure?: string;
}

/** Like `useState(saved)`, but updates with `saved` as long as the user has made no changes. */
export function useDraft<Value extends string | object>(saved: Value) {
  const [edited, setEdited] = useState<Value>();
  if (edited !== undefined && isSameValue(edited, saved)) setEdited(undefined);
  return [edited ?? saved, setEdited] as const;
}

/**
 * The state of a screen with a "Save" button. If there are unsaved changes, the user is asked "Save
 * changes?" before the screen closes. If a request is pending, the question waits for its response.
 */
export function useEditor<Draft>({
  draft,
  saved,
  canSave: isComplete = true,
  save: send,
  failure,
}: EditorOptions<Draft>) {
  const navigation = useNavigation();
  const goBack = useLeaveScreen();
  const { busy, error, run, pending } = useBusyAction();
  const [isSaving, setSaving] = useState(false);
  const isLeaving = useRef(false);
  const canSave = isComplete && !busy;

  /** Closes the screen without the question. End a task of `run` with `return leave()`. */
  const leave = (close = goBack) => {
    // Another screen has been opened, from which the user can return.
    if (!navigation.isFocused()) return undefined;
    isLeaving.current = true;
    close();
    return LEAVING;
  };
  const isUnsaved = !isSameValue(draft, saved);
  const latest = useLatestActions({ send, draft: () => draft, isUnsaved: () => isUnsaved });
  const save = (onSaved?: () => unknown) =>
    run(async () => {
      const sent = latest.draft();
      setSaving(true);
      const result = await latest.send().finally(() => setSaving(false));
      if (result === false) return false;
      // The user may have edited the draft during the request.
      if (latest.isUnsaved() && !isSameValue(latest.draft(), sent)) return false;
      return onSaved?.() ?? SAVED;
    }, failure);

  useUnsavedWork({
    // If the user reverts a change while it is being saved, the server stores it nevertheless.
    isUnsaved: isUnsaved || isSaving,
    canSave: isComplete,
    save: () => save(),
    async finishSave() {
      const result = await pending();
      return result === SAVED || result === LEAVING;
    },
    isLeaving: () => isLeaving.current,
  });
  return {
    canSave,
    busy,
    /** Error of the last request, until the next one. */
    error,
    /** Resolves to true if there are no unsaved changes left. */
    save: () => save(),
    saveAndLeave: () => save(leave),
    /** Runs another request of the screen, such as a deletion, with the same `busy` and `error`. */
    run,
    leave,
  };
}
