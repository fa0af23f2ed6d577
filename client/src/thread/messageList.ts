import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { isLiveMessage } from '../chats/liveMessage';
import { type Fields, isRecord } from '../state/fields';

// A busy bot sends many events a second, and nearly all of them affect the last few messages of a
// thread that may contain thousands. The positions of these messages are computed once for each new
// list, and updated with every edit after that.

interface Landmarks {
  /** Positions, in order, of the messages that an event may change without naming their id. */
  unsettled: readonly number[];
  /** All ids in the list. Derived lists share the set, so it may include removed messages. */
  ids: Set<string>;
}
const landmarksOf = new WeakMap<readonly ThreadMessage[], Landmarks>();

/** Returns the blocks of an event, without malformed ones. */
export const blocksOf = ({ blocks }: Fields): MessageBlock[] =>
  Array.isArray(blocks) ? blocks.filter((block) => isRecord(block) && 'kind' in block) : [];

/** Responses aren't validated, so a block may be any value. */
export const isRunningSubagent = (block: MessageBlock | null | undefined) =>
  block?.kind === 'subagent' && block.status === 'running';

const isUnsettled = (message: ThreadMessage) =>
  isLiveMessage(message) ||
  message.blocks.some((block) => isRunningSubagent(block) || block?.kind === 'cloud_agent');

function landmarks(messages: readonly ThreadMessage[]): Landmarks {
  let found = landmarksOf.get(messages);
  if (!found) {
    const unsettled: number[] = [];
    messages.forEach((message, position) => {
      if (isUnsettled(message)) unsettled.push(position);
    });
    found = { unsettled, ids: new Set(messages.map(({ id }) => id)) };
    landmarksOf.set(messages, found);
  }
  return found;
}

export const positionOfMessage = (messages: readonly ThreadMessage[], id: string): number =>
  landmarks(messages).ids.has(id) ? messages.findLastIndex((message) => message.id === id) : -1;

const ascending = (one: number, other: number) => one - other;
const descending = (one: number, other: number) => other - one;

/** The replacement of the message at a position, or undefined to remove it. */
type MessageEdits = Map<number, ThreadMessage | undefined>;

/**
 * Edits live messages, and those with a running sub-agent or a cloud agent. `change` returns the
 * same message to keep it, a replacement, or undefined to remove it.
 */
export function editUnsettled(
  messages: readonly ThreadMessage[],
  change: (message: ThreadMessage) => ThreadMessage | undefined,
): MessageEdits {
  const edits: MessageEdits = new Map();
  for (const position of landmarks(messages).unsettled) {
    const message = messages[position]!;
    const changed = change(message);
    if (changed !== message) edits.set(position, changed);
  }
  return edits;
}

/** Applies the edits and appends a message. Returns the same list if there is nothing to do. */
export function withEdits(
  messages: ThreadMessage[],
  edits: MessageEdits,
  added?: ThreadMessage,
): ThreadMessage[] {
  if (!edits.size && !added) return messages;
  const { unsettled, ids } = landmarks(messages);
  const edited = messages.concat(added ? [added] : []);
  const open = unsettled.filter((position) => !edits.has(position));
  if (added) {
    ids.add(added.id);
    if (isUnsettled(added)) open.push(messages.length);
  }
  const removed: number[] = [];
  for (const [position, message] of edits) {
    if (!message) removed.push(position);
    else {
      edited[position] = message;
      if (isUnsettled(message)) open.push(position);
    }
  }
  for (const position of removed.sort(descending)) edited.splice(position, 1);
  const moved = (position: number) =>
    position - removed.filter((earlier) => earlier < position).length;
  landmarksOf.set(edited, { unsettled: open.map(moved).sort(ascending), ids });
  return edited;
}

/** Replaces the message with the same id, or appends it. */
export function upsertMessageById(
  messages: ThreadMessage[],
  message: ThreadMessage,
): ThreadMessage[] {
  const position = positionOfMessage(messages, message.id);
  return position < 0
    ? withEdits(messages, new Map(), message)
    : withEdits(messages, new Map([[position, message]]));
}
