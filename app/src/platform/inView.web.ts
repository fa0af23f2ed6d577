import type { Text } from 'react-native';

/** Whether the middle of a text is visible, not scrolled away or behind the keyboard. */
export function isInView(text: Text): boolean {
  const element = text as unknown as HTMLElement;
  const { top, bottom } = element.getBoundingClientRect();
  const middle = (top + bottom) / 2;
  // Unlike the window, it doesn't contain the keyboard.
  const { offsetTop, height } = window.visualViewport!;
  if (middle <= offsetTop || middle >= offsetTop + height) return false;
  for (let frame = element.parentElement; frame; frame = frame.parentElement) {
    const box = frame.getBoundingClientRect();
    const clips = getComputedStyle(frame).overflowY !== 'visible';
    if (clips && (middle < box.top || middle > box.bottom)) return false;
  }
  return true;
}
