import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

/** Asks before the browser's own buttons take the screen away, or the whole page. */
export function useBrowserExits(isHeld: boolean, mayLeave: () => Promise<boolean>): void {
  const isFocused = useIsFocused();
  const ask = useEffectEvent(mayLeave);

  useEffect(() => {
    // Browsers that lack it tell only once they have gone back.
    if (!isHeld || !isFocused || !window.navigation) return;
    const { navigation } = window;
    const hold = async (event: NavigateEvent) => {
      // The router moves through the history too, once a screen has gone.
      const { navigationType, userInitiated, cancelable, destination } = event;
      if (navigationType !== 'traverse' || !userInitiated || !cancelable) return;
      event.preventDefault();
      if (await ask()) navigation.traverseTo(destination.key);
    };
    navigation.addEventListener('navigate', hold);
    return () => navigation.removeEventListener('navigate', hold);
  }, [isHeld, isFocused]);

  useEffect(() => {
    if (!isHeld) return;
    // The browser asks in its own words.
    const holdPage = (event: BeforeUnloadEvent) => event.preventDefault();
    window.addEventListener('beforeunload', holdPage);
    return () => window.removeEventListener('beforeunload', holdPage);
  }, [isHeld]);
}
