import { type Href, router, useIsFocused, useNavigation } from 'expo-router';
import { useEffect } from 'react';

/**
 * Leaves this screen: back to the one before it, or home where there is none. A screen that is no
 * longer in front stays: the user has already gone on, and would lose the screen that they are on.
 */
export function useLeaveScreen(): () => void {
  const navigation = useNavigation();
  return () => {
    if (!navigation.isFocused()) return;
    if (router.canGoBack()) router.back();
    else router.replace('/');
  };
}

/** Closes everything that lies over the home screen, and opens another screen on top if asked to. */
export function returnHome(next?: Href): void {
  router.dismissTo('/');
  if (next) router.push(next);
}

/** The same from a screen that has done its work, as long as it is in front. */
export function useReturnHome(): () => void {
  const navigation = useNavigation();
  return () => {
    if (navigation.isFocused()) returnHome();
  };
}

/** In the place of a screen that has nothing to show: back to the inbox that lies beneath it. */
export function GoHome() {
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) router.dismissTo('/');
  }, [isFocused]);
  return null;
}
