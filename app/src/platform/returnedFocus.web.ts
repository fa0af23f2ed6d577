import { useEffect } from 'react';

import { hasTouchKeyboard } from './touchKeyboard';

/** What had the focus, the latest last. */
const focused: WeakRef<HTMLElement>[] = [];
const MOST = 30;

function remember({ target }: FocusEvent) {
  if (!(target instanceof HTMLElement)) return;
  focused.push(new WeakRef(target));
  if (focused.length > MOST) focused.shift();
}

/** Nobody wants a keyboard that comes up by itself. */
const opensKeyboard = (element: HTMLElement) =>
  element.matches('input, textarea') && hasTouchKeyboard();

const isOnScreen = (element: HTMLElement) =>
  element.isConnected && element.checkVisibility() && !element.closest('[aria-hidden=true]');

/**
 * Browsers forget the focus with the screen that had it, and begin at the top of the page again. It goes
 * back to where it was in the screen below.
 */
export function useReturnedFocus(path: string): void {
  useEffect(() => {
    document.addEventListener('focusin', remember);
    return () => document.removeEventListener('focusin', remember);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the change of screens is the event
  useEffect(() => {
    // The screen that closes can be seen a little longer.
    const timer = setTimeout(() => {
      if (document.activeElement !== document.body) return;
      const elements = focused.flatMap((held) => held.deref() ?? []);
      // Another screen has come to lie above it: browsers go on there by themselves.
      if (elements.at(-1)?.closest('[aria-hidden=true]')) return;
      const element = elements.findLast(isOnScreen);
      if (element && !opensKeyboard(element)) element.focus({ preventScroll: true });
    }, 500);
    return () => clearTimeout(timer);
  }, [path]);
}
