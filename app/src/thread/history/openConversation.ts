import { conversationId } from '@wemblix/client/chats';
import { newClientId } from '@wemblix/client/text';
import { isOwnThreadMessage, latestThreadRowKey } from '@wemblix/client/thread';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { useIsFocused, useRoute } from 'expo-router';
import { useEffect } from 'react';

import { useThreadFeedback } from '../../outbox/threadFeedback';
import { afterPaint } from '../../platform/afterPaint';
import { useAppForeground } from '../../platform/appForeground';
import { useServerReachable } from '../../server/reachability';
import { useServerWatch } from '../../server/serverReturn';
import { useThreadListScroll } from '../list/listScroll';
import { useThreadTranscript } from '../list/transcript';
import { useThreadBots, useThreadFocus } from '../threadContext';
import { useVanishedChat } from '../vanishedChat';
import { useThreadPaging } from './historyPaging';
import { showLatestThread } from './messageJumps';
import { useThreadRead } from './readState';
import { useThreadSnapshot } from './threadHistory';
import { useThreadSync } from './threadSync';

export interface ConversationSource {
  /** Route parameters. */
  route: Partial<Record<string, string>>;
  /** The space of the conversation; null lets the server choose. */
  spaceId: string | null;
  userId: string;
  /** Incremented when the session token changes. */
  sessionEpoch: number;
}

export type OpenConversation = ReturnType<typeof useOpenConversation>;

/** State of an open conversation: messages, live updates, paging, scrolling and read state. */
export function useOpenConversation(source: ConversationSource) {
  const { route, spaceId, userId, sessionEpoch } = source;
  const { groupId } = route;
  const target = groupId ? { groupId } : { botId: route.botId };
  const { botId } = target;
  const readOnly = route.readOnly === '1';
  const focused = useIsFocused();
  const foreground = useAppForeground();
  const visible = focused && foreground;

  const [view, history] = useThreadSnapshot(target, spaceId);
  const { snapshot } = view;
  const [readView, read] = useThreadRead(history, { focused, foreground, readOnly });
  const [roster, bots] = useThreadBots(history);
  useVanishedChat(history, roster, { focused, readOnly });
  const threadId =
    snapshot?.threadId ??
    (route.threadId || roster.bots.find(({ id }) => id === botId)?.threadId || undefined);
  useThreadFocus({ botId, spaceId, readOnly, visible, threadId });
  useEffect(() => {
    if (!visible) return;
    return afterPaint(() => {
      void bots.refresh();
      // An archived chat is marked as read once it is restored.
      if (!readOnly) void read.markReadIfVisible();
    });
  }, [visible, readOnly, bots, read]);
  const reachable = useServerReachable();
  // An open stream doesn't report that the server is reachable again after a single failed request.
  useServerWatch(visible && !reachable);
  useEffect(() => {
    // An earlier request may have failed.
    if (reachable) return afterPaint(read.markReadIfVisible);
  }, [reachable, read]);

  const feedback = useThreadFeedback(
    conversationId(target),
    newClientId,
    snapshot && ownMessages(snapshot.messages),
    snapshot?.cursor,
  );
  const { transcript, dismissChoice, expandPeerMarker } = useThreadTranscript(
    snapshot?.messages,
    Boolean(groupId),
  );
  const { latestArrival } = transcript;
  const [scrollState, scroll] = useThreadListScroll(
    history,
    latestThreadRowKey(
      latestArrival?.id,
      feedback.unsentSends.map(({ clientNonce }) => clientNonce),
      isOwnThreadMessage(latestArrival, userId),
    ),
  );
  const { refresh, applyMessageJump } = useThreadSync({
    history,
    scroll,
    read,
    bots,
    messageId: route.messageId,
    visit: useRoute().params,
    readOnly,
    sessionEpoch,
    focused,
    foreground,
    runStatus: snapshot?.run?.status,
    setError: feedback.setError,
    onRefreshed: feedback.refreshed,
    expandPeerMarker,
  });
  const paging = useThreadPaging(history, feedback.setError);

  return {
    target,
    spaceId,
    userId,
    readOnly,
    focused,
    /** True while the screen is focused and the app is in the foreground. */
    visible,
    history,
    view,
    read,
    readView,
    roster,
    /** Unsent messages, and the current error. */
    feedback,
    transcript,
    dismissChoice,
    scroll,
    scrollState,
    refresh,
    paging,
    showLatest: () => showLatestThread(history, scroll),
    showMessage: (id: string) =>
      void applyMessageJump(transcript.foldedInto.get(id) ?? id).catch(() => {}),
  };
}

/** The user's messages by `seq`. The outbox removes its entries once they are among them. */
const ownMessages = (messages: readonly ThreadMessage[]): ReadonlyMap<number, ThreadMessage> =>
  new Map(messages.flatMap((message) => (message.role === 'user' ? [[message.seq, message]] : [])));
