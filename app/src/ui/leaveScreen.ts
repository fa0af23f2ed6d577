import { type Href, router, useIsFocused, useNavigation } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

/**
 * Returns a function that goes back, or to the inbox if there is no previous screen. Does nothing
 * if the screen isn't focused: that would close the screen that the user has opened since.
 */
export function useLeaveScreen(): () => void {
  const navigation = useNavigation();
  return () => {
    if (!navigation.isFocused()) return;
    // `router.back()` is delayed: a second tap would close the next screen.
    if (navigation.canGoBack()) navigation.goBack();
    else router.replace('/');
  };
}

/** Closes all screens above the inbox, and opens `next` if given. */
export function returnHome(next?: Href): void {
  router.dismissTo('/');
  if (next) router.push(next);
}

/** Like `returnHome`, but does nothing if the screen is no longer focused. */
export function useReturnHome(): () => void {
  const navigation = useNavigation();
  return () => {
    if (navigation.isFocused()) returnHome();
  };
}

/**
 * Rendered in place of a screen without content: closes it. Any web page can open one by a link, so
 * screens below it, which may have unsaved changes, stay open.
 */
export function Leave() {
  const isFocused = useIsFocused();
  const leave = useEffectEvent(useLeaveScreen());
  useEffect(() => {
    if (isFocused) leave();
  }, [isFocused]);
  return null;
}
