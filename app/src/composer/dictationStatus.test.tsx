/*
 * Checks with fake timers that the screen is kept on while dictation is active, and released after
 * five minutes or when dictation ends, whichever comes first.
 */
import { render, screen } from '@testing-library/react-native';

import { keepScreenAwake } from '../platform/keepAwake';
import { DictationStatus } from './dictationStatus';

jest.mock('../platform/keepAwake', () => ({ keepScreenAwake: jest.fn() }));

test('keeps the screen on during dictation, but at most five minutes', async () => {
  jest.useFakeTimers();
  const release = jest.fn();
  jest.mocked(keepScreenAwake).mockReturnValue(release);
  await render(<DictationStatus listening />);
  await jest.advanceTimersByTimeAsync(299_000);
  expect(keepScreenAwake).toHaveBeenCalledTimes(1);
  expect(release).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(1000);
  expect(release).toHaveBeenCalledTimes(1);

  await screen.rerender(<DictationStatus listening={false} />);
  await screen.rerender(<DictationStatus listening />);
  // Forgets the releases of the first dictation, so the count below belongs to the second, which
  // ended before its timer.
  release.mockClear();
  await screen.rerender(<DictationStatus listening={false} />);
  expect(release).toHaveBeenCalledTimes(1);
});
