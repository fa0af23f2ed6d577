import type { ThreadMessage } from '@wemblix/schema/thread';
import type { ThreadScrollState } from './readBoundary';

// The list of a conversation keeps the newest message in view, unless its user has scrolled away to
// read. It is drawn upside down: its offset is the distance from the newest end.

/** This close to its end, a list counts as being there. */
export const NEAR_END = 80;

/** How the list goes to its newest end: with animation, or at once. */
export type FollowMode = 'smooth' | 'jump';

/** What the end of the list shows; a change tells what has arrived. */
export interface LatestRowKey {
  messageId?: string;
  /** Messages of this device that the server does not have yet. */
  unsentKeys: readonly string[];
  /** The user wrote the message. */
  own: boolean;
}

export const latestThreadRowKey = (
  messageId?: string,
  unsentKeys: readonly string[] = [],
  own = false,
): LatestRowKey => ({ messageId, unsentKeys, own });

/** The last message that stands in the list by itself, not folded behind another. */
export const latestArrivalMessage = (
  messages: readonly ThreadMessage[],
  markerOf: ReadonlyMap<string, string>,
): ThreadMessage | undefined => messages.findLast(({ id }) => !markerOf.has(id));

/** Did this user write it? Other people, other apps and other bots speak with the same role. */
export function isOwnThreadMessage(
  message: ThreadMessage | undefined,
  userId: string | undefined,
): boolean {
  if (message?.role !== 'user') return false;
  const { userId: author } = message as { userId?: string };
  if (author) return author === userId;
  return !message.blocks.some(
    ({ kind }) => kind === 'channel_message' || kind === 'bot_message_received',
  );
}

export type ThreadScrollBehavior = ReturnType<typeof createThreadScrollBehavior>;

/** Decides what the list does. It knows no list: it is told what happens, and answers with a mode. */
export function createThreadScrollBehavior() {
  let state: ThreadScrollState = { detached: false, unread: false };
  let isLaidOut = false;
  let isContentJudged = false;
  let viewportHeight: number | undefined;
  let contentHeight: number | undefined;
  let distance = 0;
  let isDragging = false;
  /** From the first touch until the list stands still. */
  let isUserScrolling = false;
  /** Something arrived meanwhile that the list would have followed. */
  let hasMissedArrival = false;
  let latest: LatestRowKey | undefined;
  /** The user has sent something: until it is there, the list goes to the end whatever happens. */
  let ownSend: FollowMode | undefined;

  function place(wanted: number): ThreadScrollState {
    // While the list is on its way to an own message, where it is says nothing about the user.
    if (ownSend) return state;
    const farthest =
      viewportHeight === undefined || contentHeight === undefined
        ? Number.POSITIVE_INFINITY
        : Math.max(0, contentHeight - viewportHeight);
    distance = Math.min(Math.max(0, wanted), farthest);
    const detached = distance > NEAR_END;
    state = { detached, unread: detached && (state.unread || hasMissedArrival) };
    return state;
  }

  function jumpToLatest(): FollowMode {
    distance = 0;
    state = { detached: false, unread: false };
    return 'smooth';
  }

  /** Before the first layout there is nothing to scroll; that layout then makes up for it. */
  const follow = (wasEmpty: boolean): FollowMode | undefined => {
    if (!wasEmpty) return 'smooth';
    return isLaidOut ? 'jump' : undefined;
  };

  return {
    state: () => state,
    isTrackingUserScroll: () => isUserScrolling,
    jumpToLatest,

    onUserScroll: place,
    onContentSizeChanged(height: number) {
      contentHeight = height;
      return place(distance);
    },
    onLayout(height?: number): FollowMode | undefined {
      isLaidOut = true;
      if (height !== undefined) {
        viewportHeight = height;
        place(distance);
      }
      return isContentJudged && !isUserScrolling && !state.detached ? 'jump' : undefined;
    },

    onOwnSend(): FollowMode {
      ownSend = state.detached ? 'jump' : 'smooth';
      isDragging = false;
      isUserScrolling = false;
      hasMissedArrival = false;
      jumpToLatest();
      return ownSend;
    },

    onContentChanged(next: LatestRowKey): FollowMode | undefined {
      const previous = latest;
      latest = next;
      isContentJudged = true;
      const before = previous?.unsentKeys ?? [];
      const isNewMessage = next.messageId !== previous?.messageId;
      const isNewSend = next.unsentKeys.some((key) => !before.includes(key));
      const hasSendLeft = before.some((key) => !next.unsentKeys.includes(key));

      const following = ownSend;
      if ((isNewMessage && next.own) || hasSendLeft) ownSend = undefined;
      if (!isNewMessage && !isNewSend) return undefined;
      const wasEmpty = !previous?.messageId && before.length === 0;
      if (!isNewMessage || next.own) {
        if (following) return following;
        return state.detached || isUserScrolling ? undefined : follow(wasEmpty);
      }
      if (isUserScrolling) hasMissedArrival = true;
      if (state.detached) state = { detached: true, unread: true };
      return state.detached || isUserScrolling ? undefined : follow(wasEmpty);
    },

    onUserDragStart() {
      ownSend = undefined;
      isDragging = true;
      isUserScrolling = true;
    },
    onUserDragEnd() {
      isDragging = false;
    },
    /** The list stands still again. */
    onUserMomentumEnd(): FollowMode | undefined {
      if (isDragging) return undefined;
      isUserScrolling = false;
      if (ownSend) return ownSend;
      const follows = hasMissedArrival && !state.detached;
      hasMissedArrival = false;
      return follows ? jumpToLatest() : undefined;
    },
    onProgrammaticScroll() {
      hasMissedArrival = false;
      isUserScrolling = isDragging;
    },
  };
}

export type ThreadJumpAnchor = ReturnType<typeof createThreadJumpAnchor>;

/** Holds one message in its place below the top of a list, while the rows around it take their size. */
export function createThreadJumpAnchor() {
  let targetId: string | undefined;
  /** Where its row begins; unknown until the row has its place. */
  let rowTop: number | undefined;

  const begin = (messageId?: string) => {
    targetId = messageId;
    rowTop = undefined;
  };
  /** The offset at which the message stands this far below the top. */
  const align = (clearance: number): number | undefined =>
    rowTop === undefined ? undefined : Math.max(0, rowTop - clearance);

  return {
    begin,
    release: () => begin(),
    targetId: () => targetId,
    holds: () => targetId !== undefined,
    align,
    onMessageLayout(messageId: string, top: number, index: number, clearance: number) {
      if (messageId !== targetId) return undefined;
      // A row reports 0 before it has its place: only the first one can really be there.
      if (top > 0 || index === 0) rowTop = top;
      return align(clearance);
    },
    /** Newer messages wait until the one that was jumped to has its place. */
    blocksPaging: (isInWindow: boolean): boolean =>
      targetId !== undefined && isInWindow && rowTop === undefined,
  };
}
