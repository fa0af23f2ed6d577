import { uniquePages } from '@wemblix/client/pages';
import { createObservableStore } from '@wemblix/client/state';
import { PAGE_LIST_MAX_LIMIT, type PageSummary } from '@wemblix/schema/artifacts';
import { useIsFocused } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { rpc } from '../server/procedureCall';
import { useServerReturn } from '../server/serverReturn';

const PAGE_SIZE = 5;

/** Whose pages they are: those of a group, or of a bot. */
export interface PagesOwner {
  botId?: string;
  groupId?: string;
}

type ListedPages =
  | { status: 'loading' }
  | { status: 'ready'; items: readonly PageSummary[]; nextCursor: string | null }
  | { status: 'error'; error: unknown };

export function createPagedPages({ botId, groupId }: PagesOwner) {
  const owner = botId ? { botId } : { groupId };
  const store = createObservableStore<ListedPages>({ status: 'loading' });
  /** As many are read again. */
  let count = 0;
  let refreshes = 0;
  let isShowingMore = false;

  const show = (items: readonly PageSummary[], nextCursor: string | null) => {
    count = items.length;
    store.set({ status: 'ready', items, nextCursor });
  };
  return {
    ...store,

    /** Reads the list anew, and answers it; what is shown stays until then. Nothing when that fails. */
    async refresh(): Promise<readonly PageSummary[] | undefined> {
      refreshes += 1;
      const number = refreshes;
      isShowingMore = false;
      const limit = Math.min(PAGE_LIST_MAX_LIMIT, Math.max(count, PAGE_SIZE));
      try {
        const { items, nextCursor } = await rpc('pages/list', { ...owner, limit });
        if (number === refreshes) show(items, nextCursor);
        return items;
      } catch (error) {
        if (number === refreshes) store.set({ status: 'error', error });
        return undefined;
      }
    },

    /** Fails when the next pages could not be read. */
    async showMore() {
      const listed = store.getSnapshot();
      if (listed.status !== 'ready' || !listed.nextCursor || isShowingMore) return;
      const number = refreshes;
      isShowingMore = true;
      try {
        const input = { ...owner, limit: PAGE_SIZE, cursor: listed.nextCursor };
        const { items, nextCursor } = await rpc('pages/list', input);
        if (number === refreshes) show(uniquePages([...listed.items, ...items]), nextCursor);
      } catch (error) {
        if (number === refreshes) throw error;
      } finally {
        if (number === refreshes) isShowingMore = false;
      }
    },
  };
}

/** The pages of a bot or group, a few at a time. Give the screen a key for each of them. */
export function usePagedPages(owner: PagesOwner) {
  const [pages] = useState(() => createPagedPages(owner));
  const listed = useSyncExternalStore(pages.subscribe, pages.getSnapshot);
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) void pages.refresh();
  }, [pages, isFocused]);
  useServerReturn(() => void pages.refresh());
  return { listed, showMore: pages.showMore, refresh: pages.refresh };
}
