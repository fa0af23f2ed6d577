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

/** Started, with its first refresh behind it. */
async function started() {
  const refresh = createComputerRefresh(callbacks);
  refresh.start();
  await jest.advanceTimersByTimeAsync(0);
  jest.clearAllMocks();
  return refresh;
}
const nextPoll = () => jest.advanceTimersByTimeAsync(POLL_MS);

test('a poll asks for the address only when it may have changed', async () => {
  const refresh = await started();
  await nextPoll();
  expect(callbacks.readStatus).toHaveBeenCalledTimes(1);
  expect(callbacks.readScreen).not.toHaveBeenCalled();

  callbacks.readStatus.mockResolvedValue(aComputer({ controlHolder: 'user' }));
  callbacks.readScreen.mockRejectedValueOnce(refusal(500));
  await nextPoll();
  await nextPoll();
  expect(callbacks.readScreen).toHaveBeenCalledTimes(2);
  refresh.invalidateScreen();
  await nextPoll();
  expect(callbacks.readScreen).toHaveBeenCalledTimes(3);
  refresh.dispose();
});

test.each([
  [503, 2],
  [404, 1],
])('after a refusal with %s, two polls ask %s times', async (status, asked) => {
  const refresh = await started();
  callbacks.readStatus.mockRejectedValueOnce(refusal(status));
  await nextPoll();
  await nextPoll();
  expect(callbacks.readStatus).toHaveBeenCalledTimes(asked);
  refresh.dispose();
});

test('what an action, a pause or the end has overtaken is never applied', async () => {
  const refresh = await started();
  const overtaken = async (overtake: () => void) => {
    const late = refresh.refresh();
    overtake();
    expect(await late).toBeUndefined();
    expect(callbacks.onStatus).not.toHaveBeenCalled();
  };
  let action!: ReturnType<typeof refresh.beginAction>;
  await overtaken(() => {
    action = refresh.beginAction();
  });
  await nextPoll();
  expect(callbacks.readStatus).toHaveBeenCalledTimes(1);
  expect(await action.refresh()).toBeDefined();
  action.finish();
  action.finish();
  await nextPoll();
  expect(callbacks.readStatus).toHaveBeenCalledTimes(3);

  callbacks.onStatus.mockClear();
  await overtaken(refresh.pause);
  refresh.resume();
  await jest.advanceTimersByTimeAsync(0);
  expect(callbacks.onStatus).toHaveBeenCalledTimes(1);

  const outlived = refresh.beginAction();
  refresh.dispose();
  refresh.start();
  expect(outlived.isActive()).toBe(false);
  expect(await outlived.refresh()).toBeUndefined();
  refresh.dispose();
});

test('a first refresh that fails is told, unless something newer has begun', async () => {
  callbacks.readStatus.mockRejectedValueOnce(refusal(403));
  const refresh = createComputerRefresh(callbacks);
  refresh.start();
  await jest.advanceTimersByTimeAsync(0);
  expect(callbacks.onInitialError).toHaveBeenCalledTimes(1);
  refresh.dispose();
  callbacks.readStatus.mockRejectedValueOnce(refusal(403));
  refresh.start();
  refresh.pause();
  await jest.advanceTimersByTimeAsync(0);
  expect(callbacks.onInitialError).toHaveBeenCalledTimes(1);
  refresh.dispose();
});
