import type { ScrollViewProps } from 'react-native';

interface ColumnPadding {
  paddingStart: number;
  paddingEnd: number;
}

/** The phone turns an inverted list around: its start is then on the other side. */
export const invertedColumnPadding = ({ paddingStart, paddingEnd }: ColumnPadding) => ({
  paddingStart: paddingEnd,
  paddingEnd: paddingStart,
});

type ScrollHandlers = Pick<
  ScrollViewProps,
  'onScroll' | 'onScrollBeginDrag' | 'onScrollEndDrag' | 'onMomentumScrollEnd'
>;

/** Properties of a list that reports what its user does with it. */
export const userScrollProps = <Handlers extends ScrollHandlers>(handlers: Handlers): Handlers =>
  handlers;
