import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { isLiveMessage } from '../chats/liveMessage';
import { type Fields, isRecord } from '../state/fields';

// A busy bot sends many events a second, and nearly all of them concern the last few messages of a
// thread that can hold thousands. What it takes to find those is worked out once for a list that
// comes from outside, and handed on from each list to the one that follows it.

interface Landmarks {
  /** Positions of the messages that an event may still change without naming them, in order. */
  unsettled: readonly number[];
  /** Every id in the list, and maybe more: lists that follow from one another share it. */
  ids: Set<string>;
}
const landmarksOf = new WeakMap<readonly ThreadMessage[], Landmarks>();

/** The blocks that an event brings. */
export const blocksOf = ({ blocks }: Fields): MessageBlock[] =>
  Array.isArray(blocks) ? blocks.filter((block) => isRecord(block) && 'kind' in block) : [];

/** A block may be anything at all in a message that reached us unchecked. */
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

/** What becomes of the message at a position: another in its place, or none. */
type MessageEdits = Map<number, ThreadMessage | undefined>;

/**
 * Edits live messages, and those that hold a running sub-agent or a cloud agent. `change` gives the
 * message itself to keep it, another to take its place, or none.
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

/** The list after the edits, with a message added at its end; the list itself when there are none. */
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

/** Puts a message in the place of the one with its id, or at the end. */
export function upsertMessageById(
  messages: ThreadMessage[],
  message: ThreadMessage,
): ThreadMessage[] {
  const position = positionOfMessage(messages, message.id);
  return position < 0
    ? withEdits(messages, new Map(), message)
    : withEdits(messages, new Map([[position, message]]));
}
