import { createObservableStore, isSameValue } from '@wemblix/client/state';
import {
  applyMobileThreadEvent,
  applyPastThreadEvent,
  composingBotIds,
  createThreadJumpAnchor,
  leaveThreadWindow,
  reconcileVisibleThreadSnapshot,
  type ThreadEvent,
  withLiveStreamingProgress,
  withRepliesInPlace,
} from '@wemblix/client/thread';
import type { ThreadSnapshot } from '@wemblix/schema/thread';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { rpcIn } from '../../server/spaceCall';
import { captureSpaceScope, type RequestScope } from '../../session/requestScope';
import {
  getCachedResponseStreamingEnabled,
  subscribeResponseStreaming,
} from '../../settings/chatPreferences';
import { isTyping } from '../../ui/typing';

// State of one conversation screen. Refreshes, events, jumps and pages update it in any order. To
// detect stale responses, callers compare the scope, epoch or generation from before the request.

/** Either `botId` or `groupId` is set. */
export interface ThreadTarget {
  botId?: string;
  groupId?: string;
}

/** The page around a jump target. It replaces the latest messages while it is open. */
export interface PinnedWindow {
  /** Number of the jump that opened this window. */
  jump: number;
  /** The jump target. */
  messageId: string;
  /** The `seq` up to which the window has no gaps; null once it includes the latest message. */
  newerCursor: number | null;
  /** The `seq` up to which the server reported a gap in the numbering, and the next to request. */
  coveredThroughSeq?: number;
  probeSeq?: number;
}

export interface ThreadView {
  snapshot?: ThreadSnapshot;
  /** True if `snapshot` is the saved copy, until the first response arrives. */
  showingSaved: boolean;
  /** Comma-separated IDs of the bots that are writing. */
  composingBots: string;
  pinned?: PinnedWindow;
}

/** Interval between renders of streamed text; longer while the user is typing. */
const RENDER_INTERVAL_MS = 33;
const TYPING_RENDER_INTERVAL_MS = 150;

const OUTDATED_AFTER_MS = 10_000;

export type ThreadHistory = ReturnType<typeof createThreadHistory>;

export function createThreadHistory(target: ThreadTarget, spaceId: string | null = null) {
  const view = createObservableStore<ThreadView>({ showingSaved: false, composingBots: '' });
  const rpc = rpcIn(spaceId);
  const anchor = createThreadJumpAnchor();
  /** Includes every event immediately, while the view is updated in batches. */
  let latest: ThreadSnapshot | undefined;
  let snapshotOrigin: RequestScope = captureSpaceScope(spaceId);
  /** True if more than the newest page is loaded. */
  let isExpanded = false;
  /** First `seq` of the latest fetched messages. Earlier ones may be less up to date. */
  let freshFrom = 0;
  /** Incremented when the conversation is cleared, which makes pending responses stale. */
  let historyEpoch = 0;
  let jumpGeneration = 0;
  let refreshGeneration = 0;
  /** The `seq` of the last event, from which a stream resumes. */
  let cursor: number | undefined;
  /** Time of the last event or fetched snapshot. */
  let updatedAt = 0;
  let isLive = false;
  let isOpen = false;
  let pendingUpdate: ReturnType<typeof setTimeout> | undefined;
  const recordings = new Set<ThreadEvent[]>();

  function updateView(changes: Partial<ThreadView> = {}) {
    clearTimeout(pendingUpdate);
    pendingUpdate = undefined;
    const visible = withLiveStreamingProgress(latest, getCachedResponseStreamingEnabled());
    view.update((current) => {
      const shown = current.snapshot;
      const next: ThreadView = {
        ...current,
        ...changes,
        snapshot: reconcileVisibleThreadSnapshot(shown, withRepliesInPlace(visible, shown)),
        composingBots: composingBotIds(latest),
      };
      return isSameView(current, next) ? current : next;
    });
  }

  function commit(snapshot: ThreadSnapshot | undefined, changes?: Partial<ThreadView>) {
    latest = snapshot;
    updateView(changes);
  }

  /** Returns to the latest messages, and drops those of the window that aren't adjacent to them. */
  function leaveWindow() {
    const { pinned } = view.getSnapshot();
    isExpanded = false;
    anchor.release();
    const left = latest && pinned ? leaveThreadWindow(latest, pinned.newerCursor) : latest;
    commit(left, { pinned: undefined });
  }

  return {
    target,
    /** The space of the conversation; null lets the server choose. */
    spaceId,
    /** Sends requests to the space of the conversation, even if another one is selected. */
    rpc,
    /** Fetches the messages before this `seq`. */
    pageBefore: (before: number) =>
      rpc('threads/messages', { ...target, before, includePeerReceipts: true }),
    captureScope: () => captureSpaceScope(spaceId),
    anchor,
    view: view.getSnapshot,
    subscribe: view.subscribe,
    updateView: () => updateView(),
    /** Called when the screen mounts. Returns a function to call when it unmounts. */
    open() {
      isOpen = true;
      return () => {
        isOpen = false;
      };
    },
    isOpen: () => isOpen,
    latest: () => latest,
    /** The server and session from which the messages were loaded. */
    snapshotOrigin: () => snapshotOrigin,
    isExpanded: () => isExpanded,
    historyEpoch: () => historyEpoch,
    jumpGeneration: () => jumpGeneration,

    /** Shows a fetched snapshot. Messages before `newestFrom` were already shown. */
    commitFetched(snapshot: ThreadSnapshot, from: RequestScope, newestFrom = snapshot.olderCursor) {
      updatedAt = Date.now();
      snapshotOrigin = from;
      freshFrom = newestFrom ?? 0;
      commit(snapshot, { showingSaved: false });
    },
    showSaved(snapshot: ThreadSnapshot, from: RequestScope) {
      snapshotOrigin = from;
      commit(snapshot, { showingSaved: true });
    },
    /** Shows a snapshot with an additional page of earlier messages. */
    commitOlder(snapshot: ThreadSnapshot) {
      isExpanded = true;
      commit(snapshot);
    },

    /** Returns the number of the refresh. Only the latest refresh may update the view. */
    beginRefresh(): number {
      refreshGeneration += 1;
      return refreshGeneration;
    },
    refreshGeneration: () => refreshGeneration,

    /** Cursor for subscribing to events; undefined until a snapshot is loaded. */
    resumeCursor(): number | undefined {
      cursor ??= latest?.cursor;
      return cursor;
    },
    /**
     * Moves the cursor to that of the snapshot. Returns false if the events in between are needed:
     * for messages that were loaded before the snapshot, or for a jump that is still loading.
     */
    skipToSnapshot(): boolean {
      const included = latest?.cursor;
      if (cursor === undefined || included === undefined || included <= cursor) return false;
      if (freshFrom > (latest?.olderCursor ?? 0) || recordings.size > 0) return false;
      cursor = included;
      return true;
    },
    /** True if many events may have been missed. */
    isOutdated: () => Date.now() - updatedAt > OUTDATED_AFTER_MS,
    isLive: () => isLive,
    /** Called with false before an event stream is opened, and with true once it is open. */
    noteLive(isOpen: boolean) {
      isLive = isOpen;
    },
    applyEvent(event: ThreadEvent) {
      // Local events have no `seq`.
      if (event.seq !== undefined) {
        cursor = Math.max(cursor ?? -1, event.seq);
        updatedAt = Date.now();
      }
      for (const events of recordings) events.push(event);
      if (event.type === 'thread.cleared') {
        historyEpoch += 1;
        // A repeated event is older than the messages of the window.
        if (!isIncluded(latest, event)) leaveWindow();
      }
      const next = latest && withEvent(latest, event, freshFrom);
      if (next === latest) return;
      latest = next;
      pendingUpdate ??= setTimeout(
        updateView,
        isTyping() ? TYPING_RENDER_INTERVAL_MS : RENDER_INTERVAL_MS,
      );
    },

    /** Records events during a request, to apply them to the response. */
    recordEvents() {
      const events: ThreadEvent[] = [];
      recordings.add(events);
      return {
        applyTo: (snapshot: ThreadSnapshot, from = 0) =>
          events.reduce((current, event) => withEvent(current, event, from), snapshot),
        end: () => void recordings.delete(events),
      };
    },
    beginJump(): number {
      jumpGeneration += 1;
      return jumpGeneration;
    },
    /** Makes a jump that is still loading stale. */
    dropJump() {
      jumpGeneration += 1;
    },
    showWindow(
      snapshot: ThreadSnapshot,
      pinned: PinnedWindow,
      from: RequestScope,
      newestFrom: number,
    ) {
      isExpanded = true;
      snapshotOrigin = from;
      freshFrom = newestFrom;
      anchor.begin(pinned.messageId);
      commit(snapshot, { pinned, showingSaved: false });
    },
    extendWindow: (snapshot: ThreadSnapshot, pinned: PinnedWindow) => commit(snapshot, { pinned }),
    leaveWindow,
  };
}

const isIncluded = (snapshot: ThreadSnapshot | undefined, { seq }: ThreadEvent): boolean =>
  (seq ?? Number.POSITIVE_INFINITY) <= (snapshot?.cursor ?? -1);

/** Applies an event. A snapshot that already includes it must not append its text again. */
const withEvent = (snapshot: ThreadSnapshot, event: ThreadEvent, freshFrom: number) =>
  isIncluded(snapshot, event)
    ? applyPastThreadEvent(snapshot, event, freshFrom)
    : applyMobileThreadEvent(snapshot, event);

/** Compares snapshots by reference, since they are already reconciled. */
const isSameView = (one: ThreadView, other: ThreadView) =>
  one.snapshot === other.snapshot &&
  isSameValue({ ...one, snapshot: undefined }, { ...other, snapshot: undefined });

/** Creates the state of a conversation screen, and subscribes to it. */
export function useThreadSnapshot(
  target: ThreadTarget,
  spaceId: string | null,
): [ThreadView, ThreadHistory] {
  const [history] = useState(() => createThreadHistory(target, spaceId));
  const view = useSyncExternalStore(history.subscribe, history.view);
  useEffect(() => history.open(), [history]);
  useEffect(() => subscribeResponseStreaming(history.updateView), [history]);
  return [view, history];
}
