import type { ScrollViewProps } from 'react-native';

export type ScrollHandlers = Pick<
  ScrollViewProps,
  'onScroll' | 'onScrollBeginDrag' | 'onScrollEndDrag' | 'onMomentumScrollEnd'
>;

/** Properties with which a list tells what its user does with it, and lets the keyboard go. */
export const userScrollProps = <Handlers extends ScrollHandlers>(handlers: Handlers) => ({
  keyboardDismissMode: 'on-drag' as const,
  ...handlers,
});
