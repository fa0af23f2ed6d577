import {
  abortableDelay,
  failureOf,
  isRetryableError,
  keepOpen,
  retryDelayMs,
} from '@wemblix/client/server';
import {
  meetsThreadHistory,
  mergeMobileSnapshot,
  mobileThreadRefreshResult,
  threadRefreshDelayMs,
} from '@wemblix/client/thread';
import type { ProductEvent, ThreadSnapshot } from '@wemblix/schema/thread';

import { subscribeThread } from '../../server/eventStream';
import { captureApiRequestContext } from '../../server/requestContext';
import { currentSessionGeneration } from '../../session/sessionToken';
import type { ThreadHistory } from './threadHistory';

/**
 * Fetches the latest messages, and shows them unless the response is stale. Resolves to the current
 * snapshot, or to undefined if the server or session has changed.
 */
export async function refreshThread(history: ThreadHistory): Promise<ThreadSnapshot | undefined> {
  const scope = history.captureScope();
  const requestEpoch = history.historyEpoch();
  const requestGeneration = history.beginRefresh();
  const fetched = await history.rpc('threads/get', history.target);
  if (!scope.isCurrent()) return undefined;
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
    // Earlier messages are kept unless there is a gap between them and the new page.
    const keepsHistory =
      history.isExpanded() && onScreen !== undefined && meetsThreadHistory(onScreen, fetched);
    const merged = mergeMobileSnapshot(onScreen, fetched, keepsHistory);
    const freshFrom = keepsHistory ? fetched.olderCursor : null;
    history.commitFetched(merged, scope, { isExpanded: keepsHistory, freshFrom });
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
    let loading = isInterrupted && !history.isExpanded() ? failureOf(refresh()) : undefined;
    isInterrupted = true;
    await Promise.race([loading, abortableDelay(SNAPSHOT_TIMEOUT_MS, signal)]);
    if (isOver()) return;
    if (history.skipToSnapshot()) onEventsSkipped();

    const onOpen = () => {
      // From now on, an error of the refresh must not delay the next stream.
      loading = undefined;
      history.noteLive();
    };
    // Without a cursor, the server would send all past events.
    const cursor = history.resumeCursor();
    const broken =
      cursor === undefined
        ? undefined
        : await failureOf(history.untilEnd(subscribeFrom(cursor, onOpen, noteEvent), signal));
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
