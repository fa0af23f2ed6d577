import { useEffect } from 'react';

import { hasTouchKeyboard } from './touchKeyboard';

/** Recently focused elements, the latest last. */
const focused: WeakRef<HTMLElement>[] = [];
const MAX_FOCUSED = 30;

function remember({ target }: FocusEvent) {
  if (!(target instanceof HTMLElement)) return;
  focused.push(new WeakRef(target));
  if (focused.length > MAX_FOCUSED) focused.shift();
}

/** The on-screen keyboard must not open without a tap. */
const opensKeyboard = (element: HTMLElement) =>
  element.matches('input, textarea') && hasTouchKeyboard();

const isOnScreen = (element: HTMLElement) =>
  element.isConnected && element.checkVisibility() && !element.closest('[aria-hidden=true]');

/**
 * Browsers lose the focus when the screen that has it is removed. Restores it to the last focused
 * element of the screen below.
 */
export function useReturnedFocus(path: string): void {
  useEffect(() => {
    document.addEventListener('focusin', remember);
    return () => document.removeEventListener('focusin', remember);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the screen changes
  useEffect(() => {
    // The closing screen stays visible during its animation.
    const timer = setTimeout(() => {
      if (document.activeElement !== document.body) return;
      const elements = focused.flatMap((held) => held.deref() ?? []);
      // A new screen has opened on top, where browsers continue by themselves.
      if (elements.at(-1)?.closest('[aria-hidden=true]')) return;
      const element = elements.findLast(isOnScreen);
      if (element && !opensKeyboard(element)) element.focus({ preventScroll: true });
    }, 500);
    return () => clearTimeout(timer);
  }, [path]);
}
