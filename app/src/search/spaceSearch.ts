/*
 * Searches the opened space on the server for the trimmed query, after a pause in typing, and
 * reduces the read to what the sheet shows.
 */
import { abortableDelay } from '@wemblix/client/server';
import type { SearchHit } from '@wemblix/schema/thread';

import type { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';

/** Debounce delay. */
const TYPING_PAUSE_MS = 200;

/**
 * A shared constant, so `hits` keeps its identity between renders without data.
 */
const NOTHING: readonly SearchHit[] = [];

/**
 * The pause is part of the read: aborting it rejects here, before anything is sent.
 */
async function querySpaceSearch(call: typeof rpc, q: string, signal: AbortSignal) {
  await abortableDelay(TYPING_PAUSE_MS, signal);
  return (await call('search/query', { q }, { signal })).hits;
}

export function useSearch(query: string) {
  const call = useOpenedSpaceRpc();
  const q = query.trim();
  const read = useServerRead(['search', q], ({ signal }) => querySpaceSearch(call, q, signal), {
    enabled: q !== '',
  });
  const { data, reload: retry } = read;
  // Hides the previous error during a retry, which also turns `loading` on again if there is no
  // data.
  const error = read.loading ? undefined : read.error;
  return { hits: data ?? NOTHING, loading: q !== '' && !data && !error, error, retry };
}
