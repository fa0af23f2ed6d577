import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { ProcedureReply } from '@wemblix/schema/contract';

import { listSpaceArtifacts } from './artifactRequests';
import { type FailedLoad, failedLoad } from './failedLoad';

const PAGE_SIZE = 30;

export type ListedArtifact = ProcedureReply<'artifacts/listSpace'>['items'][number];

/** A failure tells why there is no first page. */
export interface ListedArtifacts extends Partial<FailedLoad> {
  /** Absent until the first page is there. */
  items?: readonly ListedArtifact[];
  /** Of the next page; null when there is none. */
  cursor: string | null;
  isLoadingMore: boolean;
  hasMoreFailed: boolean;
}

const STILL = { isLoadingMore: false, hasMoreFailed: false };

/** The files of a bot, or of the whole space, as far as they were read. */
export function createArtifactList(botId?: string) {
  const store = createObservableStore<ListedArtifacts>({ ...STILL, cursor: null });
  /** Counts what makes earlier requests late. */
  let turn = 0;

  const shownCount = () => store.getSnapshot().items?.length ?? 0;

  const readPage = async (cursor: string | null) => {
    const { items = [], nextCursor } = await listSpaceArtifacts({
      ...(botId && { botId }),
      ...(cursor && { cursor }),
      limit: PAGE_SIZE,
    });
    return { items, cursor: nextCursor };
  };
  /** A file that was made meanwhile moves the others into the next page. */
  const joined = (items: readonly ListedArtifact[], more: readonly ListedArtifact[]) => {
    const known = new Set(items.map(({ id }) => id));
    return [...items, ...more.filter(({ id }) => !known.has(id))];
  };

  return {
    ...store,
    botId,

    /** Reads as many files anew as are shown, which stay until then: nobody loses their place. */
    async refresh() {
      turn += 1;
      const own = turn;
      store.update(({ items, cursor }) => ({ ...STILL, items, cursor }));
      try {
        let { items, cursor } = await readPage(null);
        while (own === turn && cursor && items.length < shownCount()) {
          const next = await readPage(cursor);
          items = joined(items, next.items);
          cursor = next.cursor;
        }
        if (own !== turn) return;
        turn += 1;
        store.set({ ...STILL, items, cursor });
      } catch (error) {
        const failure = failedLoad(error, t('Could not load artifacts.'));
        if (own === turn) store.update((shown) => (shown.items ? shown : { ...shown, ...failure }));
      }
    },

    async loadMore() {
      const { cursor, isLoadingMore } = store.getSnapshot();
      if (!cursor || isLoadingMore) return;
      const own = turn;
      store.update((shown) => ({ ...shown, isLoadingMore: true, hasMoreFailed: false }));
      try {
        const next = await readPage(cursor);
        if (own !== turn) return;
        store.update(({ items = [] }) => ({
          ...STILL,
          items: joined(items, next.items),
          cursor: next.cursor,
        }));
      } catch {
        if (own === turn)
          store.update((shown) => ({ ...shown, isLoadingMore: false, hasMoreFailed: true }));
      }
    },

    forgetFailure: () => store.update((shown) => ({ ...shown, hasMoreFailed: false })),

    /** Takes out a file that was deleted. */
    remove(artifactId: string) {
      // What is under way may still hold it.
      turn += 1;
      store.update(({ items, cursor }) => ({
        ...STILL,
        items: items?.filter(({ id }) => id !== artifactId),
        cursor,
      }));
    },
  };
}
