import { errorStatus, errorText } from '@wemblix/client/server';
import { createRefreshCoalescer } from '@wemblix/client/state';
import { isRunTerminalEvent } from '@wemblix/client/thread';
import type { ProductEvent } from '@wemblix/schema/thread';
import { useEffect, useEffectEvent, useRef } from 'react';

import { useI18n } from '../../appearance/language';
import { onConversationCleared } from '../../chats/chatActions';
import type { ThreadListScroll } from '../list/listScroll';
import type { ThreadBots } from '../threadContext';
import { endWaiting, useIsFollowing } from './followOrder';
import { applyThreadMessageJump } from './messageJumps';
import type { ThreadRead } from './readState';
import { keepThreadSaved, showSavedThread } from './savedThread';
import type { ThreadHistory } from './threadHistory';
import { followThread, keepThreadFresh, refreshThread } from './threadStream';

interface ThreadSyncOptions {
  history: ThreadHistory;
  scroll: ThreadListScroll;
  read: ThreadRead;
  bots: ThreadBots;
  /** Jump target from the route. */
  messageId?: string;
  /** The route's parameters. Each navigation passes a new object, even to the same message. */
  visit: { readOnly?: string } | undefined;
  readOnly: boolean;
  /** Incremented when the session token changes. */
  sessionEpoch: number;
  focused: boolean;
  foreground: boolean;
  runStatus?: string;
  setError: (text: string) => void;
  /** Called after each successful refresh, to clear earlier errors. */
  onRefreshed: () => void;
  /** Expands the messages that are folded into this one. */
  expandPeerMarker: (messageId: string) => void;
}

/** Keeps the open conversation and its saved copy up to date. */
export function useThreadSync(options: ThreadSyncOptions) {
  const { history, scroll, read, bots, messageId, visit } = options;
  const { setError, onRefreshed, expandPeerMarker } = options;
  const { readOnly, sessionEpoch, focused, foreground, runStatus } = options;
  const { t } = useI18n();
  const isFollowing = useIsFollowing(history, focused, foreground);

  const refresh = async () => {
    const shown = await refreshThread(history, scroll).catch((error) => {
      // The bot may have been deleted, which the updated list shows.
      if (errorStatus(error) === 404) void bots.refresh();
      // Otherwise, the loading indicator would stay.
      if (!history.latest()) setError(errorText(error));
      throw error;
    });
    if (shown) onRefreshed();
    return shown;
  };
  const applyMessageJump = (id: string) => applyThreadMessageJump(history, id, expandPeerMarker);

  /** Jumps to a message. If that fails, shows the latest messages, or offline the saved ones. */
  const openAt = async (id: string) => {
    const jump = applyMessageJump(id);
    const number = history.jumpGeneration();
    try {
      await jump;
    } catch (error) {
      if (history.jumpGeneration() !== number) return;
      // Refresh first, since a successful refresh clears the error.
      await refresh().catch(() => showSavedThread(history));
      setError(errorText(error, t('Could not open message')));
    }
  };

  const reactTo = ({ type, payload }: ProductEvent) => {
    if (type === 'bot.updated' || isRunTerminalEvent({ type })) bots.noteChange();
    if (type === 'thread.message.created' && payload.role === 'bot')
      void read.markReadIfVisible({ hasNews: true });
  };
  /** The events that a snapshot has replaced may have contained any of these. */
  const reactToSkipped = () => {
    void bots.refresh();
    void read.markReadIfVisible({ hasNews: true });
  };

  const follow = useEffectEvent(async (signal: AbortSignal) => {
    if (history.resumeCursor() === undefined) {
      if (messageId) await openAt(messageId);
      else {
        void showSavedThread(history);
        await refresh().catch((error) => setError(errorText(error)));
      }
    }
    if (readOnly || signal.aborted) return;
    const { invalidate, dispose } = createRefreshCoalescer(async () => {
      if (!history.isExpanded()) await refresh();
    });
    signal.addEventListener('abort', dispose);
    const onEvent = (event: ProductEvent) => {
      reactTo(event);
      if (isRunTerminalEvent(event) || event.type === 'run.waiting_input')
        invalidate().catch(() => {});
    };
    await followThread(history, { refresh, onEvent, onEventsSkipped: reactToSkipped }, signal);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: reconnects for a new session.
  useEffect(() => {
    if (!isFollowing) return;
    const stop = new AbortController();
    void follow(stop.signal).then(() => {
      // Archived and deleted chats have no event stream.
      if (!stop.signal.aborted) endWaiting(history);
    });
    return () => stop.abort();
  }, [isFollowing, readOnly, sessionEpoch]);

  const keepFresh = useEffectEvent((signal: AbortSignal) =>
    keepThreadFresh(history, { refresh, readOnly, runStatus }, signal),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: polls more often during a run.
  useEffect(() => {
    if (!foreground || !focused) return;
    const stop = new AbortController();
    void keepFresh(stop.signal);
    return () => stop.abort();
  }, [foreground, focused, readOnly, runStatus]);

  useEffect(() => {
    if (foreground) return keepThreadSaved(history);
  }, [history, foreground]);

  useEffect(
    () =>
      // The server's event doesn't arrive while the stream is disconnected.
      onConversationCleared((botId) => {
        if (botId === history.target.botId) history.applyEvent({ type: 'thread.cleared' });
      }),
    [history],
  );

  const openAgain = useEffectEvent(() => {
    if (messageId) void openAt(messageId);
    else if (history.view().pinned) history.leaveWindow();
  });
  const opened = useRef({ visit, readOnly });
  useEffect(() => {
    const last = opened.current;
    opened.current = { visit, readOnly };
    // Archiving and restoring set `readOnly` on the current route, which isn't a navigation.
    const isSetInPlace = visit?.readOnly !== undefined && last.readOnly !== readOnly;
    if (last.visit !== visit && !isSetInPlace) openAgain();
  }, [visit, readOnly]);

  return { refresh, applyMessageJump };
}
