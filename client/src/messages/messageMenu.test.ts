/*
 * Checks what touching a message leads to: the entries of its menu, the detection of double taps,
 * the place of the menu and the text that can be selected. Most checks are tables whose rows hold
 * an input and its expected result. The tap detector keeps state between calls, so each case
 * creates its own and feeds it touches in order of time.
 */
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { aMessage } from '../testing/sampleRecords';
import { createDoubleTapDetector } from './doubleTap';
import { canDoubleTapReact, offeredMenuEntries } from './menuEntries';
import { messageMenuPlacement } from './menuPlacement';
import { selectableTextFromMarkdown } from './selectableText';

/**
 * `own` is spread last, so a case can replace the id: one that starts with "progress:" makes the
 * message live.
 */
const bot = (text: string, own: Partial<ThreadMessage> = {}) =>
  aMessage({ role: 'bot', blocks: [{ kind: 'text', text }], ...own });
const fromOutside: MessageBlock = {
  kind: 'channel_message',
  provider: 'slack',
  channelId: 'c',
  fromAddress: 'ada',
  fromLabel: 'Ada',
  text: 'Hi',
};
const CODE = '```sh\nls\n```';

// The names are joined in the order of MENU_ENTRY_LABELS, not of the menu's cards, so a changed
// order fails too. Two code blocks offer no copyCode, as it would be unclear which one is meant.
test.each<[string, ThreadMessage, Parameters<typeof offeredMenuEntries>[1], string]>([
  ['of the user', aMessage(), {}, 'reply unread quote react select copy'],
  ['of a bot', bot('Hi'), {}, 'reply unread quote react speak select copy'],
  ['with code', bot(`See:\n${CODE}`), {}, 'reply unread quote react speak select copy copyCode'],
  [
    'with two code blocks, during a call',
    bot(`${CODE}\n\n${CODE}`),
    { onCall: true },
    'reply unread quote react select copy',
  ],
  ['marked as unread', aMessage(), { markedUnread: true }, 'reply quote react select copy'],
  ['that is live', bot('Hi', { id: 'progress:1' }), {}, 'reply speak select copy'],
  [
    'from a chat app',
    aMessage({ blocks: [fromOutside] }),
    {},
    'reply unread select copy report block',
  ],
  ['in a read-only chat', bot('Hi'), { readOnly: true }, 'speak select copy'],
])('menu entries of a message %s', (_, message, situation, names) =>
  expect(offeredMenuEntries(message, situation).join(' ')).toBe(names),
);

// The four times are down, up, down and up. A second tap that starts 280 after the first ended
// (380 - 100) still counts, one after 320 doesn't. A distance of 30 is accepted, 50 isn't. In the
// last row the second press lasts 300 instead of 80.
test.each([
  ['a double tap', [0, 100, 380, 460], 30, true],
  ['too late for a double tap', [0, 100, 420, 500], 0, false],
  ['too far apart', [0, 100, 200, 280], 50, false],
  ['a long press', [0, 100, 200, 500], 0, false],
])('double tap detection: %s', (_, [down, up, downAgain, upAgain], x, isDouble) => {
  const detector = createDoubleTapDetector();
  const at = (time = 0, place = 0) => ({ x: place, y: 0, time });
  detector.start(at(down));
  expect(detector.end(at(up))).toBe(false);
  detector.start(at(downAgain, x));
  expect(detector.end(at(upAgain, x))).toBe(isDouble);
});

test('scrolling cancels the first tap', () => {
  const detector = createDoubleTapDetector();
  const tap = (time: number) => {
    detector.start({ x: 0, y: 0, time });
    return detector.end({ x: 0, y: 0, time: time + 50 });
  };
  // This tap would pair with the one at 150 if the scroll between them didn't cancel it.
  tap(0);
  detector.start({ x: 0, y: 0, time: 100 });
  expect(detector.move({ x: 0, y: 10, time: 110 })).toBe(false);
  // A finger may drift by 10 and still tap; at 11 it scrolls. No end follows, as the touch is no
  // longer a tap.
  expect(detector.move({ x: 0, y: 11, time: 120 })).toBe(true);
  // The calls run from left to right. The third tap is false because a detected double tap uses up
  // both of its taps.
  expect([tap(150), tap(250), tap(350)]).toEqual([false, true, false]);
});

test('a double tap likes only messages without controls', () => {
  const { blocks } = aMessage();
  expect(canDoubleTapReact(true, blocks, false)).toBe(true);
  expect(canDoubleTapReact(true, blocks, true)).toBe(false);
  // `every` is true for an empty list, so this case depends on the separate check of the length.
  expect(canDoubleTapReact(true, [], false)).toBe(false);
  expect(canDoubleTapReact(true, [...blocks, { kind: 'ask', text: '' }], false)).toBe(false);
});

test('the menu is placed around the long press and within the window', () => {
  const insets = { top: 0, right: 0, bottom: 34, left: 0 };
  const place = (x: number, y: number, menuHeight = 300) =>
    messageMenuPlacement({ width: 390, height: 800, insets, anchor: { x, y }, menuHeight });
  // The right limit is 390 - 12 = 378, so left is at most 378 - 340 = 38. A third of 300 above 400
  // gives top 300. Between 12 and 800 - 34 - 12 = 754, 742 remain.
  expect(place(380, 400)).toEqual({ left: 38, top: 300, menuWidth: 340, maxHeight: 742 });
  // Both limits apply: 5 - 170 is left of the margin, and 790 - 100 is below the lowest top, 754 -
  // 300 = 454.
  expect(place(5, 790)).toMatchObject({ left: 12, top: 454 });
  // A menu of 2000 is counted as 742 high, so it starts at the upper margin.
  expect(place(5, 790, 2000)).toMatchObject({ top: 12 });
});

// A fence ends only at a line with at least as many of its characters: three tildes stay text
// within four, five close them. In tables, a pipe that is escaped or within code doesn't split a
// cell.
test.each([
  ['inline markup', '# A **bold** word', 'A bold word'],
  [
    'lists',
    '- one *a*\n\n    going on\n  * two\n1.  three',
    '• one a\n\ngoing on\n  • two\n1. three',
  ],
  ['a fence', 'a\n~~~~sh\n~~~\n  **x**\n\n\n~~~~~ \nb', 'a\n~~~\n  **x**\n\n\nb'],
  ['an unclosed fence', '```\n- a', '- a'],
  ['indented code', 'a\n    b\n\n    - c\n\n\td\n\ne', 'a\nb\n\n- c\n\nd\n\ne'],
  ['a table', '| A | `x|y` |\n|:-|-|\n| 1\\|2 | **b** |\n|-|-|', 'A | x|y\n1|2 | b\n- | -'],
  ['empty lines and rules', '\n\na\n\n* * *\n\n\nb\r\n\r\n', 'a\n\nb'],
])('selectable text: %s', (_, markdown, text) =>
  expect(selectableTextFromMarkdown(markdown)).toBe(text),
);
