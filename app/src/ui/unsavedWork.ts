import { useNavigation } from 'expo-router';
import { usePreventRemove } from 'expo-router/react-navigation';
import { useRef } from 'react';

import { useI18n } from '../appearance/language';
import { askInAlert } from '../platform/alerts';

/**
 * Asks before the way back takes what was changed on this screen with it. `isUnsaved` is false while it
 * is being saved: the screen may then leave by itself. `save` tells whether it has worked; leave it out
 * while what stands there can't be saved.
 */
export function useUnsavedWork(isUnsaved: boolean, save?: () => Promise<boolean>): void {
  const { t } = useI18n();
  const navigation = useNavigation();
  const isAsking = useRef(false);

  usePreventRemove(isUnsaved, ({ data: { action } }) => {
    // Its source, if any, is another screen than this one.
    const goOn = () => navigation.dispatch({ ...action, source: action.source });
    const ask = async () => {
      const cancel = { text: t('Cancel'), answer: 'stay', style: 'cancel' } as const;
      const drop = { text: t("Don't save"), answer: 'drop', style: 'destructive' } as const;
      const keep = { text: t('Save'), answer: 'save' } as const;
      const answer = await askInAlert<'stay' | 'drop' | 'save'>({
        title: t('Save changes?'),
        buttons: save ? [cancel, drop, keep] : [cancel, drop],
      });
      const mayLeave = answer === 'drop' || (answer === 'save' && (await save?.()));
      // The user may have gone on to another screen meanwhile.
      if (mayLeave && navigation.isFocused()) goOn();
    };

    // Whatever else takes the screen away has its reason: its space is gone, or the session is over.
    if (action.type !== 'GO_BACK' && action.type !== 'POP') return goOn();
    if (isAsking.current) return;
    isAsking.current = true;
    void ask().finally(() => {
      isAsking.current = false;
    });
  });
}
