import { matchesArtifactQuery } from '@wemblix/client/artifacts';
import { useEffect, useEffectEvent, useState } from 'react';

import type { PagedRead } from '../server/pagedRead';
import type { ListedArtifact } from './artifactRow';

const NOTHING: readonly ListedArtifact[] = [];

/**
 * Filters the loaded part of a list. The server can't search, so further pages are loaded until the
 * matches fill the screen, and then on scrolling.
 */
export function useArtifactSearch(list: PagedRead<ListedArtifact>) {
  const [typed, setTyped] = useState('');
  const [height, setHeight] = useState({ list: 0, content: 0 });
  const query = typed.trim();
  const found = list.items?.filter((artifact) => matchesArtifactQuery(artifact, query)) ?? NOTHING;

  const isFilled = height.content > height.list;
  const needsMore = !!query && !isFilled && list.hasMore && !list.isLoadingMore && !list.moreError;
  const loadMore = useEffectEvent(list.loadMore);
  useEffect(() => {
    if (needsMore) loadMore();
  }, [needsMore]);

  return {
    query,
    found,
    search(text: string) {
      setTyped(text);
      list.dropMoreError();
    },
    /** Props for the list. */
    measures: {
      onLayout: ({ nativeEvent }: { nativeEvent: { layout: { height: number } } }) =>
        setHeight((known) => ({ ...known, list: nativeEvent.layout.height })),
      onContentSizeChange: (_width: number, content: number) =>
        setHeight((known) => ({ ...known, content })),
    },
  };
}
