import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView, View } from 'react-native';

import { LoadEarlierPlace } from './listControls';
import { FIRST_ROWS, type LiveListProps } from './liveListProps';
import { LiveListRow } from './liveListRow';
import { type LiveRow, liveRowKey } from './threadRows';
import { userScrollProps } from './userScroll';

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

const MORE_ROWS = 20;

/**
 * The newest messages. A browser keeps a reversed column at its end by itself, and in place whatever
 * the user reads further up. Rows are drawn as far as that, some more at a time. Those that came together
 * stay in a group, which the browser passes over while it is far from the screen.
 */
export function LiveList(props: LiveListProps) {
  const { scroll, rows, thread, actions, columnPadding, paddingTop, paddingBottom } = props;
  /** The first rows of the groups, the newest group first. */
  const [starts, setStarts] = useState<readonly string[]>([]);
  const groups = rowGroups(rows, starts);
  const oldest = groups.at(-1)?.rows[0];
  const first = oldest ? rows.indexOf(oldest) : 0;
  const drawMore = () => {
    if (!oldest) return;
    const drawn = starts.length ? starts : [liveRowKey(oldest)];
    const next = first > 0 && rows[Math.max(0, first - MORE_ROWS)];
    setStarts(next ? [...drawn, liveRowKey(next)] : drawn);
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
      style={[listStyle, { scrollPaddingBottom: paddingBottom } as object]}
      contentContainerStyle={[{ paddingTop, paddingBottom }, columnPadding]}
    >
      <LoadEarlierPlace>{first === 0 && props.header}</LoadEarlierPlace>
      {[...groups].reverse().map((group) => (
        <View key={group.age} style={group.age > 0 && passedOver}>
          {group.rows.map((row) => (
            <LiveListRow key={liveRowKey(row)} row={row} thread={thread} actions={actions} />
          ))}
        </View>
      ))}
      {props.footer}
    </ScrollView>
  );
}

const listStyle = {
  flexDirection: 'column-reverse',
  // When a phone is turned, the inbox beside the chat stays for one more frame. In what it leaves of the
  // width, messages would get so high that the browser loses its place.
  minWidth: 320,
} as const;

interface RowGroup {
  /** 0 for the newest. */
  age: number;
  rows: readonly LiveRow[];
}

/** Splits what is drawn at the starts of its groups. */
function rowGroups(rows: readonly LiveRow[], starts: readonly string[]): RowGroup[] {
  if (!starts.length) return [{ age: 0, rows: rows.slice(-FIRST_ROWS) }];
  const places = new Map(rows.map((row, place) => [liveRowKey(row), place]));
  let end = rows.length;
  return starts.map((start, age) => {
    // The newest page moves on: then its first row lies behind the oldest one that was drawn.
    const gone = age === starts.length - 1 ? 0 : end;
    const group = rows.slice(places.get(start) ?? gone, end);
    end -= group.length;
    return { age, rows: group };
  });
}

/** Until the browser has seen a group, it takes it for so high. */
const passedOver = { contentVisibility: 'auto', containIntrinsicHeight: 'auto 1600px' } as object;
