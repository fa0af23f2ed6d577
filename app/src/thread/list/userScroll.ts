import type { ScrollViewProps } from 'react-native';

export type ScrollHandlers = Pick<
  ScrollViewProps,
  'onScroll' | 'onScrollBeginDrag' | 'onScrollEndDrag' | 'onMomentumScrollEnd'
>;

/** Props of a list that report scrolling by the user, and dismiss the keyboard. */
export const userScrollProps = <Handlers extends ScrollHandlers>(handlers: Handlers) => ({
  keyboardDismissMode: 'on-drag' as const,
  ...handlers,
});
