import { isSameValue } from '@wemblix/client/state';
import { useNavigation } from 'expo-router';
import { useRef, useState } from 'react';

import { LEAVING, useTask } from './busyAction';
import { useLatestActions } from './latestActions';
import { useLeaveScreen } from './leaveScreen';
import { useUnsavedWork } from './unsavedWork';

/** The outcome of a save that left nothing unsaved. */
const SAVED = Symbol('saved');

interface EditorOptions<Draft> {
  /** What the user sees and edits. */
  draft: Draft;
  /** The same as the server has it. */
  saved: Draft;
  /** Whether the draft is complete. */
  canSave?: boolean;
  /** Rejects on failure, or resolves to false. */
  save: () => Promise<unknown>;
  /** The error text where the server gives none. */
  failure?: string;
}

/**
 * The editable copy of a saved value. It follows that value, whoever changes it, until the user does, and
 * again once both are the same.
 */
export function useDraft<Value extends string | object>(saved: Value) {
  const [edited, setEdited] = useState<Value>();
  if (edited !== undefined && isSameValue(edited, saved)) setEdited(undefined);
  return [edited ?? saved, setEdited] as const;
}

/**
 * A screen with a "Save" button. Whatever takes the screen away asks "Save changes?" first, for as long
 * as the draft differs from what is saved, and waits for a save under way.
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
  const { busy, error, setError, run, pending } = useTask();
  const [isSaving, setSaving] = useState(false);
  const isLeaving = useRef(false);
  const canSave = isComplete && !busy;

  /** Closes the screen without a question. Return its value from a task of `run`. */
  const leave = (close = goBack) => {
    // Beneath another screen, the editor stays in use.
    if (!navigation.isFocused()) return undefined;
    isLeaving.current = true;
    close();
    return LEAVING;
  };
  const isUnsaved = !isSameValue(draft, saved);
  const latest = useLatestActions({ send, draft: () => draft, isUnsaved: () => isUnsaved });
  const save = (next?: () => unknown) =>
    run(async () => {
      const sent = latest.draft();
      setSaving(true);
      const outcome = await latest.send().finally(() => setSaving(false));
      if (outcome === false) return false;
      // What was typed meanwhile is still unsaved.
      if (latest.isUnsaved() && !isSameValue(latest.draft(), sent)) return false;
      return next?.() ?? SAVED;
    }, failure);

  useUnsavedWork({
    // Undone during its save, a change is saved all the same.
    isUnsaved: isUnsaved || isSaving,
    canSave: isComplete,
    save: () => save(),
    async finishSave() {
      const outcome = await pending();
      return outcome === SAVED || outcome === LEAVING;
    },
    isLeaving: () => isLeaving.current,
  });
  return {
    canSave,
    busy,
    /** Why the last save or other task failed. It stays until the next one. */
    error,
    /** For failures of what the screen saves apart from the draft. */
    setError,
    /** Resolves to true once everything is saved. */
    save: () => save(),
    saveAndLeave: () => save(leave),
    /** Runs another request of the screen, such as a deletion, under the same `busy` and `error`. */
    run,
    leave,
  };
}
