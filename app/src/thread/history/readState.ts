import { conversationId } from '@wemblix/client/chats';
import { createChatQueues, createObservableStore } from '@wemblix/client/state';
import { type ReadBoundary, settleReadBoundary } from '@wemblix/client/thread';
import { t } from '@wemblix/i18n';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { getSnapshot } from '../../calls/callStore';
import { dismissThreadNotifications } from '../../notifications/liveNotifications';
import { isAppInForeground } from '../../platform/appForeground';
import { showFailure } from '../../ui/failureAlert';
import type { ThreadHistory } from './threadHistory';

// A visit starts whenever the screen gains focus. Until the next visit, the unread marker keeps its
// position, and a conversation that the user has marked as unread stays unread.

/** Serializes the requests of each conversation, since several screens may show the same one. */
const inChatOrder = createChatQueues();

interface ThreadReadView {
  boundary?: ReadBoundary | null;
  markedUnreadMessageId?: string;
}

export type ThreadRead = ReturnType<typeof createThreadRead>;

function createThreadRead({ target, rpc }: Pick<ThreadHistory, 'target' | 'rpc'>) {
  const chat = conversationId(target);
  const view = createObservableStore<ThreadReadView>({});
  let visit = 0;
  let isVisible = false;
  let isReadOnly = false;
  /** Visit in which the user has marked a message as unread. */
  let unreadVisit: number | undefined;
  /** True if no message has arrived since the last `markRead` request. */
  let isMarked = false;
  /** True while a `markRead` request is queued. It covers messages that arrive until then. */
  let isQueued = false;

  const mayMark = (noted: number) =>
    visit === noted && isVisible && !isReadOnly && unreadVisit !== noted && isAppInForeground();

  return {
    view: view.getSnapshot,
    subscribe: view.subscribe,

    attend({ focused, readOnly }: { focused: boolean; readOnly: boolean }) {
      isReadOnly = readOnly;
      if (focused && !isVisible) {
        visit += 1;
        isMarked = false;
        isQueued = false;
        view.set({});
      }
      isVisible = focused;
    },

    /** Marks the conversation as read if it is visible and has new messages. */
    async markReadIfVisible({ hasNews = false } = {}): Promise<void> {
      if (hasNews) isMarked = false;
      const noted = visit;
      if (isMarked || !mayMark(noted)) return;
      isMarked = true;
      dismissThreadNotifications(target).catch(() => {});
      if (isQueued) return;
      isQueued = true;
      const reply = await inChatOrder(chat, async () => {
        if (visit === noted) isQueued = false;
        return mayMark(noted) ? rpc('threads/markRead', target) : undefined;
      }).catch(() => undefined);
      if (reply) {
        const candidate = { visit: noted, seq: reply.unreadAfterSeq };
        view.update((current) => {
          const boundary = settleReadBoundary(current.boundary, visit, candidate);
          return boundary === current.boundary ? current : { ...current, boundary };
        });
      } else if (visit === noted) isMarked = false;
    },

    /** Removes the unread marker, for example after the user has replied. */
    markCaughtUp: () => view.update((current) => ({ ...current, boundary: { visit, seq: null } })),

    async markUnreadFrom({ id: messageId }: Pick<ThreadMessage, 'id'>): Promise<void> {
      const noted = visit;
      unreadVisit = noted;
      const isMarked = await showFailure(
        () => inChatOrder(chat, () => rpc('threads/markUnread', { ...target, messageId })),
        t('Could not update chat'),
      );
      if (isMarked && visit === noted)
        view.update((current) => ({ ...current, markedUnreadMessageId: messageId }));
      if (!isMarked && unreadVisit === noted) unreadVisit = undefined;
    },
  };
}

/** Tracks the read state of the conversation, and where its unread messages started. */
export function useThreadRead(
  history: ThreadHistory,
  { focused, readOnly }: { focused: boolean; readOnly: boolean },
): [ThreadReadView, ThreadRead] {
  const [read] = useState(() => createThreadRead(history));
  const view = useSyncExternalStore(read.subscribe, read.view);
  const { botId } = history.target;
  useEffect(() => {
    read.attend({ focused, readOnly });
    // The user has already heard these messages in the call.
    if (focused && botId && getSnapshot()?.botId === botId) read.markCaughtUp();
  }, [read, focused, readOnly, botId]);
  return [view, read];
}
