/*
 * Draws the newest messages in a browser, in a scroll view with the direction `column-reverse`.
 * Only the rows from `first` on are rendered; one more batch follows after the first render, and
 * others as the user scrolls up. The shared `scroll` object gets a handle for jumping to the end,
 * and its handlers are wrapped to add both behaviors.
 */
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView } from 'react-native';

import { MessageRow } from '../messages/messageRow';
import { FIRST_ROWS, type LiveListProps } from './liveListProps';
import { userScrollProps } from './userScroll';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

const MORE_ROWS = 20;

/**
 * The newest messages. A browser keeps a reversed column at its end by itself, and in place whatever
 * the user reads further up. Rows are drawn as far as that.
 */
export function LiveList(props: LiveListProps) {
  const { scroll, rows, thread, actions, columnPadding, paddingTop, paddingBottom } = props;
  // An id rather than an index, so the first drawn row stays the same when earlier messages are
  // inserted before it. If the id is unset or no longer found, the last `FIRST_ROWS` rows are
  // drawn.
  const [oldestId, setOldestId] = useState<string>();
  const oldest = rows.findIndex(({ message }) => message.id === oldestId);
  const first = oldest < 0 ? Math.max(0, rows.length - FIRST_ROWS) : oldest;
  // Moves the start back by up to 20 rows: from 50 to 30, or from 12 to 0.
  const drawMore = () => setOldestId(rows[Math.max(0, first - MORE_ROWS)]?.message.id);

  // Reads the current rows without making them a dependency, so the effect runs when the list
  // fills and not on each new message.
  const drawMoreAtFirst = useEffectEvent(drawMore);
  const isFilled = rows.length > 0;
  useEffect(() => {
    if (isFilled) drawMoreAtFirst();
  }, [isFilled]);

  const list = useRef<ScrollView>(null);
  useImperativeHandle(scroll.attach, () => ({
    // Ignores the requested offset: y = 0 is the end of a reversed column.
    scrollToOffset: ({ animated }) => list.current?.scrollTo({ y: 0, animated }),
  }));
  const { onScroll, onContentSizeChange, ...handlers } = scroll.listHandlers;
  const scrollProps = userScrollProps({
    ...handlers,
    onContentSizeChange(width: number, height: number) {
      onContentSizeChange(width, height);
      // A scroll that was on its way to the end would miss what has grown there meanwhile.
      if (scroll.holdsEnd()) list.current?.scrollTo({ y: 0, animated: false });
    },
    onScroll(event: ScrollEvent) {
      onScroll(event);
      const { contentOffset, contentSize, layoutMeasurement } = event.nativeEvent;
      // Offsets are negative above the end. With a content height of 3000, a view of 800 and y =
      // -1000, 1200 remain above; that is less than 2 * 800, so more rows are drawn.
      const above = contentSize.height - layoutMeasurement.height + contentOffset.y;
      if (first > 0 && above < 2 * layoutMeasurement.height) drawMore();
    },
  });
  // The header waits until `first` is 0, since undrawn rows would otherwise be missing between it
  // and the messages.
  return (
    <ScrollView
      ref={list}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      {...scrollProps}
      style={{ flexDirection: 'column-reverse' }}
      contentContainerStyle={[{ paddingTop, paddingBottom }, columnPadding]}
    >
      {first === 0 && props.header}
      {rows.slice(first).map((row) => (
        <MessageRow key={row.message.id} {...row} thread={thread} actions={actions} />
      ))}
      {props.footer}
    </ScrollView>
  );
}
