/*
 * Plays touch sequences against the tap tracker and checks whether an action is allowed
 * afterwards, then tests the time window with a clock it controls.
 */
import { createPageTaps, type PageTaps } from './pageTaps';

const at = (pageX: number, pageY = 0) => ({ pageX, pageY });

const tap = (taps: PageTaps) => {
  taps.touchStarted(at(0), 1);
  // The distance from (0, 0) to (6, 8) is exactly 10, the farthest that still counts.
  taps.touchEnded(at(6, 8));
};

test.each<[string, boolean, (taps: PageTaps) => void]>([
  ['a touch that hardly moves', true, tap],
  [
    'a touch that moves away and back',
    false,
    (taps) => {
      taps.touchStarted(at(0), 1);
      // Moving 11 away drops the start point, so coming back cannot restore the tap.
      taps.touchMoved(at(11));
      taps.touchEnded(at(0));
    },
  ],
  [
    'a second finger',
    false,
    (taps) => {
      taps.touchStarted(at(0), 1);
      taps.touchStarted(at(0), 2);
      taps.touchEnded(at(0));
      taps.touchEnded(at(0));
    },
  ],
  [
    'a cancelled touch',
    false,
    (taps) => {
      taps.touchStarted(at(0), 1);
      taps.touchCancelled();
      taps.touchEnded(at(0));
    },
  ],
  ['no touch', false, () => {}],
])('%s is a tap: %j', (_name, isTap, touch) => {
  const taps = createPageTaps();
  touch(taps);
  expect(taps.allowsAction()).toBe(isTap);
});

test('allows an action within a second after a tap', () => {
  let now = 5000;
  const taps = createPageTaps(() => now);
  tap(taps);
  // The window includes its last millisecond: 1000 passes and 1001 does not.
  now += 1000;
  expect(taps.allowsAction()).toBe(true);
  now += 1;
  expect(taps.allowsAction()).toBe(false);
  tap(taps);
  taps.clear();
  expect(taps.allowsAction()).toBe(false);
});
