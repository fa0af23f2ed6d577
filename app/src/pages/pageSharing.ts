import { type PageShareEvent, pageShareState, reducePageShare } from '@wemblix/client/pages';
import type { PageVisibility } from '@wemblix/schema/artifacts';
import { useReducer } from 'react';

import { getLatestPage, setPageVisibility } from './pageReads';

const UNKNOWN = pageShareState({ visibility: 'private', shareUrl: null });

export const usePageShareState = () => useReducer(reducePageShare, UNKNOWN);

/** Saves who can see a page, and tells what came of it. */
export async function savePageVisibility(
  pageId: string,
  visibility: PageVisibility,
  dispatch: (event: PageShareEvent) => void,
): Promise<void> {
  try {
    dispatch({ type: 'saved', ...(await setPageVisibility(pageId, visibility)) });
  } catch {
    const actual = await getLatestPage(pageId, { refresh: true, link: true }).catch(() => null);
    // Only the answer was lost on the way.
    if (actual?.visibility === visibility) dispatch({ type: 'saved', ...actual });
    else dispatch({ type: 'failed', visibility, actual });
  }
}
