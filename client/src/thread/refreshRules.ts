import type { ThreadSnapshot } from '@wemblix/schema/thread';
import { isRunWorking } from '../runs/runStatus';
import { isSameValue } from '../state/sameValue';
import { liveMessageComposing } from './liveMessages';

type MaybeSnapshot = ThreadSnapshot | null | undefined;

interface HistoryView {
  /** Incremented when the history on screen is replaced, which invalidates older requests. */
  requestEpoch: number;
  currentEpoch: number;
  /** The requested conversation, and the one on screen now. */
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
  /** Counts the refreshes: only the response to the latest one is used. */
  requestGeneration: number;
  currentGeneration: number;
}

/**
 * Whether a fetched snapshot replaces the one on screen. It must not be older than the events
 * applied there. At the same cursor it wins, since it contains more than the events.
 */
export function mobileThreadRefreshResult(refresh: ThreadRefresh) {
  const { fetched, onScreen, requestGeneration, currentGeneration } = refresh;
  const commit =
    requestGeneration === currentGeneration &&
    shouldApplyMobileThreadRefresh(refresh) &&
    (onScreen?.threadId !== fetched.threadId || (fetched.cursor ?? -1) >= (onScreen.cursor ?? -1));
  return { commit, snapshot: commit ? fetched : onScreen };
}

/** Returns the previous snapshot if only the cursor changed, which avoids a rerender. */
export function reconcileVisibleThreadSnapshot<Snapshot extends MaybeSnapshot>(
  previous: Snapshot,
  next: Snapshot,
): Snapshot {
  if (!previous || !next) return next;
  const { cursor } = next;
  return isSameValue({ ...previous, cursor }, { ...next, cursor }) ? previous : next;
}

/** The ids of the bots that are writing a reply, as one string so that they compare by value. */
export const composingBotIds = (snapshot: MaybeSnapshot): string =>
  (snapshot?.messages ?? [])
    .filter(({ id, blocks }) => id.startsWith('progress:') && liveMessageComposing(blocks))
    .map(({ botId }) => botId ?? snapshot?.botId ?? '')
    .sort()
    .join(',');

interface RefreshOptions {
  /** True for archived conversations, which have no event stream. */
  readOnly?: boolean;
  liveSubscribed?: boolean;
}

/** The interval at which a conversation on screen is refetched. */
export function threadRefreshDelayMs(
  runStatus: string | null | undefined,
  { readOnly, liveSubscribed }: RefreshOptions = {},
): number {
  const isWorking = isRunWorking(runStatus ?? '');
  if (readOnly) return isWorking ? 750 : 5000;
  if (!isWorking) return 60_000;
  return liveSubscribed ? 30_000 : 10_000;
}
