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

// What one screen knows of its conversation. Loads, live events, jumps and pages all end here, late
// and in any order: whoever waits for an answer compares what it noted before.

/** The conversation of a bot, or of a group: one of the two. */
export interface ThreadTarget {
  botId?: string;
  groupId?: string;
}

/** Older messages around one that was jumped to; the newest ones are not shown meanwhile. */
export interface PinnedWindow {
  /** Each jump opens a window of its own. */
  jump: number;
  /** The message that was jumped to. */
  messageId: string;
  /** The `seq` up to which nothing is missing; null once that is the newest message. */
  newerCursor: number | null;
  /** What the server has told of numbers that hold no message, and where to ask next. */
  coveredThroughSeq?: number;
  probeSeq?: number;
}

export interface ThreadView {
  snapshot?: ThreadSnapshot;
  /** What is shown was kept on this device: the server has not answered yet. */
  showingSaved: boolean;
  /** The bots that are writing, joined by commas. */
  composingBots: string;
  pinned?: PinnedWindow;
}

/** Texts grow smoothly at this pace, and more slowly while somebody types. */
const DRAWING_PAUSE_MS = 33;
const DRAWING_PAUSE_TYPING_MS = 150;

export type ThreadHistory = ReturnType<typeof createThreadHistory>;

export function createThreadHistory(target: ThreadTarget, spaceId: string | null = null) {
  const view = createObservableStore<ThreadView>({ showingSaved: false, composingBots: '' });
  const anchor = createThreadJumpAnchor();
  /** Every event is in it at once, while the view takes in many together. */
  let latest: ThreadSnapshot | undefined;
  let snapshotOrigin: RequestScope = captureSpaceScope(spaceId);
  /** The user has loaded more than the newest page: a refresh would drop it. */
  let isExpanded = false;
  /** Where the newest page began when it was loaded last: what lies before is of another time. */
  let freshFrom = 0;
  /** Raised when the messages on screen go: what was asked for before is void. */
  let historyEpoch = 0;
  let jumpGeneration = 0;
  let refreshGeneration = 0;
  /** The last event that has come, from which a stream goes on. */
  let cursor: number | undefined;
  let isLive = false;
  let isOpen = false;
  let drawing: ReturnType<typeof setTimeout> | undefined;
  const recordings = new Set<ThreadEvent[]>();

  function draw(changes: Partial<ThreadView> = {}) {
    clearTimeout(drawing);
    drawing = undefined;
    const shown = withLiveStreamingProgress(latest, getCachedResponseStreamingEnabled());
    view.update((current) => {
      const next: ThreadView = {
        ...current,
        ...changes,
        snapshot: reconcileVisibleThreadSnapshot(current.snapshot, shown),
        composingBots: composingBotIds(latest),
      };
      return isSameView(current, next) ? current : next;
    });
  }

  function commit(snapshot: ThreadSnapshot | undefined, changes?: Partial<ThreadView>) {
    latest = snapshot;
    draw(changes);
  }

  /** Back to the newest messages, without those of the window that lie apart from them. */
  function leaveWindow() {
    const { pinned } = view.getSnapshot();
    isExpanded = false;
    anchor.release();
    const left = latest && pinned ? leaveThreadWindow(latest, pinned.newerCursor) : latest;
    commit(left, { pinned: undefined });
  }

  return {
    target,
    /** The space of the conversation; null for the server's own choice. */
    spaceId,
    /** Calls the server about the conversation, whichever space is selected. */
    rpc: rpcIn(spaceId),
    captureScope: () => captureSpaceScope(spaceId),
    anchor,
    view: view.getSnapshot,
    subscribe: view.subscribe,
    redraw: () => draw(),
    /** Tells that a screen shows the conversation, until the returned function is called. */
    open() {
      isOpen = true;
      return () => {
        isOpen = false;
      };
    },
    isOpen: () => isOpen,
    latest: () => latest,
    /** The server and session that the messages come from. */
    snapshotOrigin: () => snapshotOrigin,
    isExpanded: () => isExpanded,
    historyEpoch: () => historyEpoch,
    jumpGeneration: () => jumpGeneration,

    /** Takes in what the server answered, with older messages that were there before. */
    commitFetched(
      snapshot: ThreadSnapshot,
      from: RequestScope,
      options: { isExpanded: boolean; freshFrom?: number | null } = { isExpanded },
    ) {
      snapshotOrigin = from;
      isExpanded = options.isExpanded;
      freshFrom = options.freshFrom ?? 0;
      commit(snapshot, { showingSaved: false });
    },
    showSaved(snapshot: ThreadSnapshot, from: RequestScope) {
      snapshotOrigin = from;
      commit(snapshot, { showingSaved: true });
    },
    /** Takes in a page of older messages. */
    commitOlder(snapshot: ThreadSnapshot) {
      isExpanded = true;
      commit(snapshot);
    },

    /** Only the newest refresh may be shown. */
    beginRefresh(): number {
      refreshGeneration += 1;
      return refreshGeneration;
    },
    refreshGeneration: () => refreshGeneration,

    /** Where a stream begins or goes on; undefined while the server has told nothing. */
    resumeCursor(): number | undefined {
      cursor ??= latest?.cursor;
      return cursor;
    },
    isLive: () => isLive,
    /** A stream has been opened: events come for as long as it lasts. */
    noteLive() {
      isLive = true;
    },
    async untilEnd(stream: Promise<void>, signal: AbortSignal): Promise<void> {
      try {
        await stream;
      } finally {
        // A stream that was stopped may have a successor already.
        if (!signal.aborted) isLive = false;
      }
    },
    applyEvent(event: ThreadEvent) {
      // What the app itself tells has no place in the stream.
      if (event.seq !== undefined) cursor = Math.max(cursor ?? -1, event.seq);
      for (const events of recordings) events.push(event);
      if (event.type === 'thread.cleared') {
        historyEpoch += 1;
        leaveWindow();
      }
      const next = latest && withEvent(latest, event, freshFrom);
      if (next === latest) return;
      latest = next;
      drawing ??= setTimeout(draw, isTyping() ? DRAWING_PAUSE_TYPING_MS : DRAWING_PAUSE_MS);
    },

    /** For a snapshot that is loaded apart: it has to take in the events that come meanwhile. */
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
    /** The user has gone on: a jump that is still loading must not lead away. */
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

/** A snapshot that was loaded meanwhile can hold the event already: its text would come twice. */
const withEvent = (snapshot: ThreadSnapshot, event: ThreadEvent, freshFrom: number) =>
  (event.seq ?? Number.POSITIVE_INFINITY) <= (snapshot.cursor ?? -1)
    ? applyPastThreadEvent(snapshot, event, freshFrom)
    : applyMobileThreadEvent(snapshot, event);

/** The snapshot is reconciled before: it need not be compared once more. */
const isSameView = (one: ThreadView, other: ThreadView) =>
  one.snapshot === other.snapshot &&
  isSameValue({ ...one, snapshot: undefined }, { ...other, snapshot: undefined });

/** The conversation as this screen shows it, for as long as the screen lives. */
export function useThreadSnapshot(
  target: ThreadTarget,
  spaceId: string | null,
): [ThreadView, ThreadHistory] {
  const [history] = useState(() => createThreadHistory(target, spaceId));
  const view = useSyncExternalStore(history.subscribe, history.view);
  useEffect(() => history.open(), [history]);
  useEffect(() => subscribeResponseStreaming(history.redraw), [history]);
  return [view, history];
}
