import type { ThreadMessage } from '@wemblix/schema/thread';
import type { ThreadScrollState } from './readBoundary';

// The list of a conversation follows the newest message, unless the user has scrolled away to read.
// The list is inverted: its offset is the distance from the newest message.

/** The largest distance at which the list counts as scrolled to the end. */
export const NEAR_END = 80;

/** Whether the list scrolls to the newest message with an animation. */
export type FollowMode = 'smooth' | 'jump';

/** Identifies the end of the list. If it changes, something has arrived. */
export interface LatestRowKey {
  messageId?: string;
  /** Messages that haven't reached the server yet. */
  unsentKeys: readonly string[];
  /** This user wrote the message. */
  own: boolean;
}

export const latestThreadRowKey = (
  messageId?: string,
  unsentKeys: readonly string[] = [],
  own = false,
): LatestRowKey => ({ messageId, unsentKeys, own });

/** The last message that isn't folded behind another one. */
export const latestArrivalMessage = (
  messages: readonly ThreadMessage[],
  markerOf: ReadonlyMap<string, string>,
): ThreadMessage | undefined => messages.findLast(({ id }) => !markerOf.has(id));

/** Whether this user wrote the message. Other people and apps have the role "user", too. */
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

/**
 * Decides when the list scrolls. Its methods are called with the events of the list, and return how
 * to scroll to the newest message, or undefined to stay.
 */
export function createThreadScrollBehavior() {
  let state: ThreadScrollState = { detached: false, unread: false };
  let isLaidOut = false;
  let isContentJudged = false;
  let viewportHeight: number | undefined;
  let contentHeight: number | undefined;
  let distance = 0;
  let isDragging = false;
  /** From the first touch until the list stops moving. */
  let isUserScrolling = false;
  /** A message has arrived since then to which the list would have scrolled. */
  let hasMissedArrival = false;
  let latest: LatestRowKey | undefined;
  /** Set from sending a message until it appears. Meanwhile, the list always scrolls to the end. */
  let ownSend: FollowMode | undefined;

  function place(wanted: number): ThreadScrollState {
    // While the list scrolls to a sent message, its offset isn't the choice of the user.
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

  /** Nothing can scroll before the first layout; `onLayout` then returns the jump. */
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

/** Keeps one message in its position on screen while the rows around it are measured. */
export function createThreadJumpAnchor() {
  let targetId: string | undefined;
  /** The offset of its row; undefined until the row is laid out. */
  let rowTop: number | undefined;

  const begin = (messageId?: string) => {
    targetId = messageId;
    rowTop = undefined;
  };
  /** The offset at which the message is this far below the top. */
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
      // Rows report 0 before they are laid out; only the first row can really be there.
      if (top > 0 || index === 0) rowTop = top;
      return align(clearance);
    },
    /** Newer messages are loaded only after the target message is laid out. */
    blocksPaging: (isInWindow: boolean): boolean =>
      targetId !== undefined && isInWindow && rowTop === undefined,
  };
}
