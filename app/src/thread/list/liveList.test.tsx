/*
 * Runs `LiveList` with a real scroll controller against a small simulation of Android's scrolling.
 * The test renderer has no layout, so the simulation assigns positions to the rendered cells,
 * sends the layout, size and scroll events, and moves the offset to hold an anchor in place. Tests
 * render rows, let the simulation settle, and compare the texts within the screen. Offset 0 is the
 * end with the latest message, so positions grow towards older rows.
 */
import { act, render, screen } from '@testing-library/react-native';
import { type ScrollViewProps, StyleSheet, Text, type ViewStyle } from 'react-native';

import { createThreadHistory } from '../history/threadHistory';
import { createThreadListScroll, type ThreadListScroll } from './listScroll';
import { LiveList } from './liveList';
import type { LiveListProps } from './liveListProps';
import { type LiveRow, liveRowKey as mockRowKey } from './threadRows';

// Replaces each row by its key, so that `visible` can name it. Jest lets a mock factory use an
// outer variable only if its name begins with `mock`, hence the renamed import.
jest.mock('./liveListRow', () => {
  const { createElement } = jest.requireActual('react');
  return { LiveListRow: ({ row }: { row: LiveRow }) => createElement('Text', {}, mockRowKey(row)) };
});

/**
 * Five places fill the screen, counting the header and footer, which are as tall as a row.
 */
const ROW_HEIGHT = 100;
const SCREEN_HEIGHT = 500;

type View = ReturnType<typeof screen.container.queryAll>[number];
interface Place {
  view: View;
  top: number;
  bottom: number;
}

/** Lays out the list and scrolls it like Android, which keeps the first visible row in place. */
function createAndroidScrolling() {
  let offset = 0;
  let places: Place[] = [];
  /** Applied with the next mount: Android looks for the anchor before it updates the props. */
  let keepsPosition: ScrollViewProps['maintainVisibleContentPosition'];
  // Looked up for each use, so that events reach the handlers of the latest render.
  const list = () => screen.container.queryAll(({ type }) => type === 'RCTScrollView')[0] as View;
  const height = () => places.at(-1)?.bottom ?? 0;

  function scrollTo(y: number) {
    offset = y;
    const size = { width: 400, height: SCREEN_HEIGHT };
    const contentSize = { ...size, height: height() };
    const nativeEvent = { contentOffset: { x: 0, y }, contentSize, layoutMeasurement: size };
    // Several events can arrive before the list is rendered again.
    for (let event = 0; event < 2; event += 1) list().props.onScroll({ timeStamp: 0, nativeEvent });
  }
  // The anchor must be found with the old places and the old setting before both are replaced. If
  // an anchor at 300 is at 500 after the mount, because two newer rows were added, an offset of
  // 350 becomes 550.
  function mount() {
    const anchor =
      keepsPosition &&
      places.slice(keepsPosition.minIndexForVisible).find(({ bottom }) => bottom > offset);
    keepsPosition = list().props.maintainVisibleContentPosition;
    places = [];
    for (const view of (list().children[0] as View).children as View[]) {
      const style = StyleSheet.flatten(view.props.style as ViewStyle);
      const top = height();
      // A cell without a height counts as 100. The spacers that a list renders in place of distant
      // rows have a height in their style, which must be used to keep the positions right.
      places.push({ view, top, bottom: top + Number(style?.height ?? ROW_HEIGHT) });
    }
    // The list needs these measurements to decide which rows to render next and how tall its
    // spacers must be.
    list().props.onLayout({ nativeEvent: { layout: { height: SCREEN_HEIGHT } } });
    for (const { view, top, bottom } of places)
      view.props.onLayout?.({ nativeEvent: { layout: { y: top, height: bottom - top } } });
    list().props.onContentSizeChange(400, height());
    // An anchor that is no longer mounted counts as being at 0. An offset of 350 with a lost
    // anchor at 300 drops to 50, so the loss shows up in the visible texts.
    const top = places.find(({ view }) => view === anchor?.view)?.top ?? 0;
    if (anchor && top !== anchor.top) scrollTo(offset + top - anchor.top);
  }
  /** Mounts what the list renders until nothing changes. */
  async function settle() {
    // The count is fixed: ten rounds advance the clock by 1000 ms, and each measures what the
    // timers of the round before have rendered.
    for (let mounts = 0; mounts < 10; mounts++) {
      await act(mount);
      await act(() => jest.advanceTimersByTime(100));
    }
  }
  return {
    settle,
    // The drag must come first, or the controller ignores the scroll and still counts as being at
    // the end. With 40 rows, header and footer, the height is 4200 and the offset becomes 3700.
    async scrollToOldest() {
      await act(() => {
        list().props.onScrollBeginDrag({});
        scrollTo(height() - SCREEN_HEIGHT);
      });
      await settle();
    },
    /** The texts on the screen, from top to bottom; undefined for rows that aren't rendered. */
    visible: () =>
      places
        .filter(({ top, bottom }) => bottom > offset && top < offset + SCREEN_HEIGHT)
        .map(({ view }) => view.queryAll(({ type }) => type === 'Text')[0]?.children[0])
        .reverse(),
  };
}

/**
 * Ordered from oldest to newest: `numbersTo(140, 40)` returns '101' to '140'.
 */
const numbersTo = (last: number, count: number) =>
  Array.from({ length: count }, (_, index) => String(last - count + 1 + index));

/**
 * New for each test, because it keeps the scroll state. All renders within a test share it, as
 * those of a mounted chat do.
 */
let scroll: ThreadListScroll;
beforeEach(() => {
  jest.useFakeTimers();
  scroll = createThreadListScroll(createThreadHistory({ botId: 'bot-mira' }));
});
afterEach(() => scroll.stop());

/**
 * The cast allows props that hold only what these tests need. `isHeard` in `thread` selects the
 * upright list; without it, the inverted one is rendered.
 */
const list = (ids: string[], thread = {}) => {
  const props = {
    scroll,
    rows: ids.map((id) => ({ message: { id } })),
    thread,
    columnPadding: {},
    header: <Text>Load earlier messages</Text>,
    footer: <Text>Footer</Text>,
  };
  return <LiveList {...(props as unknown as LiveListProps)} />;
};

test('a chat opens at its latest message, also if its messages load later', async () => {
  const android = createAndroidScrolling();
  await render(list([]));
  await android.settle();
  await screen.rerender(list(numbersTo(140, 40)));
  await android.settle();
  expect(android.visible()).toEqual(['137', '138', '139', '140', 'Footer']);
});

test('earlier messages appear, also after new ones have arrived', async () => {
  const android = createAndroidScrolling();
  await render(list(numbersTo(140, 40)));
  await android.settle();
  await android.scrollToOldest();
  expect(android.visible()).toEqual(['Load earlier messages', '101', '102', '103', '104']);

  // Adds 61 to 100 at the old end. The rows on the screen stay, and 100 takes the place of the
  // header.
  await screen.rerender(list(numbersTo(140, 80)));
  await android.settle();
  expect(android.visible()).toEqual(['100', '101', '102', '103', '104']);

  // The oldest row is still 61, but 141 is added at offset 0 and moves all others by 100, so the
  // offset has to follow.
  await screen.rerender(list(numbersTo(141, 81)));
  await android.settle();
  expect(android.visible()).toEqual(['100', '101', '102', '103', '104']);
  await android.scrollToOldest();
  await screen.rerender(list(numbersTo(142, 122)));
  await android.settle();
  expect(android.visible()).toEqual(['60', '61', '62', '63', '64']);
});

test('old messages stay in place if many arrive at once before a reply that is being written', async () => {
  const android = createAndroidScrolling();
  await render(list([...numbersTo(139, 39), 'reply']));
  await android.settle();
  await android.scrollToOldest();
  await screen.rerender(list([...numbersTo(140, 40), 'reply']));
  await android.settle();
  // Adds 130 messages between 140 and the reply, which moves the visible rows by 13,000 in one
  // render.
  await screen.rerender(list([...numbersTo(270, 170), 'reply']));
  await android.settle();
  expect(android.visible()).toEqual(['Load earlier messages', '101', '102', '103', '104']);
});

// The Android simulation isn't used here, so the list gets no layout events and renders further
// rows by its timers alone.
test('screen readers keep the oldest message if many new ones arrive at once', async () => {
  await render(list(numbersTo(140, 40), { isHeard: true }));
  expect(screen.queryByText('101')).toBeNull();
  for (let step = 0; step < 4; step += 1) await act(() => jest.advanceTimersByTime(100));
  screen.getByText('Load earlier messages');
  await screen.rerender(list(numbersTo(270, 170), { isHeard: true }));
  // Throws if the row is missing, so it needs no `expect`.
  screen.getByText('101');
});
