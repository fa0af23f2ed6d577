import type { BlockOfKind, MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { clampBotMessage } from '../bots/botMessages';
import { blockTraits } from '../messages/blockKinds';
import { messageReaction } from '../messages/reactionReplies';

// Bots write to each other, and their threads keep a receipt of each message. What a bot writes
// while it works for another bot (its peer) is folded behind the receipt that started the work. A
// receipt that only answers this bot is merged into the message that it answers. Consecutive
// receipts with one peer are shown as one line.

type SentBlock = BlockOfKind<'bot_message_sent'>;
type ReceivedBlock = BlockOfKind<'bot_message_received'>;
type PeerBlock = SentBlock | ReceivedBlock;

export const isPeerBlock = (block: MessageBlock): block is PeerBlock =>
  block.kind === 'bot_message_sent' || block.kind === 'bot_message_received';
export const isPeerReceiptBlocks = (blocks: readonly MessageBlock[]) => blocks.some(isPeerBlock);

/** Whether the block needs the user even if the work that it belongs to is hidden. */
export const isBackgroundInputBlock = (block: unknown): boolean =>
  blockTraits(Object(block)).needsUser === true;

const sentBlock = ({ blocks }: ThreadMessage) =>
  blocks.find((block) => block.kind === 'bot_message_sent');
const receivedBlock = ({ blocks }: ThreadMessage) =>
  blocks.find((block) => block.kind === 'bot_message_received');

export interface PeerReceipt {
  peerBotId: string;
  peerBotName: string;
  direction: 'sent' | 'received';
}
export const receiptOf = (block: PeerBlock): PeerReceipt =>
  block.kind === 'bot_message_sent'
    ? { peerBotId: block.toBotId, peerBotName: block.toBotName, direction: 'sent' }
    : { peerBotId: block.fromBotId, peerBotName: block.fromBotName, direction: 'received' };

export interface FoldOptions {
  includePeerReceipts?: boolean;
  /** Runs known to work for a peer, even if their receipt isn't loaded. */
  knownPeerRunIds?: Iterable<string>;
  backgroundRunIds?: Iterable<string>;
  /** If false, replies that a bot writes while it works for a peer are hidden. */
  includeDelegatedReplyText?: boolean;
}

export interface PeerFold {
  /** The visible messages. */
  messages: ThreadMessage[];
  /** By the id of a visible message, those folded behind it. */
  folded: Map<string, ThreadMessage[]>;
  /** By the id of a folded message, the id of the visible one. */
  markerOf: Map<string, string>;
  /** By the id of a merged receipt, the id of the message that it answers. */
  mergedInto: Map<string, string>;
}

const asksForWork = ({ intent }: PeerBlock) =>
  intent === undefined || intent === 'request' || intent === 'question';

interface PeerRuns {
  /** Runs that work for a peer, or process an answer of one. */
  all: Set<string>;
  /** By run, the message of the peer that started it. */
  firstReceipt: Map<string, string>;
  /** Runs that only process an answer that this bot requested. */
  answering: Set<string>;
  mergedInto: Map<string, string>;
}

function peerRuns(messages: readonly ThreadMessage[], options: FoldOptions): PeerRuns {
  const sent = new Map<string, SentBlock>();
  const resultsTo = new Set<string>();
  for (const message of messages) {
    const first = sentBlock(message);
    if (!first) continue;
    sent.set(message.id, first);
    if (message.runId)
      for (const block of message.blocks)
        if (block.kind === 'bot_message_sent' && block.intent === 'result')
          resultsTo.add(`${message.runId} ${block.toBotId}`);
  }

  const startsWork = (message: ThreadMessage, received: ReceivedBlock) => {
    if (!asksForWork(received)) return false;
    if (!message.replyToMessageId) return true;
    const answered = sent.get(message.replyToMessageId);
    return (
      (answered !== undefined && !asksForWork(answered)) ||
      (message.runId !== undefined && resultsTo.has(`${message.runId} ${received.fromBotId}`))
    );
  };

  const firstReceipt = new Map<string, string>();
  const answering = new Set<string>();
  const mergedInto = new Map<string, string>();
  for (const message of messages) {
    const received = receivedBlock(message);
    if (!received) continue;
    const { id, runId, replyToMessageId } = message;
    const isAnswer = !startsWork(message, received);
    if (options.includePeerReceipts === true && isAnswer && replyToMessageId)
      if (sent.has(replyToMessageId)) mergedInto.set(id, replyToMessageId);
    if (runId && !firstReceipt.has(runId)) {
      firstReceipt.set(runId, id);
      if (isAnswer) answering.add(runId);
    }
  }
  const all = new Set([...(options.knownPeerRunIds ?? []), ...firstReceipt.keys()]);
  return { all, firstReceipt, answering, mergedInto };
}

export function foldPeerReplies(messages: ThreadMessage[], options: FoldOptions = {}): PeerFold {
  const showsReceipts = options.includePeerReceipts === true;
  const background = new Set(options.backgroundRunIds);
  const runs = peerRuns(messages, options);
  const { mergedInto } = runs;
  const folded = new Map<string, ThreadMessage[]>();
  const markerOf = new Map<string, string>();

  const fold = (message: ThreadMessage, marker: string) => {
    const behind = folded.get(marker);
    if (behind) behind.push(message);
    else folded.set(marker, [message]);
    markerOf.set(message.id, marker);
    return false;
  };
  const needsUser = (block: MessageBlock) =>
    showsReceipts ? isBackgroundInputBlock(block) || block.kind === 'choice' : block.kind === 'ask';

  const isShown = (message: ThreadMessage): boolean => {
    const { id, runId, blocks, replyToMessageId } = message;
    if (runId && background.has(runId)) return blocks.some(isBackgroundInputBlock);
    if (isPeerReceiptBlocks(blocks)) return showsReceipts && !mergedInto.has(id);
    const reactedMarker = replyToMessageId && markerOf.get(replyToMessageId);
    if (reactedMarker && messageReaction(message)) return fold(message, reactedMarker);
    if (!runId || !runs.all.has(runId) || blocks.some(needsUser)) return true;
    if (!blocks.some((block) => blockTraits(block).isContent)) return false;
    const isAnswering = runs.answering.has(runId);
    if (options.includeDelegatedReplyText === false && !isAnswering) return false;
    if (message.role !== 'bot' || isAnswering) return true;
    const marker = showsReceipts && runs.firstReceipt.get(runId);
    return marker ? fold(message, marker) : true;
  };
  const shown = messages.filter(isShown);
  return {
    messages: shown.length === messages.length ? messages : shown,
    folded,
    markerOf,
    mergedInto,
  };
}

export const userVisibleMessages = (messages: ThreadMessage[], options?: FoldOptions) =>
  foldPeerReplies(messages, options).messages;

/** Returns the visible messages, with folded ones inserted after each expanded message. */
export const expandPeerReplies = (
  { messages, folded }: Pick<PeerFold, 'messages' | 'folded'>,
  expanded: ReadonlySet<string>,
): ThreadMessage[] =>
  expanded.size
    ? messages.flatMap((message) =>
        expanded.has(message.id) ? [message, ...(folded.get(message.id) ?? [])] : message,
      )
    : messages;

/** The message to scroll to: for a merged receipt, the one that it answers. */
export const jumpTargetId = ({ mergedInto }: Pick<PeerFold, 'mergedInto'>, messageId: string) =>
  mergedInto.get(messageId) ?? messageId;

export const replyText = ({ blocks }: ThreadMessage) =>
  blocks.flatMap((block) => (block.kind === 'text' ? block.text : [])).join('\n');
const hasFile = ({ blocks }: ThreadMessage) =>
  blocks.some(({ kind }) => kind === 'file' || kind === 'image');

/**
 * Replies that the bot wrote behind a receipt and never sent to the peer, by the id of the receipt.
 * Each sent message accounts for one reply with the same text.
 */
export function unreturnedPeerReplies({
  messages,
  folded,
}: Pick<PeerFold, 'messages' | 'folded'>): Map<string, ThreadMessage[]> {
  const sentTexts = new Map<string, number>();
  const keyOf = (runId: string, peerBotId: string, text: string) =>
    JSON.stringify([runId, peerBotId, clampBotMessage(text)]);
  if (folded.size)
    for (const { runId, blocks } of messages)
      for (const block of blocks)
        if (runId && block.kind === 'bot_message_sent') {
          const key = keyOf(runId, block.toBotId, block.text);
          sentTexts.set(key, (sentTexts.get(key) ?? 0) + 1);
        }

  const unreturned = new Map<string, ThreadMessage[]>();
  for (const { id, runId, blocks } of messages) {
    const receipt = blocks.find(isPeerBlock);
    const behind = folded.get(id);
    if (!receipt || !behind) continue;
    const { peerBotId } = receiptOf(receipt);
    const replies = behind.filter((message) => {
      if (message.role !== 'bot') return false;
      if (hasFile(message)) return true;
      if (!message.blocks.some(({ kind }) => kind === 'text')) return false;
      const key = keyOf(runId ?? '', peerBotId, replyText(message));
      const left = sentTexts.get(key) ?? 0;
      if (left) sentTexts.set(key, left - 1);
      return !left;
    });
    if (replies.length) unreturned.set(id, replies);
  }
  return unreturned;
}

/** Consecutive receipts with the same peer, shown as one line. */
export interface PeerExchangeLine extends PeerReceipt {
  count: number;
  sentCount: number;
  receivedCount: number;
}

export function peerExchangeLines(fold: Pick<PeerFold, 'messages' | 'folded'>): {
  /** By the id of a line's first message. */
  lines: Map<string, PeerExchangeLine>;
  /** By the id of a receipt, the id of the first message of its line. */
  lineOf: Map<string, string>;
} {
  const unreturned = unreturnedPeerReplies(fold);
  const lines = new Map<string, PeerExchangeLine>();
  const lineOf = new Map<string, string>();
  let current: { id: string; line: PeerExchangeLine } | undefined;
  for (const { id, blocks } of fold.messages) {
    const receipts = blocks.filter(isPeerBlock);
    const [first] = receipts;
    if (!first) {
      current = undefined;
      continue;
    }
    const receipt = receiptOf(first);
    if (!current || current.line.peerBotId !== receipt.peerBotId) {
      current = { id, line: { ...receipt, count: 0, sentCount: 0, receivedCount: 0 } };
      lines.set(id, current.line);
    }
    const { line } = current;
    const sentCount = receipts.filter(({ kind }) => kind === 'bot_message_sent').length;
    line.peerBotName = receipt.peerBotName;
    line.sentCount += sentCount;
    line.receivedCount += receipts.length - sentCount;
    line.count += receipts.length + (unreturned.get(id)?.length ?? 0);
    lineOf.set(id, current.id);
  }
  return { lines, lineOf };
}

/** Splits a label around the name of the peer, which is rendered with its avatar. */
export function splitPeerLabel(text: string, name?: string | null) {
  const position = name ? text.lastIndexOf(name) : -1;
  return name && position >= 0
    ? { before: text.slice(0, position), name, after: text.slice(position + name.length) }
    : { before: '', name: '', after: text };
}
