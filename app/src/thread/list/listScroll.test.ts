/*
 * Tests the scroll controller without rendering a list, by calling its handlers in the order of a
 * list's events. Results are read from its state, from a fake `scrollToOffset`, or from the tap
 * guard that it notifies when it scrolls.
 */
import { renderHook } from '@testing-library/react-native';
import { latestThreadRowKey } from '@wemblix/client/thread';
import type { LayoutChangeEvent } from 'react-native';

import { useMovedListGuard } from '../../ui/secondTap';
import { createThreadHistory } from '../history/threadHistory';
import { createThreadListScroll } from './listScroll';

type Handlers = ReturnType<typeof createThreadListScroll>['listHandlers'];
/**
 * Offsets count from the latest message at 0, so 900 is a place further up.
 */
const at = (y: number) =>
  ({ nativeEvent: { contentOffset: { x: 0, y } } }) as Parameters<Handlers['onScroll']>[0];

test('marks a reply as unread while scrolled up, even if it is as tall as its streamed text', () => {
  const scroll = createThreadListScroll(createThreadHistory({ botId: 'bot-mira' }));
  scroll.expect(latestThreadRowKey('progress:run'), false);
  scroll.listHandlers.onContentSizeChange(400, 5000);
  // Scroll events are ignored unless the user is scrolling, so the drag must begin before the
  // offset counts.
  scroll.listHandlers.onScrollBeginDrag();
  scroll.listHandlers.onScroll(at(900));
  expect(scroll.state()).toEqual({ detached: true, unread: false });

  // No change of the content size follows, so `expect` itself has to notice the new row.
  scroll.expect(latestThreadRowKey('reply'), false);
  expect(scroll.state()).toEqual({ detached: true, unread: true });
  scroll.stop();
});

// The number counts the jumps expected after the scroll that `jumpToLatest` starts.
test.each<[string, number, (list: Handlers) => void]>([
  [
    'stops early, because a row has changed its height',
    1,
    (list) => list.onMomentumScrollEnd(at(900)),
  ],
  ['arrives', 0, (list) => list.onMomentumScrollEnd(at(0))],
  [
    'is stopped by the next one',
    0,
    (list) => {
      // Schedules a jump with a timer, which the beginning of the next scroll clears before it can
      // run.
      list.onMomentumScrollEnd(at(900));
      list.onMomentumScrollBegin();
    },
  ],
  [
    'is stopped by the user',
    0,
    (list) => {
      // Resets the start time of the animation, so the end at 900 comes too late to count as an
      // interrupted one.
      list.onScrollBeginDrag();
      list.onMomentumScrollEnd(at(900));
    },
  ],
  [
    'ended long ago',
    0,
    (list) => {
      // Exceeds the 1000 ms within which an animated scroll can be completed.
      jest.advanceTimersByTime(1500);
      list.onMomentumScrollEnd(at(900));
    },
  ],
])('jumps to the latest message if needed when an animated scroll %s', (_name, jumps, end) => {
  jest.useFakeTimers();
  const scrollToOffset = jest.fn();
  const scroll = createThreadListScroll(createThreadHistory({ botId: 'bot-mira' }));
  scroll.attach({ scrollToOffset });
  scroll.jumpToLatest();
  scroll.listHandlers.onMomentumScrollBegin();
  end(scroll.listHandlers);
  // Runs the jump's timer, which has no delay, but stays below the idle times of 200 and 1000 ms.
  jest.advanceTimersByTime(100);
  // Leaves out the first call, which comes from `jumpToLatest` itself.
  expect(scrollToOffset.mock.calls.slice(1)).toEqual(
    Array(jumps).fill([{ offset: 0, animated: false }]),
  );
  scroll.stop();
});

test('approvals ignore taps right after a message has moved them, but not during streaming', async () => {
  jest.useFakeTimers();
  const scroll = createThreadListScroll(createThreadHistory({ botId: 'bot-mira' }));
  const { result } = await renderHook(() => useMovedListGuard());
  const answer = jest.fn();
  const tap = () => result.current(answer);
  const show = (messageId: string, height: number) => {
    scroll.expect(latestThreadRowKey(messageId), false);
    scroll.listHandlers.onContentSizeChange(400, height);
  };
  scroll.listHandlers.onLayout({ nativeEvent: { layout: { height: 600 } } } as LayoutChangeEvent);
  show('question', 5000);
  jest.advanceTimersByTime(1000);
  show('progress:run', 5080);
  tap();
  expect(answer).not.toHaveBeenCalled();
  // Lets the pause after the last move pass. The next call keeps the key and adds only 20 to the
  // height, as streaming does, and must not start another pause.
  jest.advanceTimersByTime(600);
  show('progress:run', 5100);
  tap();
  expect(answer).toHaveBeenCalledTimes(1);
  scroll.stop();
});
