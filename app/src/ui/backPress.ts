import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';
import { BackHandler } from 'react-native';

/** Gets the system's way back while this screen is in front; false leaves it to the system. */
export function useBackPress(onBack: () => boolean): void {
  const isFocused = useIsFocused();
  const goBack = useEffectEvent(onBack);
  useEffect(() => {
    if (!isFocused) return;
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => goBack());
    return () => subscription.remove();
  }, [isFocused]);
}
