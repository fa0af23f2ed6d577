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
import { endWaiting } from './followOrder';
import type { ThreadHistory } from './threadHistory';

/** Limit of earlier pages in a refresh. Beyond it, the event stream repeats what was missed. */
const MAX_EARLIER_PAGES = 10;

/** Up to this number of missed events, the stream updates earlier messages faster than a reload. */
const MAX_REPEATED_EVENTS = 200;

const startsLater = ({ olderCursor }: ThreadSnapshot, shown: ThreadSnapshot) =>
  (olderCursor ?? 0) > (shown.olderCursor ?? 0);

/** Whether earlier messages on screen must be fetched, too, to update them or to avoid a gap. */
function lacksEarlier(history: ThreadHistory, fetched: ThreadSnapshot): boolean {
  const shown = history.latest();
  if (!shown || history.view().showingSaved || !startsLater(fetched, shown)) return false;
  const missedEvents = (fetched.cursor ?? 0) - (history.resumeCursor() ?? 0);
  return missedEvents > MAX_REPEATED_EVENTS || !meetsThreadHistory(shown, fetched);
}

/** Returns the messages on screen. A saved copy is dropped if messages are missing after it. */
function keptHistory(history: ThreadHistory, fetched: ThreadSnapshot): ThreadSnapshot | undefined {
  const shown = history.latest();
  if (!shown || !history.view().showingSaved) return shown;
  const [first] = shown.messages;
  if (!first || !meetsThreadHistory(shown, fetched)) return undefined;
  // Its `olderCursor` is always null, although there may be earlier messages.
  return { ...shown, olderCursor: first.seq };
}

/** Makes the fetched snapshot start with the first message on screen. */
function withSameStart(fetched: ThreadSnapshot, shown: ThreadSnapshot): ThreadSnapshot {
  if (startsLater(fetched, shown)) return mergeMobileSnapshot(shown, fetched, true);
  const start = shown.olderCursor ?? 0;
  const isLonger = (fetched.messages[0]?.seq ?? start) < start;
  return isLonger ? leaveThreadWindow(fetched, start - 1) : fetched;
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
  let fetched = await history.rpc('threads/get', history.target);
  const result = () =>
    mobileThreadRefreshResult({
      fetched,
      onScreen: history.latest(),
      requestEpoch,
      currentEpoch: history.historyEpoch(),
      requestGeneration,
      currentGeneration: history.refreshGeneration(),
    });

  const keepsEarlier = history.isExpanded() || scroll?.state().detached === true;
  const isIncomplete = () => keepsEarlier && result().commit && lacksEarlier(history, fetched);
  for (let pages = 0; isIncomplete(); pages += 1) {
    if (pages === MAX_EARLIER_PAGES || !scope.isCurrent()) return undefined;
    fetched = prependThreadHistoryPage(fetched, await history.pageBefore(fetched.olderCursor ?? 0));
  }
  if (!scope.isCurrent()) return undefined;
  const { commit, snapshot } = result();
  if (commit) {
    const shown = keepsEarlier ? keptHistory(history, fetched) : undefined;
    const next = shown ? withSameStart(fetched, shown) : fetched;
    history.commitFetched(next, scope, fetched.olderCursor);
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
 * returns an error that can't be retried. After a long interruption, it loads the latest messages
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

  async function open(noteEvent: () => void) {
    history.noteLive(false);
    // The latest messages may be far from a jump target.
    const hasGap = typeof history.view().pinned?.newerCursor === 'number';
    const loading = history.isOutdated() && !hasGap ? failureOf(refresh()) : undefined;
    // Without a cursor, there can be no stream: the server would send all past events.
    const canSubscribe = history.resumeCursor() !== undefined;
    let refused = canSubscribe
      ? await Promise.race([loading, abortableDelay(SNAPSHOT_TIMEOUT_MS, signal)])
      : await loading;
    if (isOver()) return;
    if (history.skipToSnapshot()) onEventsSkipped();

    const onOpen = () => {
      // From now on, an error of the refresh must not delay the next stream.
      refused = undefined;
      history.noteLive(true);
      if (!isOver()) endWaiting(history);
    };
    const cursor = history.resumeCursor();
    const broken =
      cursor === undefined ? undefined : await failureOf(subscribeFrom(cursor, onOpen, noteEvent));
    if (isOver()) return;
    if (!isRetryableError(broken)) throw broken;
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
