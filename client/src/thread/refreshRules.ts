import type { ThreadSnapshot } from '@wemblix/schema/thread';
import { isRunWorking } from '../runs/runStatus';
import { isSameValue } from '../state/sameValue';
import { liveMessageComposing } from './liveMessages';

type MaybeSnapshot = ThreadSnapshot | null | undefined;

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

/** A refresh can bring nothing new but the number of the last event: then nothing is drawn again. */
export function reconcileVisibleThreadSnapshot<Snapshot extends MaybeSnapshot>(
  previous: Snapshot,
  next: Snapshot,
): Snapshot {
  if (!previous || !next) return next;
  const { cursor } = next;
  return isSameValue({ ...previous, cursor }, { ...next, cursor }) ? previous : next;
}

/** The bots that are writing a reply just now. One text, so that the same bots are the same value. */
export const composingBotIds = (snapshot: MaybeSnapshot): string =>
  (snapshot?.messages ?? [])
    .filter(({ id, blocks }) => id.startsWith('progress:') && liveMessageComposing(blocks))
    .map(({ botId }) => botId ?? snapshot?.botId ?? '')
    .sort()
    .join(',');

interface RefreshOptions {
  /** An archived conversation has no live stream. */
  readOnly?: boolean;
  liveSubscribed?: boolean;
}

/** How long a conversation on screen goes without being loaded again. */
export function threadRefreshDelayMs(
  runStatus: string | null | undefined,
  { readOnly, liveSubscribed }: RefreshOptions = {},
): number {
  const isWorking = isRunWorking(runStatus ?? '');
  if (readOnly) return isWorking ? 750 : 5000;
  if (!isWorking) return 60_000;
  return liveSubscribed ? 30_000 : 10_000;
}
