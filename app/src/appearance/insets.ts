import { HeaderHeightContext } from 'expo-router/react-navigation';
import { createContext, useContext } from 'react';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

/** True beside the inbox pane, which then is what lies between the content and the window's edge. */
export const InboxBesideContext = createContext(false);

/** Keeps content clear of the window's edges. */
export function useSideInsets(): { paddingLeft: number; paddingRight: number } {
  const { left, right } = useSafeAreaInsets();
  return { paddingLeft: useContext(InboxBesideContext) ? 0 : left, paddingRight: right };
}

/** The height of the header above this screen; 0 where there is none. */
export const useHeaderHeightIfAny = (): number => useContext(HeaderHeightContext) ?? 0;

/** The widest column in which text is easy to read, and the widest form. */
export const READABLE_COLUMN_WIDTH = 720;
export const FORM_COLUMN_WIDTH = 480;

/** The style of such a column, in the middle of whatever room there is. */
export const readableColumn = {
  width: '100%',
  maxWidth: READABLE_COLUMN_WIDTH,
  alignSelf: 'center',
} as const;

/** What stands free on each side of a readable column, in a place of this width. */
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
