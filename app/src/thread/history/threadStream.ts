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
 * Loads the newest messages and shows them, unless something newer is on screen by then. Gives what
 * is shown; nothing when the app has left the server or session meanwhile.
 */
export async function refreshThread(history: ThreadHistory): Promise<ThreadSnapshot | undefined> {
  const asked = history.captureScope();
  const requestEpoch = history.historyEpoch();
  const requestGeneration = history.beginRefresh();
  const fetched = await history.rpc('threads/get', history.target);
  if (!asked.isCurrent()) return undefined;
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
    // Older messages that the user has loaded stay, unless others are missing between.
    const keepsHistory =
      history.isExpanded() && onScreen !== undefined && meetsThreadHistory(onScreen, fetched);
    const merged = mergeMobileSnapshot(onScreen, fetched, keepsHistory);
    const freshFrom = keepsHistory ? fetched.olderCursor : null;
    history.commitFetched(merged, asked, { isExpanded: keepsHistory, freshFrom });
  }
  return snapshot ?? undefined;
}

interface StreamOptions {
  refresh: () => Promise<unknown>;
  onEvent: (event: ProductEvent) => void;
}

/** Follows the conversation event by event, until the signal fires or the server refuses. */
export async function followThread(
  history: ThreadHistory,
  { refresh, onEvent }: StreamOptions,
  signal: AbortSignal,
): Promise<void> {
  const session = currentSessionGeneration();
  const isOver = () => signal.aborted || currentSessionGeneration() !== session;

  async function subscribeFrom(cursor: number, noteEvent: () => void) {
    const context = await captureApiRequestContext(history.spaceId ?? undefined);
    const takeEvent = (event: ProductEvent) => {
      if (isOver()) return;
      noteEvent();
      history.applyEvent(event);
      onEvent(event);
    };
    await subscribeThread(history.target, cursor, takeEvent, signal, context, history.noteLive);
  }

  async function open(noteEvent: () => void) {
    // Without a place to go on from, the server would send all that has ever happened.
    const cursor = history.resumeCursor();
    const broken =
      cursor === undefined
        ? undefined
        : await failureOf(history.untilEnd(subscribeFrom(cursor, noteEvent), signal));
    if (isOver()) return;
    if (!isRetryableError(broken)) throw broken;
    const refused = history.isExpanded() ? undefined : await failureOf(refresh());
    // The server may ask for a pause in either answer: the longer one counts.
    const isLast =
      !isRetryableError(refused) || retryDelayMs(refused, 0) >= retryDelayMs(broken, 0);
    const failure = isLast ? refused : broken;
    if (failure) throw failure;
  }
  await keepOpen(open, signal, isOver);
}

interface RefreshOptions {
  refresh: () => Promise<unknown>;
  /** An archived conversation has no stream: it is loaded more often. */
  readOnly: boolean;
  runStatus: string | undefined;
}

/** Loads the conversation again and again, for what a stream may have missed. */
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
