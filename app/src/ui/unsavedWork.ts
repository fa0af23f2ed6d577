import { createListeners } from '@wemblix/client/state';
import { useIsFocused, useNavigation, useRoute } from 'expo-router';
import { usePreventRemove } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent } from 'react';

import { useI18n } from '../appearance/language';
import { askInAlert } from '../platform/alerts';
import { askBeforeUnload, catchBrowserBack } from '../platform/browserLeave';
import { useLatestActions } from './latestActions';

/** Ask about unsaved changes, by the key of their screen. */
const questions = new Map<string, () => Promise<boolean>>();
/** Keys of screens whose changes the user has agreed to lose. */
const discarded = new Set<string>();
const endings = createListeners();

/** Call before closing all screens. Resolves to false if the user wants to stay. */
export async function mayLeaveScreens(): Promise<boolean> {
  for (const ask of [...questions.values()].reverse()) if (!(await ask())) return false;
  return true;
}

/** Whether any open screen has unsaved changes. Unlike `mayLeaveScreens`, it asks nothing. */
export const hasUnsavedWork = (): boolean =>
  [...questions.keys()].some((key) => !discarded.has(key));

/**
 * Call when `mayLeaveScreens` has resolved to true, but the screens close only if a request succeeds.
 * `hasUnsavedWork` ignores their changes until the returned function is called.
 */
export function discardUnsavedWork(): () => void {
  const keys = [...questions.keys()];
  for (const key of keys) discarded.add(key);
  endings.notify();
  return () => {
    for (const key of keys) discarded.delete(key);
  };
}

/** Calls the listener when changes of a screen are saved or discarded. */
export const subscribeUnsavedWorkEnd = endings.subscribe;

interface UnsavedWork {
  isUnsaved: boolean;
  /** Whether the question offers "Save". */
  canSave: boolean;
  /** Resolves to true once everything is saved. */
  save: () => Promise<boolean>;
  /** Waits for the pending request. Resolves to true if it has saved everything. */
  finishSave: () => Promise<boolean>;
  /** True once the screen closes by itself. */
  isLeaving: () => boolean;
}

/** Asks "Save changes?" before the screen closes. Only `useEditor` calls it. */
export function useUnsavedWork({ isUnsaved, ...work }: UnsavedWork): void {
  const { t } = useI18n();
  const navigation = useNavigation();
  const { key } = useRoute();
  const isFocused = useIsFocused();
  const latest = useLatestActions({
    async mayLeave() {
      if (await work.finishSave()) return true;
      const cancel = { text: t('Cancel'), answer: 'stay', style: 'cancel' } as const;
      const drop = { text: t("Don't save"), answer: 'drop', style: 'destructive' } as const;
      const keep = { text: t('Save'), answer: 'save' } as const;
      const answer = await askInAlert<'stay' | 'drop' | 'save'>({
        title: t('Save changes?'),
        // If another screen covers this one, its error would not be visible.
        buttons: work.canSave && isFocused ? [cancel, drop, keep] : [cancel, drop],
      });
      return answer === 'drop' || (answer === 'save' && (await work.save()));
    },
  });
  useEffect(() => {
    if (!isUnsaved) return;
    let asked: Promise<boolean> | undefined;
    const askOnce = () => {
      asked ??= latest.mayLeave().finally(() => {
        asked = undefined;
      });
      return asked;
    };
    questions.set(key, askOnce);
    return () => {
      questions.delete(key);
      endings.notify();
    };
  }, [isUnsaved, key, latest]);

  const leaveBy = async (goOn: () => void) => {
    const mayLeave = (await questions.get(key)?.()) ?? true;
    // The screen may be closing by itself after a save, or the user may have gone on to another one.
    if (mayLeave && !work.isLeaving() && navigation.isFocused()) goOn();
  };
  const askThen = useEffectEvent(leaveBy);
  useEffect(() => (isUnsaved ? askBeforeUnload() : undefined), [isUnsaved]);
  useEffect(() => {
    if (!isUnsaved || !isFocused) return;
    return catchBrowserBack((goOn) => {
      void askThen(goOn);
      return true;
    }, true);
  }, [isUnsaved, isFocused]);
  usePreventRemove(isUnsaved, ({ data: { action } }) => {
    const { type, source } = action;
    // Unchanged: `source` may be another screen.
    const goOn = () => navigation.dispatch({ ...action, source });
    // Other actions close the screen because its space is gone or the session has ended.
    if (work.isLeaving() || (type !== 'GO_BACK' && type !== 'POP')) return goOn();
    // Another screen opens, which would close this one. Keep it beneath instead.
    if (source && source !== key) return;
    void leaveBy(goOn);
  });
}
