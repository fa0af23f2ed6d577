import type { ScrollViewProps } from 'react-native';

export type ScrollHandlers = Pick<
  ScrollViewProps,
  'onScroll' | 'onScrollBeginDrag' | 'onScrollEndDrag' | 'onMomentumScrollEnd'
>;

/** Properties with which a list tells what its user does with it. */
export const userScrollProps = <Handlers extends ScrollHandlers>(handlers: Handlers): Handlers =>
  handlers;
