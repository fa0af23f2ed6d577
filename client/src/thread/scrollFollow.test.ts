/*
 * Replays short sequences of list events against the scroll behavior and checks what each event
 * returns, then takes a jump anchor through the layout reports of its rows. The steps of a story
 * share one behavior, so a result depends on the steps before it. A step listed without a mode
 * must return undefined.
 */
import {
  createThreadJumpAnchor,
  createThreadScrollBehavior,
  latestThreadRowKey,
  type ThreadScrollBehavior,
} from './scrollFollow';

type Step = (list: ThreadScrollBehavior) => unknown;
/** A step, and the scroll mode that the list returns for it, if any. */
type Expected = [step: Step, mode?: unknown];

/**
 * Repeating an id while `unsent` gains a key stands for a message that is being sent: only the new
 * key counts as an arrival.
 */
const arrives =
  (id: string, { own = false, unsent = [] as string[] } = {}): Step =>
  (list) =>
    list.onContentChanged(latestThreadRowKey(id, unsent, own));
const laidOut: Step = (list) => list.onLayout(600);
const grows =
  (height: number): Step =>
  (list) =>
    void list.onContentSizeChanged(height);
/**
 * `void` drops the scroll state that the behavior returns; otherwise it would be compared with the
 * expected mode.
 */
const isAt =
  (distance: number): Step =>
  (list) =>
    void list.onUserScroll(distance);
/** Drags the list to this distance from its end. */
const scrolls =
  (distance: number): Step =>
  (list) => {
    list.onUserDragStart();
    list.onUserScroll(distance);
    list.onUserDragEnd();
  };
/**
 * The end of a drag doesn't end the user's scrolling. This does, and it returns the scroll for a
 * reply that was held back.
 */
const stands: Step = (list) => list.onUserMomentumEnd();
const sends: Step = (list) => list.onOwnSend();
const state: Step = (list) => {
  const { detached, unread } = list.state();
  return unread ? 'unread' : detached ? 'away' : 'at its end';
};

/**
 * With a viewport of 600 and content of 5000, the farthest distance is 4400. The first message
 * jumps because the list was empty before it.
 */
const opened: Expected[] = [[laidOut], [grows(5000)], [arrives('1'), 'jump']];
const fromAfar: Expected[] = [...opened, [scrolls(900)], [stands]];

/**
 * 80 and 81 lie on either side of NEAR_END. Content of 300 in a viewport of 600 leaves a farthest
 * distance of 0, so a drag to 200 counts as 0. After a send, the offset 700 is ignored until
 * message 2 arrives; then the same offset detaches the list.
 */
const stories: [string, Expected[]][] = [
  ['messages before the first layout', [[arrives('1')], [laidOut, 'jump']]],
  [
    'a reply near the end',
    [...opened, [scrolls(80)], [stands], [arrives('2'), 'smooth'], [state, 'at its end']],
  ],
  [
    'a reply while the user reads older messages',
    [...opened, [scrolls(81)], [stands], [state, 'away'], [arrives('2')], [state, 'unread']],
  ],
  [
    'a reply during a drag',
    [...opened, [scrolls(40)], [arrives('2')], [state, 'at its end'], [stands, 'smooth'], [stands]],
  ],
  [
    'a reply during a drag that continues away from the end',
    [...opened, [scrolls(40)], [arrives('2')], [scrolls(300)], [state, 'unread'], [stands]],
  ],
  [
    'a conversation shorter than the screen',
    [[laidOut], [grows(300)], [scrolls(200)], [state, 'at its end']],
  ],
  [
    'a sent message, until it appears',
    [
      ...fromAfar,
      [sends, 'jump'],
      [isAt(700)],
      [state, 'at its end'],
      [arrives('1', { unsent: ['n'] }), 'jump'],
      [arrives('2', { own: true }), 'jump'],
      [isAt(700)],
      [state, 'away'],
    ],
  ],
  [
    'a drag while the list scrolls to a sent message',
    [...opened, [sends, 'smooth'], [scrolls(400)], [stands], [arrives('1', { unsent: ['n'] })]],
  ],
  [
    'a message that could not be sent appears again',
    [...fromAfar, [arrives('1', { unsent: ['n'] })], [state, 'away']],
  ],
];

test.each(stories)('%s', (_name, steps) => {
  const list = createThreadScrollBehavior();
  expect(steps.map(([step]) => step(list))).toEqual(steps.map(([, mode]) => mode));
});

test('the target of a jump keeps its position once it is laid out', () => {
  const anchor = createThreadJumpAnchor();
  anchor.begin('m');
  expect(anchor.onMessageLayout('other', 500, 3, 24)).toBeUndefined();
  // Row 4 can't be at 0, so this report doesn't count as a layout and paging stays blocked.
  expect(anchor.onMessageLayout('m', 0, 4, 24)).toBeUndefined();
  expect(anchor.blocksPaging(true)).toBe(true);
  expect(anchor.onMessageLayout('m', 500, 4, 24)).toBe(476);
  // A later 0 doesn't replace the known 500, so the result is still 500 - 24.
  expect(anchor.onMessageLayout('m', 0, 4, 24)).toBe(476);
  expect(anchor.blocksPaging(true)).toBe(false);
  anchor.begin('first');
  expect(anchor.onMessageLayout('first', 0, 0, 24)).toBe(0);
  anchor.release();
  expect([anchor.holds(), anchor.align(24)]).toEqual([false, undefined]);
});
