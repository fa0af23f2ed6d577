import { createContext, useContext } from 'react';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

/** True next to the inbox pane, which already covers the left inset. */
export const InboxBesideContext = createContext(false);

/** Padding that keeps content within the safe area. */
export function useSideInsets(): { paddingLeft: number; paddingRight: number } {
  const { left, right } = useSafeAreaInsets();
  return { paddingLeft: useContext(InboxBesideContext) ? 0 : left, paddingRight: right };
}

/** Maximum width of text columns, and of forms. */
export const READABLE_COLUMN_WIDTH = 720;
export const FORM_COLUMN_WIDTH = 480;

/** Style of a centered text column. */
export const readableColumn = {
  width: '100%',
  maxWidth: READABLE_COLUMN_WIDTH,
  alignSelf: 'center',
} as const;

/** Horizontal margin on each side of a readable column within the given width. */
export const readableGutter = (width: number, minimum = 0): number =>
  Math.max(0, minimum, (width - READABLE_COLUMN_WIDTH) / 2);

interface SideInsets {
  left: number;
  right: number;
}

export function readableGutters(width: number, { left, right }: SideInsets): SideInsets {
  const extra = readableGutter(width - left - right);
  return { left: left + extra, right: right + extra };
}
