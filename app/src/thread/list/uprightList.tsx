import { NEAR_END } from '@wemblix/client/thread';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView } from 'react-native';

import { LoadEarlierPlace } from './listControls';
import { FIRST_ROWS, type LiveListProps } from './liveListProps';
import { LiveListRow } from './liveListRow';
import { liveRowKey } from './threadRows';

const MORE_ROWS = 20;

/**
 * The newest messages, for somebody who listens to them: Android reads a list that is drawn upside down
 * from its newest message to its oldest. This one stands upright, and is kept at its end by hand.
 */
export function UprightList(props: LiveListProps) {
  const { scroll, rows, thread, actions, columnPadding, paddingTop, paddingBottom } = props;
  const [count, setCount] = useState(FIRST_ROWS);
  const isWhole = count >= rows.length;
  useEffect(() => {
    if (isWhole) return;
    const timer = setTimeout(() => setCount(count + MORE_ROWS), 100);
    return () => clearTimeout(timer);
  }, [isWhole, count]);

  const list = useRef<ScrollView>(null);
  const [toEnd] = useState(() => () => list.current?.scrollToEnd({ animated: false }));
  // Like a ref: the list that takes this one's place attaches itself while it is mounted.
  useLayoutEffect(() => {
    scroll.attach({ scrollToOffset: toEnd });
    return () => scroll.attach(null);
  }, [scroll, toEnd]);

  const { onLayout, onContentSizeChange, ...drag } = scroll.listHandlers;
  const follow = (event: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = event.nativeEvent;
    const y = contentSize.height - layoutMeasurement.height - contentOffset.y;
    if (y <= NEAR_END && !scroll.state().detached) return;
    // A screen reader scrolls without a finger on the list.
    const fromEnd = { ...event, nativeEvent: { ...event.nativeEvent, contentOffset: { x: 0, y } } };
    drag.onScrollBeginDrag();
    drag.onScrollEndDrag(fromEnd);
  };
  return (
    <ScrollView
      ref={list}
      // What is drawn later comes in above, below the place of the button.
      maintainVisibleContentPosition={{ minIndexForVisible: 1 }}
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      onScroll={follow}
      onLayout={onLayout}
      onContentSizeChange={(width, height) => {
        onContentSizeChange(width, height);
        if (scroll.holdsEnd()) toEnd();
      }}
      contentContainerStyle={[{ paddingTop, paddingBottom }, columnPadding]}
    >
      <LoadEarlierPlace>{isWhole && props.header}</LoadEarlierPlace>
      {rows.slice(-count).map((row) => (
        <LiveListRow key={liveRowKey(row)} row={row} thread={thread} actions={actions} />
      ))}
      {props.footer}
    </ScrollView>
  );
}
