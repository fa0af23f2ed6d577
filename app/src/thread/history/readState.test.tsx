/*
 * Runs `useThreadRead` against an in-memory `rpc` that keeps one unread position, and follows the
 * unread marker over two visits. The steps share that position and the counters of the hook, so
 * each expectation depends on the steps before it.
 */
import { act, renderHook } from '@testing-library/react-native';
import { useThreadRead } from './readState';
import type { ThreadHistory } from './threadHistory';

/** Opens a conversation whose messages up to a `seq` have been read. */
async function openChat(unreadAfter: number | null) {
  let response = Promise.resolve();
  const rpc = async (path: string) => {
    const before = unreadAfter;
    // The reply carries the position from before this change. Marking as unread stores 0,
    // whichever message was given.
    unreadAfter = path === 'threads/markRead' ? null : 0;
    await response;
    return { ok: true, unreadAfterSeq: before };
  };
  const history = { target: { botId: 'bot-mira' }, rpc } as unknown as ThreadHistory;
  const attention = { focused: true, foreground: true, readOnly: false };
  const { result, rerender } = await renderHook(
    (props: Partial<typeof attention>) => useThreadRead(history, { ...attention, ...props }),
    { initialProps: {} },
  );
  const read = () => result.current[1];
  const markRead = (news = {}) => act(() => read().markReadIfVisible(news));
  await markRead();
  return {
    view: () => result.current[0],
    read,
    async receive(seq: number) {
      // An earlier unread position is kept: 7 gives 6 only if nothing was unread.
      unreadAfter ??= seq - 1;
      await markRead({ hasNews: true });
    },
    /** Receives a message, and gets the response only after a look at another app. */
    async receiveBeforeLeaving(seq: number) {
      unreadAfter ??= seq - 1;
      let respond = () => {};
      response = new Promise((resolve) => {
        respond = resolve;
      });
      // Not awaited, so that the request is made before the app leaves. Its reply then belongs to
      // the earlier return and must not move the marker.
      const pending = read().markReadIfVisible({ hasNews: true });
      await rerender({ foreground: false });
      await rerender({});
      respond();
      await act(() => pending);
    },
    /** Leaves the chat in some way, and returns after messages have arrived. */
    async leave(how: Partial<typeof attention>, { arrived }: { arrived?: number }) {
      await rerender(how);
      if (arrived) unreadAfter ??= arrived - 1;
      await rerender({});
      await markRead();
    },
  };
}

test('the unread marker moves to messages that arrived while the app was in the background', async () => {
  const chat = await openChat(4);
  expect(chat.view().readSeq).toBe(4);
  await chat.receive(7);
  await chat.leave({ foreground: false }, {});
  await chat.receive(8);
  expect(chat.view().readSeq).toBe(4);

  await chat.receiveBeforeLeaving(9);
  expect(chat.view().readSeq).toBe(4);

  // This time 9 arrives before the return, so the reply of 8 moves the marker from 4 to 8.
  await chat.leave({ foreground: false }, { arrived: 9 });
  await chat.receive(12);
  expect(chat.view().readSeq).toBe(8);

  await act(() => chat.read().markUnreadFrom({ id: 'kept' }));
  await chat.leave({ foreground: false }, { arrived: 13 });
  expect(chat.view()).toEqual({ readSeq: 8, markedUnreadMessageId: 'kept' });
  // Regaining focus starts a second visit with an empty view, which takes the 0 stored by
  // `markUnreadFrom`.
  await chat.leave({ focused: false }, {});
  expect(chat.view()).toEqual({ readSeq: 0 });
});
