import { runAt } from './runAt';

const DAY_MS = 24 * 60 * 60 * 1000;

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('waits for a time that is further off than a timer can wait', () => {
  const action = jest.fn();
  runAt(Date.now() + 60 * DAY_MS, action);
  jest.advanceTimersByTime(60 * DAY_MS - 1);
  expect(action).not.toHaveBeenCalled();
  jest.advanceTimersByTime(1);
  expect(action).toHaveBeenCalledTimes(1);
});

test('can be called off after any of its steps', () => {
  const action = jest.fn();
  const callOff = runAt(Date.now() + 60 * DAY_MS, action);
  jest.advanceTimersByTime(30 * DAY_MS);
  callOff();
  jest.advanceTimersByTime(60 * DAY_MS);
  expect(action).not.toHaveBeenCalled();
});
