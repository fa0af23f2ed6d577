/*
 * Carries out what the user picks for a page in a list, and holds the error text that the screen
 * shows. `run` clears the last error and starts one entry of the `actions` table. Renaming,
 * pinning and deleting pass their request through `change`, which refreshes the list afterwards.
 * Opening and sharing only navigate, while copying reads the page again for its link.
 */
import { PAGE_TITLE_MAX_LENGTH, type PageSummary } from '@wemblix/schema/artifacts';
import { router } from 'expo-router';
import type { ReactNode } from 'react';

import { useI18n } from '../appearance/language';
import { confirmInAlert } from '../platform/alerts';
import { copyText } from '../platform/clipboard';
import { rpc } from '../server/procedureCall';
import { useBusyAction } from '../ui/busyAction';
import { useTextEditDialog } from '../ui/textEditing';
import { getLatestPage, removePage, renamePage } from './pageReads';

export type PageAction = 'open' | 'rename' | 'share' | 'copy' | 'pin' | 'delete';

interface PageActions {
  /** Error of the last action. */
  problem: string | undefined;
  /**
   * Returns at once, without waiting for the action. Failures of requests show up in `problem`.
   */
  run: (action: PageAction, page: PageSummary) => void;
  /** The dialog for a new title. The screen has to render it. */
  dialog: ReactNode;
}

/**
 * Returns the actions for a list of pages. `refresh` is called after each change, and `drop` before it
 * for a deleted page.
 */
export function usePageActions(
  refresh: () => Promise<unknown>,
  drop: (pageId: string) => void,
): PageActions {
  const { t } = useI18n();
  const { error: problem, setError: setProblem, runAlongside } = useBusyAction();
  const { ask, dialog } = useTextEditDialog({
    title: t('Rename'),
    maxLength: PAGE_TITLE_MAX_LENGTH,
  });

  /** Resolves to false if the request fails. */
  const change = async (request: Promise<unknown>, failure: string) => {
    // The original error is replaced, so the message is the translated text for this action.
    const isDone = await runAlongside(() =>
      request.catch(() => {
        throw new Error(failure);
      }),
    );
    // Runs after a failure too, because a request whose response was lost may still have changed
    // the page.
    void refresh();
    return isDone;
  };

  const actions: Record<PageAction, (page: PageSummary) => void> = {
    open: ({ id }) => router.navigate({ pathname: '/page', params: { pageId: id } }),
    share: ({ id }) => router.navigate({ pathname: '/page-share', params: { pageId: id } }),
    // An empty or unchanged title counts as done without a request. Otherwise the answer is the
    // result of `change`, false after a failure.
    rename: ({ id, title }) =>
      ask(
        title,
        (answer) =>
          !answer ||
          answer === title ||
          change(renamePage(id, answer), t('Could not rename the page.')),
        id,
      ),
    async copy({ id }) {
      try {
        // The cached page may have been read without its link, so this skips the cache and asks
        // for the link.
        const { shareUrl } = await getLatestPage(id, { refresh: true, link: true });
        // Without a link there is nothing to copy. The list is refreshed instead, as its row may
        // be out of date.
        await (shareUrl ? copyText(shareUrl) : refresh());
      } catch {
        setProblem(t('Could not copy the link.'));
      }
    },
    pin: ({ id, pinned }) =>
      change(rpc('pages/pin', { pageId: id, pinned: !pinned }), t('Could not pin the page.')),
    delete: async ({ id, title }) => {
      const isConfirmed = await confirmInAlert({
        title: t('Delete {name}?', { name: title }),
        message: t('Its link stops working. This cannot be undone.'),
        confirm: t('Delete'),
        destructive: true,
      });
      if (!isConfirmed) return;
      // `drop` runs only if the removal succeeds. As `change` waits for this whole chain, it also
      // runs before the refresh.
      const removal = removePage(id).then(() => drop(id));
      await change(removal, t('Could not delete the page.'));
    },
  };
  const run = (action: PageAction, page: PageSummary) => {
    setProblem(undefined);
    actions[action](page);
  };
  return { problem, run, dialog };
}
