/** Has the browser ask, in its own words, before it closes or reloads the app. */
export function askBeforeUnload(): () => void {
  const hold = (event: Event) => event.preventDefault();
  window.addEventListener('beforeunload', hold);
  return () => window.removeEventListener('beforeunload', hold);
}

/** True keeps the browser where it is, until `goOn` sends it on. */
type OnBack = (goOn: () => void) => boolean;

const waiting: OnBack[] = [];

function takeBack(event: NavigateEvent) {
  // The router moves through the history too, once a screen has gone.
  const { navigationType, userInitiated, cancelable, destination } = event;
  if (navigationType !== 'traverse' || !userInitiated || !cancelable) return;
  const goOn = () => void window.navigation.traverseTo(destination.key);
  if (waiting.toReversed().some((onBack) => onBack(goOn))) event.preventDefault();
}

/**
 * Asks before the user's way through the browser's history takes the screen away, until the returned
 * function is called; whoever asked for it last comes first. What speaks for the whole screen comes
 * after all that would only close something on it. Older browsers can't be kept from it.
 */
export function catchBrowserBack(onBack: OnBack, isForWholeScreen = false): () => void {
  if (waiting.length === 0) window.navigation?.addEventListener('navigate', takeBack);
  if (isForWholeScreen) waiting.unshift(onBack);
  else waiting.push(onBack);
  return () => {
    waiting.splice(waiting.indexOf(onBack), 1);
    if (waiting.length === 0) window.navigation?.removeEventListener('navigate', takeBack);
  };
}
