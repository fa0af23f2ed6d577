/*
 * Drives the polling of a computer's status with fake timers and mocked callbacks, and counts the
 * requests and reports that result. A shared helper lets the first refresh complete and resets the
 * counts, after which tests advance by whole poll intervals. They check when the screen URL is
 * read again, which errors stop polling, and which late responses are dropped.
 */
import { aComputer } from '../testing';
import { createComputerRefresh } from './refreshController';

const refusal = (status: number) => Object.assign(new Error('Refused'), { status });
const POLL_MS = 2000;

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

const callbacks = {
  readStatus: jest.fn(async () => aComputer()),
  readScreen: jest.fn(async (): Promise<string | undefined> => 'https://a.example/'),
  onStatus: jest.fn(),
  onScreen: jest.fn(),
  onReady: jest.fn(),
  onInitialError: jest.fn(),
};

/** Resolves after the first refresh. */
async function started() {
  const refresh = createComputerRefresh(callbacks);
  refresh.start();
  // Advancing by 0 ms lets the pending promises settle. Clearing afterwards drops the calls of the
  // first refresh but keeps the mocks' implementations.
  await jest.advanceTimersByTimeAsync(0);
  jest.clearAllMocks();
  return refresh;
}
const nextPoll = () => jest.advanceTimersByTimeAsync(POLL_MS);

test('polling requests the screen URL only if it may have changed', async () => {
  const refresh = await started();
  await nextPoll();
  expect(callbacks.readStatus).toHaveBeenCalledTimes(1);
  expect(callbacks.readScreen).not.toHaveBeenCalled();

  callbacks.readStatus.mockResolvedValue(aComputer({ controlHolder: 'user' }));
  // A failed read leaves the old screen key in place, so the second poll sees a mismatch again and
  // retries: two reads in all.
  callbacks.readScreen.mockRejectedValueOnce(refusal(500));
  await nextPoll();
  await nextPoll();
  expect(callbacks.readScreen).toHaveBeenCalledTimes(2);
  refresh.invalidateScreen();
  await nextPoll();
  expect(callbacks.readScreen).toHaveBeenCalledTimes(3);
  refresh.dispose();
});

// A 503 keeps polling going, while a 404 ends it after the first request.
test.each([
  [503, 2],
  [404, 1],
])('after status %s, two intervals send %s requests', async (status, asked) => {
  const refresh = await started();
  callbacks.readStatus.mockRejectedValueOnce(refusal(status));
  await nextPoll();
  await nextPoll();
  expect(callbacks.readStatus).toHaveBeenCalledTimes(asked);
  refresh.dispose();
});

test('responses that are stale after an action, a pause or dispose are ignored', async () => {
  const refresh = await started();
  const expectIgnored = async (invalidate: () => void) => {
    const late = refresh.refresh();
    invalidate();
    expect(await late).toBeUndefined();
    expect(callbacks.onStatus).not.toHaveBeenCalled();
  };
  let action!: ReturnType<typeof refresh.beginAction>;
  await expectIgnored(() => {
    action = refresh.beginAction();
  });
  await nextPoll();
  expect(callbacks.readStatus).toHaveBeenCalledTimes(1);
  expect(await action.refresh()).toBeDefined();
  action.finish();
  // The repeated call must not lower the action count to -1, or a later action would no longer
  // pause polling.
  action.finish();
  await nextPoll();
  expect(callbacks.readStatus).toHaveBeenCalledTimes(3);

  callbacks.onStatus.mockClear();
  await expectIgnored(refresh.pause);
  refresh.resume();
  await jest.advanceTimersByTimeAsync(0);
  expect(callbacks.onStatus).toHaveBeenCalledTimes(1);

  // `start` makes the controller active again, but `dispose` has raised the epoch, so this action
  // stays inactive.
  const outlived = refresh.beginAction();
  refresh.dispose();
  refresh.start();
  expect(outlived.isActive()).toBe(false);
  expect(await outlived.refresh()).toBeUndefined();
  refresh.dispose();
});

test('a failed first refresh is reported, unless it is stale', async () => {
  callbacks.readStatus.mockRejectedValueOnce(refusal(403));
  const refresh = createComputerRefresh(callbacks);
  refresh.start();
  await jest.advanceTimersByTimeAsync(0);
  expect(callbacks.onInitialError).toHaveBeenCalledTimes(1);
  refresh.dispose();
  callbacks.readStatus.mockRejectedValueOnce(refusal(403));
  refresh.start();
  // Pausing before the rejection arrives makes it stale, so the count stays at 1.
  refresh.pause();
  await jest.advanceTimersByTimeAsync(0);
  expect(callbacks.onInitialError).toHaveBeenCalledTimes(1);
  refresh.dispose();
});
