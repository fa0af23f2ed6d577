import type { ThreadMessage } from '@wemblix/schema/thread';
import { isLiveMessage } from '../chats/liveMessage';

/** How far the thread had been read when a visit to it began. */
export interface ReadBoundary {
  visit: number;
  seq?: number | null;
}

/** Keeps the first boundary of a visit, so that the divider doesn't move while the user reads. */
export function settleReadBoundary(
  current: ReadBoundary | null | undefined,
  visit: number,
  candidate: ReadBoundary,
): ReadBoundary | null | undefined {
  if (candidate.visit !== visit) return current;
  return current?.visit === visit ? current : candidate;
}

/** The message below the "New messages" divider; undefined if there is no divider. */
export function unreadDividerMessageId(
  messages: readonly ThreadMessage[],
  readSeq: number | null | undefined,
  olderCursor: number | null | undefined,
): string | undefined {
  if (typeof readSeq !== 'number') return undefined;
  const hasOlder = typeof olderCursor === 'number';
  if (hasOlder && olderCursor > readSeq + 1) return undefined;
  const position = messages.findIndex(
    (message) => message.role === 'bot' && message.seq > readSeq && !isLiveMessage(message),
  );
  return position === 0 && !hasOlder ? undefined : messages[position]?.id;
}

export const voiceChatHoldsMessage = (
  item: { messages: readonly Pick<ThreadMessage, 'id'>[] },
  messageId: string | null | undefined,
): boolean => Boolean(messageId) && item.messages.some(({ id }) => id === messageId);

export const canMarkMessageUnread = (message: Pick<ThreadMessage, 'id'>) => !isLiveMessage(message);

export interface ThreadScrollState {
  /** Scrolled away from the newest message. */
  detached: boolean;
  /** A message arrived while the list was detached. */
  unread: boolean;
}

export const reconcileThreadScrollState = <State extends ThreadScrollState>(
  previous: State,
  next: State,
): State =>
  previous.detached === next.detached && previous.unread === next.unread ? previous : next;
