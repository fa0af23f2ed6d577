import type { BlockOfKind, MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { clampBotMessage } from '../bots/botMessages';
import { blockTraits } from '../messages/blockKinds';
import { messageReaction } from '../messages/reactionReplies';

// Bots write to each other, and their threads keep a receipt of each message. What a bot does because
// another asked it to is folded behind the receipt that started it; a receipt that only answers this
// bot is merged into the message that it answers; and receipts in a row with one peer read as one line.

type SentBlock = BlockOfKind<'bot_message_sent'>;
type ReceivedBlock = BlockOfKind<'bot_message_received'>;
type PeerBlock = SentBlock | ReceivedBlock;

export const isPeerBlock = (block: MessageBlock): block is PeerBlock =>
  block.kind === 'bot_message_sent' || block.kind === 'bot_message_received';
export const isPeerReceiptBlocks = (blocks: readonly MessageBlock[]) => blocks.some(isPeerBlock);

/** Does it need the user, though it comes from work that is not shown? */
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
  /** Runs known to work for a peer, though their receipt is not loaded. */
  knownPeerRunIds?: Iterable<string>;
  backgroundRunIds?: Iterable<string>;
  /** False hides what a bot says while it works for a peer. */
  includeDelegatedReplyText?: boolean;
}

export interface PeerFold {
  /** What is shown. */
  messages: ThreadMessage[];
  /** By the id of a shown message, those folded behind it. */
  folded: Map<string, ThreadMessage[]>;
  /** By the id of a folded message, that of the one it is folded behind. */
  markerOf: Map<string, string>;
  /** By the id of a merged receipt, that of the message it answers. */
  mergedInto: Map<string, string>;
}

const asksForWork = ({ intent }: PeerBlock) =>
  intent === undefined || intent === 'request' || intent === 'question';

interface PeerRuns {
  /** Every run that works for a peer, or answers one. */
  all: Set<string>;
  /** The message with which a peer started the run. */
  firstReceipt: Map<string, string>;
  /** Runs that only take in an answer which this bot had asked for. */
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

/** What is shown, with what is folded behind the expanded messages right after each. */
export const expandPeerReplies = (
  { messages, folded }: Pick<PeerFold, 'messages' | 'folded'>,
  expanded: ReadonlySet<string>,
): ThreadMessage[] =>
  expanded.size
    ? messages.flatMap((message) =>
        expanded.has(message.id) ? [message, ...(folded.get(message.id) ?? [])] : message,
      )
    : messages;

/** Where a jump to a message leads: a merged receipt is found in the message that it answers. */
export const jumpTargetId = ({ mergedInto }: Pick<PeerFold, 'mergedInto'>, messageId: string) =>
  mergedInto.get(messageId) ?? messageId;

export const replyText = ({ blocks }: ThreadMessage) =>
  blocks.flatMap((block) => (block.kind === 'text' ? block.text : [])).join('\n');
const hasFile = ({ blocks }: ThreadMessage) =>
  blocks.some(({ kind }) => kind === 'file' || kind === 'image');

/**
 * By the id of a receipt, the answers that the bot wrote behind it and never sent to the peer. A text
 * that it did send accounts for one answer of the same words.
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

/** Receipts in a row with the same peer, as one line. */
export interface PeerExchangeLine extends PeerReceipt {
  count: number;
  sentCount: number;
  receivedCount: number;
}

export function peerExchangeLines(fold: Pick<PeerFold, 'messages' | 'folded'>): {
  /** By the id of a line's first message. */
  lines: Map<string, PeerExchangeLine>;
  /** By the id of a receipt, that of the first message of its line. */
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

/** The label of a line around the peer's name, which is drawn with its avatar. */
export function splitPeerLabel(text: string, name?: string | null) {
  const position = name ? text.lastIndexOf(name) : -1;
  return name && position >= 0
    ? { before: text.slice(0, position), name, after: text.slice(position + name.length) }
    : { before: '', name: '', after: text };
}
