import { useIsFocused, useNavigation, useRoute } from 'expo-router';
import type { NavigationProp, ParamListBase } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent } from 'react';

import { subscribeBackButton } from '../platform/backButton';

/**
 * Handles the system's back button and the arrow in the header while the screen is focused. Return
 * false for the default action, which closes the screen.
 */
export function useBackPress(onBack: () => boolean): void {
  const navigation = useNavigation<NavigationProp<ParamListBase>>();
  const { key } = useRoute();
  const isFocused = useIsFocused();
  const goBack = useEffectEvent(onBack);
  useEffect(() => {
    if (!isFocused) return;
    const unsubscribeButton = subscribeBackButton(() => goBack());
    const unsubscribeArrow = navigation.addListener('beforeRemove', (event) => {
      const { type, source } = event.data.action;
      const isArrow = source === key && (type === 'POP' || type === 'GO_BACK');
      if (isArrow && goBack()) event.preventDefault();
    });
    return () => {
      unsubscribeButton();
      unsubscribeArrow();
    };
  }, [isFocused, navigation, key]);
}
