import { createUnreadJumps } from './unreadJumps';

/** A list of which 800 points are in view, below news of 100. */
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

test('rows stay where they are read while news come and go above them', () => {
  const { jumps, offsets } = aList();
  jumps.keepRows(100, 144);
  jumps.keepRows(144, 144);
  jumps.keepRows(144, 188);
  jumps.keepRows(188, 60);
  expect(offsets).toEqual([44, 88, 0]);
});

test('news that fill most of the screen stay themselves', () => {
  const { jumps, offsets } = aList();
  jumps.keepRows(500, 590);
  expect(offsets).toEqual([]);
});

test('who comes back finds the news on top, unless they had scrolled', () => {
  const { jumps, offsets, scroll } = aList();
  jumps.keepRows(100, 144);
  jumps.returnToNews();
  expect(offsets).toEqual([44, 0]);
  scroll(0);
  jumps.keepRows(144, 188);
  scroll(60);
  jumps.returnToNews();
  expect(offsets).toEqual([44, 0, 44]);
});
