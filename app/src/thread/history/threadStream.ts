import {
  abortableDelay,
  failureOf,
  isRetryableError,
  keepOpen,
  retryDelayMs,
} from '@wemblix/client/server';
import {
  leaveThreadWindow,
  meetsThreadHistory,
  mergeMobileSnapshot,
  mobileThreadRefreshResult,
  prependThreadHistoryPage,
  threadRefreshDelayMs,
} from '@wemblix/client/thread';
import type { ProductEvent, ThreadSnapshot } from '@wemblix/schema/thread';

import { subscribeThread } from '../../server/eventStream';
import { captureApiRequestContext } from '../../server/requestContext';
import { currentSessionGeneration } from '../../session/sessionToken';
import type { ThreadListScroll } from '../list/listScroll';
import type { ThreadHistory } from './threadHistory';

/** Limit of earlier pages in a refresh. Beyond it, the event stream repeats what was missed. */
const MAX_EARLIER_PAGES = 10;

const showsEarlier = (shown: ThreadSnapshot | undefined, { olderCursor }: ThreadSnapshot) =>
  (olderCursor ?? 0) > (shown?.olderCursor ?? 0);

/** Adds the earlier messages that are shown. Resolves to undefined if there are too many. */
async function withEarlierMessages(
  history: ThreadHistory,
  newest: ThreadSnapshot,
  isCurrent: () => boolean,
): Promise<ThreadSnapshot | undefined> {
  let loaded = newest;
  for (let pages = 0; showsEarlier(history.latest(), loaded); pages += 1) {
    if (pages === MAX_EARLIER_PAGES || !isCurrent()) return undefined;
    loaded = prependThreadHistoryPage(loaded, await history.pageBefore(loaded.olderCursor ?? 0));
  }
  if (loaded === newest) return newest;
  // The last page may begin earlier. Without this, the list would grow with each refresh.
  const first = history.latest()?.olderCursor ?? 0;
  const isLonger = (loaded.messages[0]?.seq ?? first) < first;
  return isLonger ? leaveThreadWindow(loaded, first - 1) : loaded;
}

/**
 * Fetches the latest messages, and shows them unless the response is stale. Keeps earlier messages
 * if the user has loaded them or is reading them. Resolves to the current snapshot, or to undefined
 * if the response can't be used.
 */
export async function refreshThread(
  history: ThreadHistory,
  scroll?: Pick<ThreadListScroll, 'state'>,
): Promise<ThreadSnapshot | undefined> {
  const scope = history.captureScope();
  const requestEpoch = history.historyEpoch();
  const requestGeneration = history.beginRefresh();
  const isCurrent = () => scope.isCurrent() && history.refreshGeneration() === requestGeneration;
  const newest = await history.rpc('threads/get', history.target);
  const shown = history.latest();
  const keepsEarlier = history.isExpanded() || scroll?.state().detached === true;
  // Events keep earlier messages up to date. After an interruption, they may have changed, too.
  const isFollowed = history.isLive() && shown !== undefined && meetsThreadHistory(shown, newest);
  const fetched =
    keepsEarlier && !isFollowed ? await withEarlierMessages(history, newest, isCurrent) : newest;
  if (!scope.isCurrent() || !fetched) return undefined;
  const onScreen = history.latest();
  const { commit, snapshot } = mobileThreadRefreshResult({
    fetched,
    onScreen,
    requestEpoch,
    currentEpoch: history.historyEpoch(),
    requestGeneration,
    currentGeneration: history.refreshGeneration(),
  });
  if (commit) {
    const isMerged = keepsEarlier && isFollowed && showsEarlier(onScreen, fetched);
    const merged = mergeMobileSnapshot(onScreen, fetched, isMerged);
    history.commitFetched(merged, scope, isMerged ? fetched.olderCursor : null);
  }
  return snapshot ?? undefined;
}

interface StreamOptions {
  refresh: () => Promise<unknown>;
  onEvent: (event: ProductEvent) => void;
  /** Called when a snapshot has replaced events, which `onEvent` then doesn't receive. */
  onEventsSkipped: () => void;
}

/** Time that the stream waits for a snapshot, so that messages arrive even if that fails. */
const SNAPSHOT_TIMEOUT_MS = 4000;

/**
 * Subscribes to the events of the conversation. Reconnects until aborted, or until the server
 * returns an error that can't be retried. After an interruption, it loads the latest messages
 * first: the stream would repeat every piece of streamed text, which can block the app for minutes.
 */
export async function followThread(
  history: ThreadHistory,
  { refresh, onEvent, onEventsSkipped }: StreamOptions,
  signal: AbortSignal,
): Promise<void> {
  const session = currentSessionGeneration();
  const isOver = () => signal.aborted || currentSessionGeneration() !== session;

  async function subscribeFrom(cursor: number, onOpen: () => void, noteEvent: () => void) {
    const context = await captureApiRequestContext(history.spaceId ?? undefined);
    const takeEvent = (event: ProductEvent) => {
      if (isOver()) return;
      noteEvent();
      history.applyEvent(event);
      onEvent(event);
    };
    await subscribeThread(history.target, cursor, takeEvent, signal, context, onOpen);
  }

  let isInterrupted = history.isOutdated();
  async function open(noteEvent: () => void) {
    history.noteLive(false);
    // The latest messages may be far from a jump target.
    const hasGap = typeof history.view().pinned?.newerCursor === 'number';
    let loading = isInterrupted && !hasGap ? failureOf(refresh()) : undefined;
    isInterrupted = true;
    await Promise.race([loading, abortableDelay(SNAPSHOT_TIMEOUT_MS, signal)]);
    if (isOver()) return;
    if (history.skipToSnapshot()) onEventsSkipped();

    const onOpen = () => {
      // From now on, an error of the refresh must not delay the next stream.
      loading = undefined;
      history.noteLive(true);
    };
    // Without a cursor, the server would send all past events.
    const cursor = history.resumeCursor();
    const broken =
      cursor === undefined ? undefined : await failureOf(subscribeFrom(cursor, onOpen, noteEvent));
    if (isOver()) return;
    if (!isRetryableError(broken)) throw broken;
    const refused = await loading;
    // Both errors may have a "Retry-After" header. The longer delay applies.
    const isLast =
      !isRetryableError(refused) || retryDelayMs(refused, 0) >= retryDelayMs(broken, 0);
    const failure = isLast ? refused : broken;
    if (failure) throw failure;
  }
  await keepOpen(open, signal, isOver);
}

interface RefreshOptions {
  refresh: () => Promise<unknown>;
  /** Archived conversations have no event stream, and are polled more often. */
  readOnly: boolean;
  runStatus: string | undefined;
}

/** Polls the conversation, because the event stream may miss changes. */
export async function keepThreadFresh(
  history: ThreadHistory,
  { refresh, readOnly, runStatus }: RefreshOptions,
  signal: AbortSignal,
): Promise<void> {
  let refused: unknown;
  while (isRetryableError(refused)) {
    const liveSubscribed = history.isLive();
    await abortableDelay(threadRefreshDelayMs(runStatus, { readOnly, liveSubscribed }), signal);
    if (signal.aborted) return;
    refused = history.isExpanded() ? undefined : await failureOf(refresh());
  }
}
