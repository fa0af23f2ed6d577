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
const heard = jest.fn();
const jobs = createComputerUpdates(backend);
jobs.subscribe(heard);

let stop = () => {};
/** Starts anew with this answer of the server, which it gives until it is told another one. */
async function watch(answer: () => Promise<ComputerUpdate[]>) {
  backend.list.mockImplementation(answer);
  stop = jobs.watch();
  await jest.advanceTimersByTimeAsync(0);
  backend.list.mockClear();
  heard.mockClear();
}
const nextListAfter = async (ms: number) => {
  await jest.advanceTimersByTimeAsync(ms - 1);
  const early = backend.list.mock.calls.length;
  await jest.advanceTimersByTimeAsync(1);
  return backend.list.mock.calls.length - early;
};

beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  stop();
  jest.useRealTimers();
});

const refused = (status: number, retryAfterMs?: number) => async () => {
  throw Object.assign(new Error('No'), { status, retryAfterMs });
};

test.each([
  ['an empty list', async () => [], 15_000],
  ['a running job', async () => [aJob()], 1_500],
  ['a server that is away', refused(503), 15_000],
  ['a server that asks for a minute', refused(429, 60_000), 60_000],
])('after %s the next look comes in time', async (_, answer, delay) => {
  await watch(answer);
  expect(await nextListAfter(delay)).toBe(1);
});

test('a refused session ends the polling until the next watch', async () => {
  await watch(refused(401));
  await jest.advanceTimersByTimeAsync(400_000);
  expect(backend.list).not.toHaveBeenCalled();
});

test('an opened job closes when the server no longer lists it; an equal list tells nobody', async () => {
  await watch(async () => [aJob(), aJob({ id: 'u2' })]);
  jobs.open('u1');
  await nextListAfter(1_500);
  expect(heard).toHaveBeenCalledTimes(1);
  expect(jobs.getSnapshot().openId).toBe('u1');
  backend.list.mockResolvedValue([aJob({ id: 'u2' })]);
  await nextListAfter(1_500);
  expect(jobs.getSnapshot()).toEqual({ updates: [aJob({ id: 'u2' })], openId: null });
});

test('a list that was on its way does not undo a start or a dismissal', async () => {
  await watch(async () => [aJob()]);
  let answer = (_: ComputerUpdate[]) => {};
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

test('what ends after the watch changes nothing', async () => {
  await watch(async () => [aJob()]);
  let answer = (_: ComputerUpdate) => {};
  backend.start.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const starting = jobs.start('b1');
  heard.mockClear();
  stop();
  answer(aJob({ id: 'u2' }));
  await starting;
  expect(jobs.getSnapshot()).toEqual({ updates: [], openId: null });
  expect(heard).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(400_000);
  expect(backend.list).not.toHaveBeenCalled();
});

test('a recovery saves nothing', () => {
  expect(computerUpdateStages('recover')).toHaveLength(4);
  expect(computerUpdateStages('recover')).not.toContain('saving');
  expect(computerUpdateStages('update')).toHaveLength(5);
});
