import { useIsFocused, useNavigation, useRoute } from 'expo-router';
import { usePreventRemove } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent, useRef } from 'react';

import { useI18n } from '../appearance/language';
import { askInAlert } from '../platform/alerts';

/** Asks about what is unsaved on the screen in front. */
let askInFront: (() => Promise<boolean>) | undefined;

/** For whoever is about to take the screen in front away: false when its user would rather stay. */
export const mayLeaveScreen = async (): Promise<boolean> => (await askInFront?.()) ?? true;

/**
 * Asks before the way back takes what was changed on this screen with it. `isUnsaved` is false while it
 * is being saved: the screen may then leave by itself. `save` tells whether it has worked; leave it out
 * while what stands there can't be saved.
 */
export function useUnsavedWork(isUnsaved: boolean, save?: () => Promise<boolean>): void {
  const { t } = useI18n();
  const asked = useRef<Promise<boolean>>(undefined);
  const ask = useEffectEvent(async () => {
    const cancel = { text: t('Cancel'), answer: 'stay', style: 'cancel' } as const;
    const drop = { text: t("Don't save"), answer: 'drop', style: 'destructive' } as const;
    const keep = { text: t('Save'), answer: 'save' } as const;
    const answer = await askInAlert<'stay' | 'drop' | 'save'>({
      title: t('Save changes?'),
      buttons: save ? [cancel, drop, keep] : [cancel, drop],
    });
    return answer === 'drop' || (answer === 'save' && (await save?.()) === true);
  });
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!isUnsaved || !isFocused) return;
    const askOnce = () => {
      asked.current ??= ask().finally(() => {
        asked.current = undefined;
      });
      return asked.current;
    };
    askInFront = askOnce;
    return () => {
      if (askInFront === askOnce) askInFront = undefined;
    };
  }, [isUnsaved, isFocused]);

  const navigation = useNavigation();
  const { key } = useRoute();
  usePreventRemove(isUnsaved, async ({ data: { action } }) => {
    const { type, source } = action;
    // As it came: its source, if any, may be another screen.
    const goOn = () => navigation.dispatch({ ...action, source });
    // Whatever else takes the screen away has its reason: its space is gone, or the session is over.
    if (type !== 'GO_BACK' && type !== 'POP') return goOn();
    // Closed on the way to another screen, which then lies above this one.
    if (source && source !== key) return;
    // The user may have gone on to another screen meanwhile.
    if ((await mayLeaveScreen()) && navigation.isFocused()) goOn();
  });
}
