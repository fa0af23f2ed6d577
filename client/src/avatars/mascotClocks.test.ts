/*
 * Runs the mascot clocks on fake time and adds up the time that each mascot is passed. Comparing
 * these sums before and after an advance shows which mascots moved, and by how much.
 */
import { createMascotClocks } from './mascotClocks';

// Jest's fake timers also replace `performance.now`, so the clock and its timeouts advance
// together.
beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

/** Creates mascots and records how long each one has moved. */
function createRow(minStepMs = () => 0) {
  const join = createMascotClocks(minStepMs);
  const times: number[] = [];
  return {
    times,
    // `mayRest` receives the mascot's own time at the pose where it would stop. Without it, the
    // mascot counts as busy.
    add(mayRest?: (ms: number) => boolean) {
      const at = times.push(0) - 1;
      return join({
        stepMs: 50,
        pass(ms) {
          times[at]! += ms;
        },
        mayRest: mayRest && ((inMs) => mayRest(times[at]! + inMs)),
      });
    },
    movedIn(ms: number) {
      const before = [...times];
      jest.advanceTimersByTime(ms);
      return times.flatMap((time, at) => (time > before[at]! ? [at] : []));
    },
  };
}

test('idle mascots come to rest, and then move two at a time', () => {
  const row = createRow();
  for (let count = 0; count < 3; count += 1) row.add(() => true);
  expect(row.movedIn(10_900)).toEqual([0, 1, 2]);
  expect(row.movedIn(7000)).toEqual([]);
  expect(row.movedIn(5000)).toEqual([0, 1]);
  expect(row.movedIn(7000)).toEqual([]);
  // Mascot 2 has rested since its first 10 seconds, so it goes first. 0 and 1 tie, and the stable
  // sort picks 0.
  expect(row.movedIn(5000)).toEqual([0, 2]);
});

test('mascots start and stop smoothly', () => {
  const steps: number[] = [];
  createMascotClocks(() => 0)({
    stepMs: 50,
    pass: (ms) => steps.push(ms),
    mayRest: () => true,
  });
  jest.advanceTimersByTime(60_000);
  const changes = steps.map((ms, at) => Math.abs(ms - (steps[at - 1] ?? ms)));
  expect(Math.max(...changes)).toBeLessThan(8);
});

test('a busy mascot never rests, and others rest only in a suitable pose', () => {
  const row = createRow();
  row.add();
  row.add((ms) => ms >= 15_000);
  row.movedIn(20_000);
  expect(row.times[0]).toBe(20_000);
  // Stopping takes 400 ms of the mascot's own time, so it starts to slow down at 14,600 to end at
  // 15,000.
  expect(Math.round(row.times[1]! / 100)).toBe(150);
});

test('all mascots stop while a list scrolls, and go on from there', () => {
  let isScrolling = false;
  const row = createRow(() => (isScrolling ? Number.POSITIVE_INFINITY : 0));
  row.add();
  row.movedIn(1000);
  isScrolling = true;
  expect(row.movedIn(5000)).toEqual([]);
  isScrolling = false;
  row.movedIn(1000);
  // The 5050 ms gap counts as one step of at most 100: 1000 + 100 + 950 = 2050.
  expect(row.times[0]).toBeLessThanOrEqual(2100);
});

test('a turn that is due while a list scrolls is postponed without polling', () => {
  const minStepMs = jest.fn(() => 0);
  createRow(minStepMs).add(() => true);
  jest.advanceTimersByTime(15_000);
  minStepMs.mockReset().mockReturnValue(Number.POSITIVE_INFINITY);
  jest.advanceTimersByTime(6000);
  // The due turn moves 8000 ms ahead, so the timer fires once here instead of repeating without
  // delay.
  expect(minStepMs.mock.calls.length).toBeLessThan(10);
});

test('stops the timer when the last mascot is removed', () => {
  const row = createRow();
  const leave = row.add(() => true);
  jest.advanceTimersByTime(1000);
  leave();
  expect(jest.getTimerCount()).toBe(0);
});
