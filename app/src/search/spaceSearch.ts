import { errorText } from '@wemblix/client/server';
import type { SearchHit } from '@wemblix/schema/thread';
import { useEffect, useState } from 'react';

import { rpc } from '../server/procedureCall';

/** How long the user pauses before the server is asked. */
const TYPING_PAUSE_MS = 200;

/** What the server finds in the selected space. */
export async function querySpaceSearch(query: string): Promise<readonly SearchHit[]> {
  const q = query.trim();
  return q ? (await rpc('search/query', { q })).hits : [];
}

interface Search {
  hits: readonly SearchHit[];
  loading: boolean;
  error?: string;
}

const NOTHING: Search = { hits: [], loading: false };
const SEARCHING: Search = { hits: [], loading: true };

/** Asks the server once the user stops typing. Only the answer to the latest question counts. */
export function useSearch(query: string): Search & { retry: () => void } {
  const [tries, setTries] = useState(0);
  const [search, setSearch] = useState(NOTHING);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another try asks the same question anew.
  useEffect(() => {
    const isEmpty = !query.trim();
    setSearch(isEmpty ? NOTHING : SEARCHING);
    if (isEmpty) return;
    let isWanted = true;
    const timer = setTimeout(async () => {
      const found = await querySpaceSearch(query).then(
        (hits) => ({ hits, loading: false }),
        (error) => ({ ...NOTHING, error: errorText(error) }),
      );
      if (isWanted) setSearch(found);
    }, TYPING_PAUSE_MS);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [query, tries]);
  return { ...search, retry: () => setTries((count) => count + 1) };
}
