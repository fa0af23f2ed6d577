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
 * List of the latest messages. With `column-reverse`, browsers stay scrolled to the end, or keep
 * the visible rows in place once the user has scrolled up. Earlier rows are rendered in groups as
 * the user scrolls up. Browsers skip the rendering of groups that are far off-screen.
 */
export function LiveList(props: LiveListProps) {
  const { scroll, rows, thread, actions, columnPadding, paddingTop, paddingBottom } = props;
  /** Keys of the first row of each group, latest group first. */
  const [starts, setStarts] = useState<readonly string[]>([]);
  const groups = rowGroups(rows, starts);
  const oldest = groups.at(-1)?.rows[0];
  const first = oldest ? rows.indexOf(oldest) : 0;
  const renderMore = () => {
    if (!oldest) return;
    const rendered = starts.length ? starts : [liveRowKey(oldest)];
    const next = first > 0 && rows[Math.max(0, first - MORE_ROWS)];
    setStarts(next ? [...rendered, liveRowKey(next)] : rendered);
  };

  const renderMoreLater = useEffectEvent(renderMore);
  const oldestLoaded = rows[0] && liveRowKey(rows[0]);
  useEffect(() => {
    if (!oldestLoaded) return;
    // Renders more rows once the first ones are visible, and earlier messages once they are loaded.
    const timer = setTimeout(() => renderMoreLater(), 100);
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
        if (first > 0 && above < 2 * layoutMeasurement.height) renderMore();
      }}
      onContentSizeChange={(width, height) => {
        scrollProps.onContentSizeChange(width, height);
        // An animated scroll would stop at the previous end of the list.
        if (scroll.holdsEnd()) list.current?.scrollTo({ y: 0, animated: false });
      }}
      style={[listStyle, { scrollPaddingBottom: paddingBottom } as object]}
      contentContainerStyle={[{ paddingTop, paddingBottom }, columnPadding]}
    >
      <LoadEarlierPlace>{first === 0 && props.header}</LoadEarlierPlace>
      {[...groups].reverse().map((group) => (
        <View key={group.age} style={group.age > 0 && skippedOffScreen}>
          {group.rows.map((row) => (
            <LiveListRow key={liveRowKey(row)} row={row} thread={thread} actions={actions} />
          ))}
        </View>
      ))}
      {props.footer}
    </ScrollView>
  );
}

const listStyle = { flexDirection: 'column-reverse' } as const;

interface RowGroup {
  /** 0 for the latest group. */
  age: number;
  rows: readonly LiveRow[];
}

/** Splits the rendered rows into groups. */
function rowGroups(rows: readonly LiveRow[], starts: readonly string[]): RowGroup[] {
  if (!starts.length) return [{ age: 0, rows: rows.slice(-FIRST_ROWS) }];
  const places = new Map(rows.map((row, place) => [liveRowKey(row), place]));
  let end = rows.length;
  return starts.map((start, age) => {
    // After a refresh, the first row of a group may be missing. The earliest group then starts with
    // the first row of the list.
    const gone = age === starts.length - 1 ? 0 : end;
    const group = rows.slice(places.get(start) ?? gone, end);
    end -= group.length;
    return { age, rows: group };
  });
}

/** Skips groups that are off-screen. The height is an estimate until a group has been rendered. */
const skippedOffScreen = {
  contentVisibility: 'auto',
  containIntrinsicHeight: 'auto 1600px',
} as object;
