import { loadPeerHistory, type PeerConversation, peerConversations } from '@wemblix/client/thread';
import type { ThreadMessagePage } from '@wemblix/schema/thread';
import { useEffect, useState } from 'react';

import { rpcIn } from '../server/spaceCall';
import { selectedSpaceId } from '../session/spaceSelection';

type PeerHistory =
  | { status: 'loading' | 'failed' }
  /** Without a conversation where the two never wrote to each other. */
  | { status: 'ready'; conversation?: PeerConversation };

/** What a bot and its peer wrote to each other, from the whole history of the bot. */
export function usePeerHistory(botId: string, peerBotId: string) {
  const [history, setHistory] = useState<PeerHistory>({ status: 'loading' });
  const [attempt, setAttempt] = useState(0);
  const [loadPage] = useState(() => createPageLoader(botId));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt loads anew.
  useEffect(() => {
    if (!botId || !peerBotId) return;
    const leaving = new AbortController();
    const { signal } = leaving;
    const show = (next: PeerHistory) => {
      if (!signal.aborted) setHistory(next);
    };
    loadPeerHistory({ signal, loadPage }).then(
      (messages) => {
        const conversation = peerConversations(messages).find((one) => one.peerBotId === peerBotId);
        show({ status: 'ready', conversation });
      },
      () => show({ status: 'failed' }),
    );
    return () => leaving.abort();
  }, [botId, peerBotId, loadPage, attempt]);

  const retry = () => {
    setHistory({ status: 'loading' });
    setAttempt(attempt + 1);
  };
  return { history, retry };
}

/** Keeps the pages that came: a history too long for one attempt is there after the next. */
function createPageLoader(botId: string) {
  const rpc = rpcIn(selectedSpaceId());
  const pages = new Map<number | undefined, ThreadMessagePage>();
  return async (before: number | undefined, signal: AbortSignal): Promise<ThreadMessagePage> => {
    const kept = pages.get(before);
    if (kept) return kept;
    const page = await rpc(
      'threads/messages',
      { botId, before, includePeerRuns: true },
      { signal },
    );
    pages.set(before, page);
    return page;
  };
}
