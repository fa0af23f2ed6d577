/*
 * Checks that `usePrivateSheet` opens its sheet only after screenshots are blocked, with mocks
 * that decide when blocking completes.
 */
import { renderHook } from '@testing-library/react-native';

import { allowPictures, keepOutOfPictures } from '../platform/screenPrivacy';
import { usePrivateSheet } from './privateSheet';

jest.mock('../platform/screenPrivacy', () => ({
  keepOutOfPictures: jest.fn(),
  allowPictures: jest.fn(),
}));

test('opens the sheet once screenshots are blocked, and allows them again when it closes', async () => {
  let keep = () => {};
  // Stays pending until `keep` is called, so the test can close and reopen the sheet first.
  const kept = new Promise<void>((resolve) => {
    keep = resolve;
  });
  jest.mocked(keepOutOfPictures).mockReturnValue(kept);
  const { result, rerender } = await renderHook(usePrivateSheet, { initialProps: true });
  expect(result.current).toBe(false);
  await rerender(false);
  expect(allowPictures).toHaveBeenCalledTimes(1);
  // Both runs of the effect now wait for the same promise. The first one is stale, so only the
  // second may open the sheet.
  await rerender(true);
  keep();
  await rerender(true);
  expect(result.current).toBe(true);
  await rerender(false);
  expect(result.current).toBe(false);
  expect(allowPictures).toHaveBeenCalledTimes(2);

  // The next sheet has to wait, too.
  jest.mocked(keepOutOfPictures).mockReturnValue(new Promise(() => {}));
  await rerender(true);
  expect(result.current).toBe(false);
});
