import { conversationId } from '@wemblix/client/chats';
import { createChatQueues, createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { getSnapshot } from '../../calls/callStore';
import { dismissThreadNotifications } from '../../notifications/liveNotifications';
import { isAppInForeground } from '../../platform/appForeground';
import { showFailure } from '../../ui/failureAlert';
import type { ThreadHistory } from './threadHistory';

// A visit starts whenever the screen gains focus. Until the next visit, the unread marker keeps its
// position, and a conversation that the user has marked as unread stays unread. The marker only moves
// if messages arrive while the app is in the background: then to the first of them.

/** Serializes the requests of each conversation, since several screens may show the same one. */
const inChatOrder = createChatQueues();

interface ThreadReadView {
  /** The `seq` of the last message before the unread marker; null if there is no marker. */
  readSeq?: number | null;
  markedUnreadMessageId?: string;
}

interface Attention {
  focused: boolean;
  foreground: boolean;
  readOnly: boolean;
}

export type ThreadRead = ReturnType<typeof createThreadRead>;

function createThreadRead({ target, rpc }: Pick<ThreadHistory, 'target' | 'rpc'>) {
  const chat = conversationId(target);
  const view = createObservableStore<ThreadReadView>({});
  let visit = 0;
  let isFocused = false;
  let isForeground = false;
  /** Counts how often the app has come to the foreground. */
  let returns = 0;
  /** The value of `returns` when the unread marker was last up to date. */
  let markedReturns = 0;
  let isReadOnly = false;
  /** Visit in which the user has marked a message as unread. */
  let unreadVisit: number | undefined;
  /** True if no message has arrived since the last `markRead` request. */
  let isMarked = false;
  /** True while a `markRead` request is queued. It covers messages that arrive until then. */
  let isQueued = false;

  const mayMark = (noted: number) =>
    visit === noted && isFocused && !isReadOnly && unreadVisit !== noted && isAppInForeground();

  return {
    view: view.getSnapshot,
    subscribe: view.subscribe,

    attend({ focused, foreground, readOnly }: Attention) {
      isReadOnly = readOnly;
      if (focused && !isFocused) {
        visit += 1;
        isMarked = false;
        isQueued = false;
        view.set({});
      }
      if (foreground && !isForeground) {
        isMarked = false;
        returns += 1;
      }
      isFocused = focused;
      isForeground = foreground;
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
      let returnsBefore = 0;
      const reply = await inChatOrder(chat, async () => {
        if (visit === noted) isQueued = false;
        returnsBefore = returns;
        return mayMark(noted) ? rpc('threads/markRead', target) : undefined;
      }).catch(() => undefined);
      if (visit !== noted) return;
      if (!reply) {
        isMarked = false;
        return;
      }
      const seq = reply.unreadAfterSeq;
      const isMoved = returnsBefore > markedReturns && seq !== null;
      markedReturns = Math.max(markedReturns, returnsBefore);
      view.update((current) =>
        current.readSeq === undefined || isMoved ? { ...current, readSeq: seq } : current,
      );
    },

    /** Removes the unread marker, for example after the user has replied. */
    markCaughtUp() {
      markedReturns = returns;
      view.update((current) => ({ ...current, readSeq: null }));
    },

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
  { focused, foreground, readOnly }: Attention,
): [ThreadReadView, ThreadRead] {
  const [read] = useState(() => createThreadRead(history));
  const view = useSyncExternalStore(read.subscribe, read.view);
  const { botId } = history.target;
  useEffect(() => {
    read.attend({ focused, foreground, readOnly });
    // The user has already heard these messages in the call.
    if (focused && botId && getSnapshot()?.botId === botId) read.markCaughtUp();
  }, [read, focused, foreground, readOnly, botId]);
  return [view, read];
}
