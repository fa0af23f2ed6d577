/*
 * Runs the hook on fake timers through one failed poll and one recovery.
 */
import { renderHook } from '@testing-library/react-native';

import { useForegroundPoll } from './foregroundPoll';

test('stops after a failed poll until something else succeeds', async () => {
  jest.useFakeTimers();
  const poll = jest.fn<Promise<boolean>, []>(async () => false);
  const { rerender, unmount } = await renderHook(
    ({ isFine }: { isFine: boolean }) => useForegroundPoll(poll, 1000, true, isFine),
    { initialProps: { isFine: true } },
  );
  await rerender({ isFine: false });
  await jest.advanceTimersByTimeAsync(5000);
  expect(poll).toHaveBeenCalledTimes(1);

  poll.mockResolvedValue(true);
  await rerender({ isFine: true });
  await jest.advanceTimersByTimeAsync(2000);
  // One call came before. Resuming waits a full interval first, so the 2000 ms bring two more, at
  // 1000 ms and at 2000 ms.
  expect(poll).toHaveBeenCalledTimes(3);
  await unmount();
  jest.useRealTimers();
});
