import type { ThreadSnapshot } from '@wemblix/schema';

interface HistoryView {
  /** Counts up when the history on screen is emptied or moved: older requests are then void. */
  requestEpoch: number;
  currentEpoch: number;
  /** The conversation that was asked for, and the one on screen now. */
  targetBotId?: string;
  targetGroupId?: string;
  activeBotId?: string;
  activeGroupId?: string;
}

export const shouldApplyMobileThreadRefresh = (view: HistoryView): boolean =>
  view.requestEpoch === view.currentEpoch &&
  view.targetBotId === view.activeBotId &&
  view.targetGroupId === view.activeGroupId;

interface ThreadRefresh extends HistoryView {
  fetched: ThreadSnapshot;
  onScreen?: ThreadSnapshot | null;
  /** Counts the refreshes: only the newest may be shown. */
  requestGeneration: number;
  currentGeneration: number;
}

/**
 * Whether a fetched snapshot takes the place of the one on screen. One that is older than the events
 * shown does not; one of the same age does, since the server knows more than its events tell.
 */
export function mobileThreadRefreshResult(refresh: ThreadRefresh) {
  const { fetched, onScreen, requestGeneration, currentGeneration } = refresh;
  const commit =
    requestGeneration === currentGeneration &&
    shouldApplyMobileThreadRefresh(refresh) &&
    (onScreen?.threadId !== fetched.threadId || (fetched.cursor ?? -1) >= (onScreen.cursor ?? -1));
  return { commit, snapshot: commit ? fetched : onScreen };
}
