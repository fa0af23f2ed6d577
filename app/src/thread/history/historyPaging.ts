import { errorText } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import {
  appendNewerThreadPage,
  forwardProbeAfterPage,
  NEAR_END,
  prependThreadHistoryPage,
  threadWindowMessages,
} from '@wemblix/client/thread';
import { t } from '@wemblix/i18n';
import { useEffect, useState, useSyncExternalStore } from 'react';
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent } from 'react-native';

import type { ThreadHistory } from './threadHistory';

type SetError = (text: string | null) => void;

/** Loads earlier messages on request. */
export function useThreadPaging(history: ThreadHistory, setError: SetError) {
  const [loadingOlder, setLoadingOlder] = useState(false);
  const loadOlderMessages = async () => {
    if (loadingOlder) return;
    setLoadingOlder(true);
    await loadOlderPage(history, setError);
    setLoadingOlder(false);
  };
  return { loadingOlder, loadOlderMessages };
}

async function loadOlderPage(history: ThreadHistory, setError: SetError): Promise<void> {
  const before = history.latest()?.olderCursor;
  if (typeof before !== 'number') return;
  const { pinned } = history.view();
  const epoch = history.historyEpoch();
  const isCurrent = () => history.historyEpoch() === epoch && history.view().pinned === pinned;
  const meanwhile = history.recordEvents();
  try {
    const page = await history.pageBefore(before);
    const snapshot = history.latest();
    if (!snapshot || !isCurrent()) return;
    // A refresh has replaced the newest page. Adding this response would leave a gap.
    if (snapshot.olderCursor !== before) return await loadOlderPage(history, setError);
    history.commitOlder(meanwhile.applyTo(prependThreadHistoryPage(snapshot, page), before));
    // Refreshes, which clear the error, are paused while older messages are shown.
    setError(null);
  } catch (error) {
    if (isCurrent()) setError(errorText(error, t('Could not load earlier messages')));
  } finally {
    meanwhile.end();
  }
}

const HIGHLIGHT_MS = 1200;

interface ScrollablePage {
  scrollTo(place: { y: number; animated: boolean }): void;
}

interface PinnedPageView {
  loadingNewer: boolean;
  highlightedMessageId?: string;
}

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

interface PinnedPageOptions {
  history: ThreadHistory;
  /** Distance between the top of the list and the jump target. */
  clearance: number;
  setError: SetError;
  showLatest: () => void;
}

/**
 * Controls the scroll position of the page around a jump target. Keeps the target in place during
 * layout, loads newer messages as the user scrolls down, and returns to the live list when it
 * reaches the latest message.
 */
function createPinnedPage({ history, clearance, setError, showLatest }: PinnedPageOptions) {
  const { anchor } = history;
  const view = createObservableStore<PinnedPageView>({ loadingNewer: false });
  const metrics = { offset: 0, viewport: 0, content: 0 };
  let page: ScrollablePage | null = null;
  let highlight: ReturnType<typeof setTimeout> | undefined;
  /** Set after an error. The next drag allows a retry. */
  let hasFailed = false;
  /** False if the jump target isn't rendered, so that its layout is never reported. */
  let hasTargetRow = true;
  /** True from loading the latest message until it is laid out. */
  let isJoining = false;
  /** True once the list has reached the jump target. */
  let hasArrived = false;

  const below = () => metrics.content - metrics.viewport - metrics.offset;
  const pinned = () => history.view().pinned;

  function scrollTo(y: number | undefined) {
    if (y === undefined) return;
    page?.scrollTo({ y, animated: false });
    metrics.offset = y;
    hasArrived = false;
  }

  /** Ends the jump if the user has scrolled on. Only touches are reported as a drag. */
  function releaseFarTarget() {
    const offset = anchor.align(clearance);
    if (offset === undefined) return;
    const isNear = Math.abs(metrics.offset - offset) < metrics.viewport / 2;
    if (!isNear && hasArrived) anchor.release();
    hasArrived ||= isNear;
  }

  function loadNewerNearEnd() {
    if (anchor.blocksPaging(hasTargetRow)) return;
    if (metrics.viewport > 0 && below() < metrics.viewport) void loadNewerMessages();
  }

  async function loadNewerMessages() {
    const requested = pinned();
    if (typeof requested?.newerCursor !== 'number' || view.getSnapshot().loadingNewer || hasFailed)
      return;
    setLoading(true);
    const grew = await loadNewerPage(requested, requested.newerCursor);
    setLoading(false);
    // The page had no visible messages, so the next one is loaded at once.
    if (grew === false) loadNewerNearEnd();
  }
  const setLoading = (loadingNewer: boolean) =>
    view.update((current) => ({ ...current, loadingNewer }));

  /** Resolves to whether messages were added; undefined if the request failed or is outdated. */
  async function loadNewerPage(
    requested: NonNullable<ReturnType<typeof pinned>>,
    newerCursor: number,
  ): Promise<boolean | undefined> {
    const probe = requested.probeSeq ?? newerCursor + 1;
    try {
      const reply = await history.rpc('threads/messages', {
        ...history.target,
        around: { seq: probe },
      });
      const shown = history.latest();
      if (pinned() !== requested || !shown) return undefined;
      const reported = reply.coveredThroughSeq;
      const carried = requested.coveredThroughSeq;
      const coverage = reported === undefined ? undefined : Math.max(reported, carried ?? reported);
      const next = appendNewerThreadPage(shown, newerCursor, reply, coverage);
      const forward = forwardProbeAfterPage({
        probe,
        newerCursor,
        nextCursor: next.newerCursor,
        reportedCoverage: reported,
        carriedCoverage: carried,
      });
      hasFailed = forward.stalled;
      isJoining = next.newerCursor === null;
      const count = (cursor: number | null, { messages } = next.snapshot) =>
        threadWindowMessages(messages, cursor).length;
      const grew = count(next.newerCursor) !== count(newerCursor, shown);
      history.extendWindow(next.snapshot, {
        ...requested,
        newerCursor: next.newerCursor,
        coveredThroughSeq: forward.coverage,
        probeSeq: forward.probe,
      });
      setError(null);
      return grew;
    } catch (error) {
      if (pinned() !== requested) return undefined;
      hasFailed = true;
      setError(errorText(error, t('Could not open message')));
      return undefined;
    }
  }

  function endScroll({ nativeEvent }: ScrollEvent) {
    readMetrics(nativeEvent);
    if (pinned()?.newerCursor === null && !anchor.holds() && below() <= NEAR_END) showLatest();
  }
  function readMetrics({ contentOffset, contentSize, layoutMeasurement }: NativeScrollEvent) {
    metrics.offset = contentOffset.y;
    metrics.content = contentSize.height;
    metrics.viewport = layoutMeasurement.height;
  }

  return {
    view: view.getSnapshot,
    subscribe: view.subscribe,
    stop: () => clearTimeout(highlight),
    attach(attached: ScrollablePage | null) {
      page = attached;
    },
    /** Called before the messages are rendered. */
    expect(messageIds: ReadonlySet<string>) {
      const target = anchor.targetId();
      hasTargetRow = target !== undefined && messageIds.has(target);
      if (!hasTargetRow) anchor.release();
    },

    /** Called when a row is laid out. Scrolls to the row if it is the jump target. */
    layoutJumpRow(messageId: string, top: number, index: number) {
      const offset = anchor.onMessageLayout(messageId, top, index, clearance);
      if (offset === undefined) return;
      scrollTo(offset);
      view.update((current) => ({ ...current, highlightedMessageId: messageId }));
      clearTimeout(highlight);
      highlight = setTimeout(
        () => view.update((current) => ({ ...current, highlightedMessageId: undefined })),
        HIGHLIGHT_MS,
      );
      // The content may have been too short to scroll that far.
      requestAnimationFrame(() => scrollTo(anchor.align(clearance)));
    },

    handlers: {
      onLayout({ nativeEvent }: LayoutChangeEvent) {
        metrics.viewport = nativeEvent.layout.height;
        loadNewerNearEnd();
      },
      onContentSizeChange(_width: number, height: number) {
        metrics.content = height;
        // Rows above may have grown.
        scrollTo(anchor.align(clearance));
        const joins = isJoining && !anchor.holds() && below() <= NEAR_END;
        isJoining = false;
        if (joins) showLatest();
        else loadNewerNearEnd();
      },
      onScroll({ nativeEvent }: ScrollEvent) {
        readMetrics(nativeEvent);
        releaseFarTarget();
        loadNewerNearEnd();
      },
      onScrollBeginDrag() {
        hasFailed = false;
        anchor.release();
      },
      onScrollEndDrag: endScroll,
      onMomentumScrollEnd: endScroll,
    },
  };
}

export function usePinnedPage(options: PinnedPageOptions) {
  const [page] = useState(() => createPinnedPage(options));
  const view = useSyncExternalStore(page.subscribe, page.view);
  useEffect(() => page.stop, [page]);
  return [view, page] as const;
}
