import { conversationId } from '@wemblix/client/chats';
import { errorText } from '@wemblix/client/server';
import { createChatQueues, createObservableStore } from '@wemblix/client/state';
import { type ReadBoundary, settleReadBoundary } from '@wemblix/client/thread';
import { t } from '@wemblix/i18n';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { getSnapshot } from '../../calls/callStore';
import { dismissThreadNotifications } from '../../notifications/liveNotifications';
import { showAlert } from '../../platform/alerts';
import { isAppInForeground } from '../../platform/appForeground';
import type { ThreadHistory } from './threadHistory';

// A visit to a conversation begins each time that its screen comes to the front. What was unread then
// stays marked as new until it ends, and what the user marks as unread stays so for as long.

/** Two screens may show one conversation: their calls keep their order all the same. */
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
  /** The visit in which the user wanted something to stay unread. */
  let unreadVisit: number | undefined;
  /** Nothing has come since the server was told. */
  let isMarked = false;
  /** A call that waits for its turn tells of all that comes until then. */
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

    /** Tells the server that the user sees the conversation, once for all that is new. */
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
        view.update(({ boundary, ...others }) => ({
          ...others,
          boundary: settleReadBoundary(boundary, visit, candidate),
        }));
      } else if (visit === noted) isMarked = false;
    },

    /** The user has answered: nothing above is new any more. */
    markCaughtUp: () => view.update((current) => ({ ...current, boundary: { visit, seq: null } })),

    async markUnreadFrom({ id: messageId }: Pick<ThreadMessage, 'id'>): Promise<void> {
      const noted = visit;
      unreadVisit = noted;
      try {
        await inChatOrder(chat, () => rpc('threads/markUnread', { ...target, messageId }));
        if (visit === noted)
          view.update((current) => ({ ...current, markedUnreadMessageId: messageId }));
      } catch (error) {
        if (unreadVisit === noted) unreadVisit = undefined;
        void showAlert(t('Could not update chat'), errorText(error, t('Try again.')));
      }
    },
  };
}

/** What of the conversation was new when the user came, and its being read. */
export function useThreadRead(
  history: ThreadHistory,
  { focused, readOnly }: { focused: boolean; readOnly: boolean },
): [ThreadReadView, ThreadRead] {
  const [read] = useState(() => createThreadRead(history));
  const view = useSyncExternalStore(read.subscribe, read.view);
  const { botId } = history.target;
  useEffect(() => {
    read.attend({ focused, readOnly });
    // What the bot says in a call is heard, wherever the user is meanwhile.
    if (focused && botId && getSnapshot()?.botId === botId) read.markCaughtUp();
  }, [read, focused, readOnly, botId]);
  return [view, read];
}
