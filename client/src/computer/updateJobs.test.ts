/*
 * Runs the polling store of computer updates against a mocked backend on fake timers. The store,
 * the mocks and the listener are shared by the tests, so each watch has to be stopped, which also
 * clears the snapshot. A typical test sets the list response, lets the first poll finish, and then
 * counts later polls or compares snapshots.
 */
import type { ComputerUpdate } from '@wemblix/schema/computer';

import { computerUpdateStages, createComputerUpdates } from '.';

const aJob = (change: Partial<ComputerUpdate> = {}): ComputerUpdate => ({
  id: 'u1',
  botId: 'b1',
  name: 'Mira',
  mode: 'dedicated',
  action: 'update',
  status: 'running',
  stage: 'preparing',
  ...change,
});

const backend = { list: jest.fn(), start: jest.fn(), dismiss: jest.fn() };
const listener = jest.fn();
const jobs = createComputerUpdates(backend);
jobs.subscribe(listener);

let stop = () => {};
/** Starts polling. The server gives this response until another one is set. */
async function watch(answer: () => Promise<ComputerUpdate[]>) {
  backend.list.mockImplementation(answer);
  stop = jobs.watch();
  // Advancing by zero lets the first response settle and schedule the next poll. Clearing the
  // mocks then drops their calls but keeps the response.
  await jest.advanceTimersByTimeAsync(0);
  backend.list.mockClear();
  listener.mockClear();
}
/**
 * Counts just the calls made in the last millisecond, so 1 means that a poll fell exactly on the
 * given delay.
 */
const nextListAfter = async (ms: number) => {
  await jest.advanceTimersByTimeAsync(ms - 1);
  const early = backend.list.mock.calls.length;
  await jest.advanceTimersByTimeAsync(1);
  return backend.list.mock.calls.length - early;
};

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  // Stops before the real timers return, because the pending timer belongs to the fake clock.
  stop();
  jest.useRealTimers();
});

const refused = (status: number, retryAfterMs?: number) => async () => {
  throw Object.assign(new Error('No'), { status, retryAfterMs });
};

test.each([
  ['an empty list', async () => [], 15_000],
  ['a running job', async () => [aJob()], 1_500],
  ['an unavailable server', refused(503), 15_000],
  ['a Retry-After of a minute', refused(429, 60_000), 60_000],
])('after %s the list is requested again in time', async (_, answer, delay) => {
  await watch(answer);
  expect(await nextListAfter(delay)).toBe(1);
});

// A 401 is not retryable, so no further timer is set.
test('an expired session stops polling until the next watch', async () => {
  await watch(refused(401));
  await jest.advanceTimersByTimeAsync(400_000);
  expect(backend.list).not.toHaveBeenCalled();
});

test('an open job closes when it is no longer listed, and an equal list doesn’t notify listeners', async () => {
  await watch(async () => [aJob(), aJob({ id: 'u2' })]);
  jobs.open('u1');
  await nextListAfter(1_500);
  // The one notification comes from `open`; the poll returned an equal list and published nothing.
  expect(listener).toHaveBeenCalledTimes(1);
  expect(jobs.getSnapshot().openId).toBe('u1');
  backend.list.mockResolvedValue([aJob({ id: 'u2' })]);
  await nextListAfter(1_500);
  expect(jobs.getSnapshot()).toEqual({ updates: [aJob({ id: 'u2' })], openId: null });
});

test('a stale list doesn’t undo a start or a dismissal', async () => {
  await watch(async () => [aJob()]);
  let answer = (_: ComputerUpdate[]) => {};
  // Holds one poll open, so that the start below happens between its request and its response. The
  // late list lacks "u2" and must be discarded.
  backend.list.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  await nextListAfter(1_500);

  const recovery = aJob({ id: 'u2', action: 'recover' });
  backend.start.mockResolvedValueOnce(recovery);
  await jobs.start('b1', 'recover');
  answer([aJob()]);
  await jest.advanceTimersByTimeAsync(0);
  expect(jobs.getSnapshot()).toEqual({ updates: [recovery, aJob()], openId: 'u2' });

  backend.dismiss.mockResolvedValueOnce({ ok: true });
  await jobs.dismiss('u2');
  expect(jobs.getSnapshot()).toEqual({ updates: [aJob()], openId: null });
});

// The store compares the user's taps before and after the request. A poll that removes "u1" closes
// its details without counting as a tap, so "u2" still opens; `open(null)` and `open('u3')` do
// count, and the user's choice stays.
test.each<[string, () => unknown, boolean, string | null]>([
  ['nothing', () => {}, true, 'u2'],
  ['the removal of the failed job', () => nextListAfter(1_500), true, 'u2'],
  ['closing the details', () => jobs.open(null), true, null],
  ['opening another job', () => jobs.open('u3'), true, 'u3'],
  ['leaving the screen', () => {}, false, null],
])('after %s, a late start opens only its own details', async (_, meanwhile, inFront, openId) => {
  await watch(async () => [aJob({ status: 'failed' }), aJob({ id: 'u3' })]);
  jobs.open(inFront ? 'u1' : null);
  let answer = (_: ComputerUpdate) => {};
  backend.start.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const starting = jobs.start('b1', 'recover', () => inFront);
  backend.list.mockResolvedValue([aJob({ id: 'u3' })]);
  await meanwhile();
  answer(aJob({ id: 'u2', action: 'recover' }));
  await starting;
  expect(jobs.getSnapshot().openId).toBe(openId);
});

test('a response after unwatching is ignored', async () => {
  await watch(async () => [aJob()]);
  let answer = (_: ComputerUpdate) => {};
  backend.start.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const starting = jobs.start('b1');
  listener.mockClear();
  // Stopping makes the pending start stale, so its response neither publishes a job nor schedules
  // a poll. It also resets the snapshot without notifying the listener.
  stop();
  answer(aJob({ id: 'u2' }));
  await starting;
  expect(jobs.getSnapshot()).toEqual({ updates: [], openId: null });
  expect(listener).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(400_000);
  expect(backend.list).not.toHaveBeenCalled();
});

test('a recovery has no saving stage', () => {
  expect(computerUpdateStages('recover')).toHaveLength(4);
  expect(computerUpdateStages('recover')).not.toContain('saving');
  expect(computerUpdateStages('update')).toHaveLength(5);
});
