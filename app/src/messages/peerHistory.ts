import { loadPeerHistory, peerConversations } from '@wemblix/client/thread';
import type { ThreadMessagePage } from '@wemblix/schema/thread';
import { useRef, useState } from 'react';

import { useServerRead } from '../server/serverRead';
import { rpcIn } from '../server/spaceCall';

/** A bot's history takes a request for each page. */
const REFETCH_AFTER_MS = 600_000;

/** Loads the messages between a bot and its peer from the bot's whole history. */
export function usePeerHistory(botId: string, peerBotId: string) {
  const [loadPage] = useState(() => createPageLoader(botId));
  /** When this screen last loaded the history. */
  const loadedAt = useRef(Number.NEGATIVE_INFINITY);
  return useServerRead(
    ['peerHistory', botId, peerBotId],
    async ({ signal }) => {
      const conversations = peerConversations(await loadPeerHistory({ signal, loadPage }));
      loadedAt.current = Date.now();
      // Absent if the two never wrote to each other.
      return { conversation: conversations.find((one) => one.peerBotId === peerBotId) };
    },
    {
      enabled: botId !== '' && peerBotId !== '',
      isStillNew: () => Math.abs(Date.now() - loadedAt.current) < REFETCH_AFTER_MS,
    },
  );
}

/** Caches pages until the history is complete, so that a retry continues where it failed. */
function createPageLoader(botId: string) {
  const rpc = rpcIn();
  const pages = new Map<number | undefined, ThreadMessagePage>();
  return async (before: number | undefined, signal: AbortSignal): Promise<ThreadMessagePage> => {
    const kept = pages.get(before);
    if (kept) return kept;
    const page = await rpc(
      'threads/messages',
      { botId, before, includePeerRuns: true },
      { signal },
    );
    if (typeof page.olderCursor === 'number') pages.set(before, page);
    else pages.clear();
    return page;
  };
}
