/*
 * Checks the scroll geometry of the inbox list with plain numbers: which rows are visible, what
 * the pills above and below count, where a jump ends, and where a row that isn't laid out probably
 * is.
 */
import { estimateRowLayout, jumpOffset, offscreenUnreads, visibleRange } from '.';

const row = (y: number, height = 100) => ({ y, height });
const rows = [0, 100, 200, 300, 400].map((y) => row(y));

// At 150 to 350, rows 1 and 3 show 50 of their 100 and count as visible; at 151 to 349 they show
// 49 and don't. An empty range still marks a place: `first` is the next row below, and `last` is
// one less.
test.each([
  ['half of a row', rows, [150, 350], { first: 1, last: 3 }],
  ['less than half of a row', rows, [151, 349], { first: 2, last: 2 }],
  [
    'rows that aren’t laid out are skipped',
    [undefined, ...rows.slice(1)],
    [0, 250],
    { first: 1, last: 2 },
  ],
  ['between two rows', [row(0), row(400)], [150, 350], { first: 1, last: 0 }],
  ['after the last row that is laid out', [row(0), undefined], [150, 350], { first: 2, last: 1 }],
  ['before anything is laid out', [undefined], [0, 100], undefined],
] as const)('visible range: %s', (_, layouts, [top, bottom], range) => {
  expect(visibleRange(layouts, { top, bottom })).toEqual(range);
});

test('a waiting bot takes precedence over closer unread chats', () => {
  // Row 7 is visible, so neither side counts it. Above, the waiting row 1 wins over the closer row
  // 5; below, 1 + 2 unread chats are summed, and row 11 is the nearest.
  const signals = Array.from({ length: 14 }, () => ({ unread: 0, attention: 0 }));
  signals[1] = { unread: 1, attention: 1 };
  signals[5] = { unread: 1, attention: 0 };
  signals[7] = { unread: 1, attention: 0 };
  signals[11] = { unread: 1, attention: 0 };
  signals[13] = { unread: 2, attention: 0 };
  expect(offscreenUnreads(signals, { first: 7, last: 9 })).toEqual({
    above: { kind: 'attention', count: 1, index: 1 },
    below: { kind: 'unread', count: 3, index: 11 },
  });
  // `toEqual` ignores undefined properties, so this means that neither side has a pill.
  expect(offscreenUnreads(signals, { first: 0, last: 13 })).toEqual({});
});

const geometry = {
  viewportHeight: 500,
  contentHeight: 2000,
  bottomInset: 20,
  pillSpace: 54,
  isLast: false,
};
// Below, 900 - 54 = 846; above, 900 + 100 - 500 + 20 + 54 = 574. The last row needs no pill space:
// 1900 + 100 - 500 + 20 = 1520, which is also the furthest offset. The other cases are clamped to
// 0 or to that limit.
test.each([
  ['below', row(900), {}, 846],
  ['below', row(1900), { isLast: true }, 1520],
  ['above', row(900), {}, 574],
  ['above', row(0), {}, 0],
  ['below', row(1950), {}, 1520],
  ['below', row(100), { contentHeight: 300 }, 0],
] as const)('a jump %s to %j with %j scrolls to %s', (direction, layout, own, offset) => {
  expect(jumpOffset(direction, layout, { ...geometry, ...own })).toBe(offset);
});

test('the position of a row is estimated from the mean height of others', () => {
  // The mean of 40 and 60 is 50, so row 10 starts at 500. Without measured rows, the default
  // height of 72 is used.
  expect(estimateRowLayout([row(0, 40), undefined, row(140, 60)], 10)).toEqual(row(500, 50));
  expect(estimateRowLayout([], 2)).toEqual(row(144, 72));
});
