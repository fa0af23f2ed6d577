/*
 * Tests `runAt` with a wait that takes several timers: 60 days are 5,184,000,000 ms, but one timer
 * holds at most 2,147,483,647 ms.
 */
import { runAt } from './runAt';

const DAY_MS = 24 * 60 * 60 * 1000;

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('can wait longer than the maximum delay of a timer', () => {
  const action = jest.fn();
  runAt(Date.now() + 60 * DAY_MS, action);
  jest.advanceTimersByTime(60 * DAY_MS - 1);
  expect(action).not.toHaveBeenCalled();
  jest.advanceTimersByTime(1);
  expect(action).toHaveBeenCalledTimes(1);
});

test('can be cancelled at any time', () => {
  const action = jest.fn();
  const cancel = runAt(Date.now() + 60 * DAY_MS, action);
  // Past the first timer, which ends after almost 25 days, so `cancel` must stop its successor.
  jest.advanceTimersByTime(30 * DAY_MS);
  cancel();
  jest.advanceTimersByTime(60 * DAY_MS);
  expect(action).not.toHaveBeenCalled();
});
