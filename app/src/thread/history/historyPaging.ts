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

/** Loads the messages before the oldest one that is shown, at the user's wish. */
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
  try {
    const page = await history.rpc('threads/messages', {
      ...history.target,
      before,
      includePeerReceipts: true,
    });
    const snapshot = history.latest();
    if (!snapshot || !isCurrent()) return;
    // A refresh has moved the newest page on: between it and this one, messages would be missing.
    if (snapshot.olderCursor !== before) return await loadOlderPage(history, setError);
    history.commitOlder(prependThreadHistoryPage(snapshot, page));
    // No refresh clears it while older messages are shown.
    setError(null);
  } catch (error) {
    if (isCurrent()) setError(errorText(error, t('Could not load earlier messages')));
  }
}

/** How long the message that was jumped to stands out. */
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
  /** How far below the top the message stands that was jumped to. */
  clearance: number;
  setError: SetError;
  /** Goes back to the newest messages. */
  showLatest: () => void;
}

/**
 * The page of a window: it holds its message in place while the rows take their size, loads on
 * towards the newest messages as the user scrolls down, and ends where it meets them.
 */
function createPinnedPage({ history, clearance, setError, showLatest }: PinnedPageOptions) {
  const { anchor } = history;
  const view = createObservableStore<PinnedPageView>({ loadingNewer: false });
  const metrics = { offset: 0, viewport: 0, content: 0 };
  let page: ScrollablePage | null = null;
  let highlight: ReturnType<typeof setTimeout> | undefined;
  /** After a failure the user's next touch tries again. */
  let hasFailed = false;
  /** The message that was jumped to has a row, which will get its place. */
  let hasTargetRow = true;
  /** The window has just met the newest messages: once they are laid out, it may end. */
  let isJoining = false;

  const below = () => metrics.content - metrics.viewport - metrics.offset;
  const pinned = () => history.view().pinned;

  function scrollTo(y: number | undefined) {
    if (y === undefined) return;
    page?.scrollTo({ y, animated: false });
    metrics.offset = y;
  }

  function loadNewerNearEnd() {
    if (anchor.blocksPaging(hasTargetRow)) return;
    if (metrics.viewport > 0 && below() < metrics.viewport) void loadNewerMessages();
  }

  async function loadNewerMessages() {
    const asked = pinned();
    if (typeof asked?.newerCursor !== 'number' || view.getSnapshot().loadingNewer || hasFailed)
      return;
    setLoading(true);
    const grew = await loadNewerPage(asked, asked.newerCursor);
    setLoading(false);
    // Numbers without messages bring nothing to see: the next ones are asked for at once.
    if (grew === false) loadNewerNearEnd();
  }
  const setLoading = (loadingNewer: boolean) =>
    view.update((current) => ({ ...current, loadingNewer }));

  /** Whether there is more to see; undefined when the page did not count. */
  async function loadNewerPage(
    asked: NonNullable<ReturnType<typeof pinned>>,
    newerCursor: number,
  ): Promise<boolean | undefined> {
    const probe = asked.probeSeq ?? newerCursor + 1;
    try {
      const reply = await history.rpc('threads/messages', {
        ...history.target,
        around: { seq: probe },
      });
      const shown = history.latest();
      if (pinned() !== asked || !shown) return undefined;
      const reported = reply.coveredThroughSeq;
      const carried = asked.coveredThroughSeq;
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
        ...asked,
        newerCursor: next.newerCursor,
        coveredThroughSeq: forward.coverage,
        probeSeq: forward.probe,
      });
      setError(null);
      return grew;
    } catch (error) {
      if (pinned() !== asked) return undefined;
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
    /** What the page is about to show. */
    expect(messageIds: ReadonlySet<string>) {
      const target = anchor.targetId();
      hasTargetRow = target !== undefined && messageIds.has(target);
      if (!hasTargetRow) anchor.release();
    },

    /** A row has its place: when it is the one that was jumped to, the page goes there. */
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
      // The page may not have been long enough yet to be scrolled there.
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
