import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView } from 'react-native';

import { LoadEarlierPlace } from './listControls';
import { FIRST_ROWS, type LiveListProps } from './liveListProps';
import { LiveListRow } from './liveListRow';
import { liveRowKey } from './threadRows';
import { userScrollProps } from './userScroll';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

const MORE_ROWS = 20;

/**
 * The newest messages. A browser keeps a reversed column at its end by itself, and in place whatever
 * the user reads further up. Rows are drawn as far as that.
 */
export function LiveList(props: LiveListProps) {
  const { scroll, rows, thread, actions, columnPadding, paddingTop, paddingBottom } = props;
  const [oldestId, setOldestId] = useState<string>();
  // The newest page moves on: then its first row lies behind the oldest one that was drawn.
  const first = oldestId
    ? Math.max(
        0,
        rows.findIndex((row) => liveRowKey(row) === oldestId),
      )
    : Math.max(0, rows.length - FIRST_ROWS);
  const drawMore = () => {
    const next = rows[Math.max(0, first - MORE_ROWS)];
    if (next) setOldestId(liveRowKey(next));
  };

  const drawMoreSoon = useEffectEvent(drawMore);
  const oldestLoaded = rows[0] && liveRowKey(rows[0]);
  useEffect(() => {
    if (!oldestLoaded) return;
    // Not before the first ones are seen. Later, earlier messages show without being scrolled to.
    const timer = setTimeout(() => drawMoreSoon(), 100);
    return () => clearTimeout(timer);
  }, [oldestLoaded]);

  const list = useRef<ScrollView>(null);
  useEffect(() => {
    scroll.attach({
      scrollToOffset: ({ animated }) => list.current?.scrollTo({ y: 0, animated }),
    });
    return () => scroll.attach(null);
  }, [scroll]);
  const scrollProps = userScrollProps(scroll.listHandlers);
  return (
    <ScrollView
      ref={list}
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      {...scrollProps}
      onScroll={(event: ScrollEvent) => {
        scrollProps.onScroll(event);
        const { contentOffset, contentSize, layoutMeasurement } = event.nativeEvent;
        const above = contentSize.height - layoutMeasurement.height + contentOffset.y;
        if (first > 0 && above < 2 * layoutMeasurement.height) drawMore();
      }}
      onContentSizeChange={(width, height) => {
        scrollProps.onContentSizeChange(width, height);
        // A scroll that was on its way to the end would miss what has grown there meanwhile.
        if (scroll.holdsEnd()) list.current?.scrollTo({ y: 0, animated: false });
      }}
      style={{ flexDirection: 'column-reverse' }}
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
