import { NEAR_END } from '@wemblix/client/thread';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView } from 'react-native';

import { LoadEarlierPlace } from './listControls';
import { FIRST_ROWS, type LiveListProps } from './liveListProps';
import { LiveListRow } from './liveListRow';
import { liveRowKey } from './threadRows';

const MORE_ROWS = 20;

/**
 * List of the latest messages for screen readers. TalkBack would read an inverted list backwards,
 * so this one isn't inverted, and scrolls to its end whenever content is added.
 */
export function UprightList(props: LiveListProps) {
  const { scroll, rows, thread, actions, columnPadding, paddingTop, paddingBottom } = props;
  /** Key of the first row that is rendered; undefined during the first render. */
  const [oldest, setOldest] = useState<string>();
  const first = oldest
    ? Math.max(
        0,
        rows.findIndex((row) => liveRowKey(row) === oldest),
      )
    : Math.max(0, rows.length - FIRST_ROWS);
  const next = rows[Math.max(0, first - MORE_ROWS)];
  const nextOldest = next && liveRowKey(next);
  useEffect(() => {
    const timer = setTimeout(() => setOldest(nextOldest), 100);
    return () => clearTimeout(timer);
  }, [nextOldest]);

  const list = useRef<ScrollView>(null);
  const [scrollToEnd] = useState(() => () => list.current?.scrollToEnd({ animated: false }));
  // A layout effect detaches this list before its replacement attaches itself, like a ref.
  useLayoutEffect(() => {
    scroll.attach({ scrollToOffset: scrollToEnd });
    return () => scroll.attach(null);
  }, [scroll, scrollToEnd]);

  const { onLayout, onContentSizeChange, ...drag } = scroll.listHandlers;
  const follow = (event: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = event.nativeEvent;
    const y = contentSize.height - layoutMeasurement.height - contentOffset.y;
    if (y <= NEAR_END && !scroll.state().detached) return;
    // Screen readers scroll without drag events.
    const fromEnd = { ...event, nativeEvent: { ...event.nativeEvent, contentOffset: { x: 0, y } } };
    drag.onScrollBeginDrag();
    drag.onScrollEndDrag(fromEnd);
  };
  return (
    <ScrollView
      ref={list}
      // Earlier rows are inserted below the button.
      maintainVisibleContentPosition={{ minIndexForVisible: 1 }}
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      onScroll={follow}
      onLayout={onLayout}
      onContentSizeChange={(width, height) => {
        onContentSizeChange(width, height);
        if (scroll.holdsEnd()) scrollToEnd();
      }}
      contentContainerStyle={[{ paddingTop, paddingBottom }, columnPadding]}
    >
      <LoadEarlierPlace>{first === 0 && props.header}</LoadEarlierPlace>
      {rows.slice(first).map((row) => (
        <LiveListRow key={liveRowKey(row)} row={row} thread={thread} actions={actions} />
      ))}
      {props.footer}
    </ScrollView>
  );
}
