/*
 * Drives the handlers of `usePinnedPage` with made-up scroll events and a fake `scrollTo`, on a
 * history without a server. A call to `scrollTo` after a content size change shows that the jump
 * still holds its target.
 */
import { renderHook } from '@testing-library/react-native';

import { usePinnedPage } from './historyPaging';
import { createThreadHistory } from './threadHistory';

test('a jump ends when the list is scrolled on without a drag, but not before it has arrived', async () => {
  const history = createThreadHistory({ botId: 'bot-mira' });
  const options = { history, clearance: 24, setError() {}, showLatest() {} };
  const { result } = await renderHook(() => usePinnedPage(options));
  const [, page] = result.current;
  const scrollTo = jest.fn();
  page.attach({ scrollTo });
  const { onScroll, onContentSizeChange } = page.handlers;
  const isAt = (y: number) => {
    const size = { width: 400, height: 600 };
    const contentSize = { ...size, height: 9000 };
    const nativeEvent = { contentOffset: { x: 0, y }, contentSize, layoutMeasurement: size };
    onScroll({ nativeEvent } as Parameters<typeof onScroll>[0]);
  };
  const realigns = () => {
    scrollTo.mockClear();
    onContentSizeChange(400, 9000);
    return scrollTo.mock.calls.length > 0;
  };

  history.anchor.begin('target');
  history.anchor.onMessageLayout('target', 3024, 5, 24);
  isAt(0);
  expect(realigns()).toBe(true);
  isAt(3000);
  isAt(3200);
  expect(realigns()).toBe(true);
  // The realignment above reset `hasArrived`, so 3000 has to be reported again before 3600, more
  // than half the 600 viewport away, can release the target.
  for (const y of [3000, 3200, 3600]) isAt(y);
  expect(realigns()).toBe(false);
});
