import { matchesArtifactQuery } from '@wemblix/client/artifacts';
import { useEffect, useState } from 'react';

import type { createArtifactList, ListedArtifact, ListedArtifacts } from './artifactList';

const NOTHING: readonly ListedArtifact[] = [];

/**
 * Searches what was read of a list. The server can't search: so further pages are read until what was
 * found fills the screen, and scrolling reads on from there.
 */
export function useArtifactSearch(
  list: ReturnType<typeof createArtifactList>,
  { items, cursor, isLoadingMore, hasMoreFailed }: ListedArtifacts,
) {
  const [typed, setTyped] = useState('');
  const [height, setHeight] = useState({ list: 0, content: 0 });
  const query = typed.trim();
  const found = items?.filter((artifact) => matchesArtifactQuery(artifact, query)) ?? NOTHING;

  const isFilled = height.content > height.list;
  const readsOn = !!query && !!items && !!cursor && !isFilled && !isLoadingMore && !hasMoreFailed;
  useEffect(() => {
    if (readsOn) void list.loadMore();
  }, [readsOn, list]);

  return {
    query,
    found,
    search(text: string) {
      setTyped(text);
      list.forgetFailure();
    },
    /** For the view that scrolls. */
    measures: {
      onLayout: ({ nativeEvent }: { nativeEvent: { layout: { height: number } } }) =>
        setHeight((known) => ({ ...known, list: nativeEvent.layout.height })),
      onContentSizeChange: (_width: number, content: number) =>
        setHeight((known) => ({ ...known, content })),
    },
  };
}
