/** Lets the browser ask for confirmation before it closes or reloads the page. */
export function askBeforeUnload(): () => void {
  const preventUnload = (event: Event) => event.preventDefault();
  window.addEventListener('beforeunload', preventUnload);
  return () => window.removeEventListener('beforeunload', preventUnload);
}

/** Returns true to cancel the navigation; `goOn` resumes it later. */
type OnBack = (goOn: () => void) => boolean;

const handlers: OnBack[] = [];

function handleNavigate(event: NavigateEvent) {
  // The router itself also navigates through the history, after a screen is removed.
  const { navigationType, userInitiated, cancelable, destination } = event;
  if (navigationType !== 'traverse' || !userInitiated || !cancelable) return;
  const goOn = () => void window.navigation.traverseTo(destination.key);
  if (handlers.toReversed().some((onBack) => onBack(goOn))) event.preventDefault();
}

/**
 * Calls `onBack` before the user navigates through the browser's history; the latest handler is
 * called first. Handlers for a whole screen are called after all handlers for parts of it. Does
 * nothing in browsers without the Navigation API.
 */
export function catchBrowserBack(onBack: OnBack, isForWholeScreen = false): () => void {
  if (handlers.length === 0) window.navigation?.addEventListener('navigate', handleNavigate);
  if (isForWholeScreen) handlers.unshift(onBack);
  else handlers.push(onBack);
  return () => {
    handlers.splice(handlers.indexOf(onBack), 1);
    if (handlers.length === 0) window.navigation?.removeEventListener('navigate', handleNavigate);
  };
}
