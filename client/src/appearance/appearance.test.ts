/*
 * Pins down the color conversion, the CSS made from the theme tokens, and the layout of split and
 * folded windows. The layout tests pass plain sizes and hinge rectangles, so they need no rendered
 * screen.
 */
import {
  closesSplitPane,
  keepsInboxPane,
  showsInboxPane,
  splitViewState,
  tabletopLayout,
} from './splitPane';
import { darkTokens, lightTokens } from './tokens';
import { translucentColor, transparentColor } from './translucentColor';
import { renderTokensCss } from './webTokens';

// The given alpha replaces the color's own: 0.4 becomes 1. Percentages are scaled to 255 and
// rounded, so 10% is 25.5 and gives 26. Whatever can't be parsed, including mixed separators,
// comes back unchanged.
test.each([
  ['#abc', 0.5, 'rgba(170, 187, 204, 0.5)'],
  [' #ABCD ', 0.5, 'rgba(170, 187, 204, 0.5)'],
  ['#14141416', 1, 'rgba(20, 20, 20, 1)'],
  ['rgb(10% 20% 30% / 0.4)', 1, 'rgba(26, 51, 77, 1)'],
  ['RGBA( 1 ,2, 3.6 , .5)', 0, 'rgba(1, 2, 4, 0)'],
  ['rgb(1, 2)', 0, 'rgb(1, 2)'],
  ['rgb(1 2, 3)', 0, 'rgb(1 2, 3)'],
  ['#12345', 0, '#12345'],
  ['red', 0, 'red'],
])('converts %s with alpha %d to %s', (color, alpha, result) => {
  expect(translucentColor(color, alpha)).toBe(result);
});

test('can parse every color of both themes', () => {
  const colors = [...Object.values(lightTokens), ...Object.values(darkTokens)];
  // Here "transparent" is the fallback for a color that can't be parsed, as the next line shows,
  // so no token may yield it.
  expect(colors.map(transparentColor)).not.toContain('transparent');
  expect(transparentColor('red')).toBe('transparent');
});

test('renders the web colors as CSS', () => {
  expect(renderTokensCss()).toMatch(
    /\[data-theme="dark"\] {\n {2}color-scheme: dark;\n {2}--background: #0a0a0a;[^}]+--radius: 0\.75rem;\n}\n\n\[data-theme="light"\] {\n {2}color-scheme: light;\n {2}--background: #ffffff;[^}]+}\n$/,
  );
});

/**
 * A vertical hinge over the full height of the 800 high test window.
 */
const hinge = (x: number, width = 20) => ({ x, y: 0, width, height: 800 });

// Expected are whether the inbox shows, its width and the content's width. A greedy pane is cut to
// 840 so that 360 remain for the content. A usable hinge at 500 overrides both the hidden state
// and the chosen width: the inbox gets 500, and the content 1000 - 500 - 20 = 480. A hinge too far
// left, at the window's edge or without a numeric width is ignored.
test.each([
  ['narrow', 599, {}, [], [false, 240, 599]],
  ['just wide enough', 600, {}, [], [true, 240, 360]],
  ['wide', 1200, {}, [], [true, 380, 820]],
  ['with a greedy pane', 1200, { chosenWidth: 1000 }, [], [true, 840, 360]],
  ['with a tiny pane', 1200, { chosenWidth: 100 }, [], [true, 240, 960]],
  ['with a hidden pane', 1200, { hidden: true }, [], [false, 380, 1200]],
  ['folded', 1000, { hidden: true, chosenWidth: 300 }, [hinge(500)], [true, 500, 480]],
  ['folded too far left', 1000, {}, [hinge(200)], [true, 333, 667]],
  ['with a hinge elsewhere', 1000, {}, [hinge(500, Number.NaN), hinge(1000)], [true, 333, 667]],
])('splits a window that is %s', (_, width, state, regions, expected) => {
  const view = splitViewState({ width, height: 800 }, { hidden: false, ...state }, regions);
  expect([view.inboxShown, view.inboxWidth, view.contentWidth]).toEqual(expected);
});

test('detects tabletop posture', () => {
  const fold = (y: number) => [{ x: 0, y, width: 700, height: 10 }];
  expect(tabletopLayout(700, 800, fold(400))).toEqual({ top: 400, gap: 10 });
  // Too little room above the fold: 159. The next case leaves as little below it: 800 - 631 - 10 =
  // 159.
  expect(tabletopLayout(700, 800, fold(159))).toBeUndefined();
  expect(tabletopLayout(700, 800, fold(631))).toBeUndefined();
  // A vertical hinge splits the window sideways, which is no tabletop posture.
  expect(tabletopLayout(700, 800, [hinge(300)])).toBeUndefined();
});

test('shows the inbox pane beside the right screens', () => {
  const hidden = { split: true, inboxShown: false };
  const shown = { split: true, inboxShown: true };
  // The root path shows the pane even if it is hidden, provided that the window is split.
  expect(showsInboxPane('/', hidden)).toBe(true);
  expect(showsInboxPane('/thread', hidden)).toBe(false);
  expect(showsInboxPane('/thread', shown)).toBe(true);
  expect(showsInboxPane('/computer', shown)).toBe(false);
  // The computer screen covers the pane but keeps it, whereas the sign-in screen does neither.
  expect(keepsInboxPane('/computer', true)).toBe(true);
  expect(showsInboxPane('/sign-in', shown)).toBe(false);
  expect(keepsInboxPane('/sign-in', true)).toBe(false);
  expect(showsInboxPane('/', { split: false, inboxShown: false })).toBe(false);
  // An open thread closes when the last two arguments differ; at the root path there is nothing to
  // close.
  expect(closesSplitPane('/thread', 'home', 'work')).toBe(true);
  expect(closesSplitPane('/thread', 'home', 'home')).toBe(false);
  expect(closesSplitPane('/', null, 'work')).toBe(false);
});
