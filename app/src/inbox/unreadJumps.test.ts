/*
 * Tests the scroll state of the inbox without rendering a list. Layouts, scroll events and content
 * sizes are passed in by hand, and a fake ref records the offsets that would be scrolled to. The
 * fake doesn't move anything: a test that needs the list to arrive somewhere must send the scroll
 * event itself. Offsets are then compared in order, so an unneeded scroll fails a test as well.
 */
import { createUnreadJumps } from './unreadJumps';

/** A list with a viewport of 800 below a header of 100. */
function aList(scrolledTo = 0) {
  const jumps = createUnreadJumps();
  const offsets: number[] = [];
  jumps.listProps.ref({ scrollToOffset: ({ offset }) => offsets.push(offset) });
  jumps.listProps.onLayout({ nativeEvent: { layout: { height: 800 } } } as never);
  const scroll = (y: number) =>
    jumps.listProps.onScroll({ nativeEvent: { contentOffset: { y } } } as never);
  scroll(scrolledTo);
  return { jumps, offsets, scroll };
}

// The arguments are the height above the rows before and after a change. From 0, growth by 44
// gives 44, an equal height gives no scroll, and another 44 gives 88 although no scroll event came
// in between. Shrinking by 128 would give -40, which is limited to 0.
test('keeps the rows in place when the content above them changes', () => {
  const { jumps, offsets } = aList();
  jumps.keepRows(100, 144);
  jumps.keepRows(144, 144);
  jumps.keepRows(144, 188);
  jumps.keepRows(188, 60);
  expect(offsets).toEqual([44, 88, 0]);
});

// The last argument says that the content hasn't loaded yet. At the top the list then stays at 0
// and the rows move down. Once scrolled to 20, the rows are kept in place: 20 + 44 = 64.
test('moves the rows at the top until the content above them has loaded', () => {
  const { jumps, offsets, scroll } = aList();
  jumps.keepRows(100, 144, false);
  expect(offsets).toEqual([]);
  scroll(20);
  jumps.keepRows(144, 188, false);
  expect(offsets).toEqual([64]);
});

test('does not scroll if the content above fills most of the screen', () => {
  const { jumps, offsets } = aList();
  jumps.keepRows(500, 590);
  expect(offsets).toEqual([]);
});

test('returns to the top, unless the user has scrolled', () => {
  const { jumps, offsets, scroll } = aList();
  jumps.keepRows(100, 144);
  jumps.returnToNews();
  expect(offsets).toEqual([44, 0]);
  // The event at 0 confirms the return. The next growth scrolls to 44 again, but the event at 60
  // is a position that nobody requested, so it counts as the user's and `returnToNews` does
  // nothing.
  scroll(0);
  jumps.keepRows(144, 188);
  scroll(60);
  jumps.returnToNews();
  expect(offsets).toEqual([44, 0, 44]);
});

test('starts at a row, unless that is visible from the top', () => {
  const rows = Array.from({ length: 40 }, (_, index) => `row ${index}`);
  // Only the first 12 rows get a layout. Row 2 begins at 180, within the 800 visible from the top,
  // so nothing scrolls. Row 10 begins at 900. Row 30 has no layout, and its 2700 follows from the
  // height of 90 that the others have.
  const begin = (index: number) => {
    const { jumps, offsets } = aList();
    jumps.setRows(rows, 0);
    jumps.beginAt(`row ${index}`);
    for (const [at, key] of rows.slice(0, 12).entries())
      jumps.place(key, { y: 90 * at, height: 90 });
    jumps.listProps.onContentSizeChange(0, 3600);
    return offsets.at(-1);
  };
  // The position of a row without a layout is estimated.
  expect([2, 10, 30].map(begin)).toEqual([undefined, 900 - 54, 2700 - 54]);
});

test('a jump goes on if the rendered rows end before its row', () => {
  const { jumps, offsets, scroll } = aList();
  const rows = Array.from({ length: 40 }, (_, index) => `row ${index}`);
  const render = (from: number, to: number) => {
    for (let at = from; at < to; at += 1) jumps.place(rows[at]!, { y: 90 * at, height: 90 });
    jumps.listProps.onContentSizeChange(0, 90 * to);
  };
  jumps.setRows(rows, 0);
  render(0, 12);
  jumps.jump('below', 30);
  // While the list scrolls to its end, and after that.
  render(12, 16);
  expect(offsets).toHaveLength(1);
  // The end of the 12 rows that existed at the time of the jump: 1080 - 800 = 280. Four more rows
  // have appeared since, so the jump asks again.
  scroll(90 * 12 - 800);
  expect(offsets).toHaveLength(2);
  // The end of all 16 rows, at 640. Asking again is pointless until more rows render, which the
  // next call does.
  scroll(90 * 16 - 800);
  expect(offsets).toHaveLength(2);
  render(16, 24);
  expect(offsets).toEqual(Array(3).fill(2700 - 54));

  render(24, 40);
  const { length } = offsets;
  // Later, a new message moves the chat to the top, but the list stays where it is.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  // The jump was aimed at row 30, which is now the first row. With the clock a minute ahead the
  // jump is over, so neither the scroll event nor the new content size may follow the row to its
  // new place.
  jumps.setRows(['row 30', ...rows.filter((row) => row !== 'row 30')], 0);
  scroll(90 * 40 - 800);
  jumps.listProps.onContentSizeChange(0, 90 * 41);
  expect(offsets).toHaveLength(length);
  jest.restoreAllMocks();
});

test('shows the activity some time after a jump', () => {
  const { jumps, offsets } = aList();
  jumps.setRows(['far below'], 0);
  jumps.jump('below', 0);
  jumps.place('far below', { y: 2700, height: 90 });
  // Moves the clock instead of waiting, so that the jump lies a minute back when the activity is
  // requested.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  jumps.showNews();
  expect(offsets.at(-1)).toBe(0);
  jest.restoreAllMocks();
});
