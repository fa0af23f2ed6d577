/*
 * Extracts the messages that a bot exchanged with its peers from its thread, groups them by peer,
 * and loads a thread page by page. peerMessagesFrom reuses the folding of peerExchanges to find
 * replies that were never sent to the peer, and peerConversations depends on its ascending order.
 * loadPeerHistory calls neither of them: it returns one flat list in the form that both accept.
 */
import type { BlockOfKind, ThreadMessage, ThreadMessagePage } from '@wemblix/schema/thread';
import { requestDeadline, withAbort } from '../server/retry';
import {
  foldPeerReplies,
  isPeerBlock,
  type PeerReceipt,
  receiptOf,
  replyText,
  unreturnedPeerReplies,
} from './peerExchanges';

/** One message between two bots. */
export interface PeerMessage extends PeerReceipt {
  messageId: string;
  text: string;
  createdAt: string;
  /** The texts and files of a reply that was never sent to the peer. */
  blocks?: BlockOfKind<'text' | 'file' | 'image'>[];
}

export interface PeerConversation {
  peerBotId: string;
  peerBotName: string;
  messages: PeerMessage[];
  lastText: string;
  lastAt: string;
}

const byText = (one: string, other: string) => (one < other ? -1 : one > other ? 1 : 0);

export function peerMessagesFrom(messages: ThreadMessage[]): PeerMessage[] {
  const fold = foldPeerReplies(messages, { includePeerReceipts: true });
  const unreturned = unreturnedPeerReplies(fold);
  // By the id of an unreturned reply, the receipt of the peer message behind which it was folded.
  const answered = new Map<string, PeerReceipt>();
  for (const { id, blocks } of fold.messages) {
    const block = blocks.find(isPeerBlock);
    if (block?.kind === 'bot_message_received')
      for (const reply of unreturned.get(id) ?? []) answered.set(reply.id, receiptOf(block));
  }
  // Goes through the full list, not fold.messages, which lacks the folded replies and the merged
  // receipts.
  return messages
    .flatMap((message): PeerMessage[] => {
      const { id: messageId, createdAt, blocks } = message;
      const receipts = blocks
        .filter(isPeerBlock)
        .map((block) => ({ ...receiptOf(block), messageId, text: block.text, createdAt }));
      const peer = answered.get(messageId);
      if (!peer) return receipts;
      const content = blocks.filter(
        (block) => block.kind === 'text' || block.kind === 'file' || block.kind === 'image',
      );
      const text = replyText(message);
      // The receipt in peer has the direction 'received', which is overridden because the bot
      // wrote this reply itself.
      return [
        ...receipts,
        { ...peer, direction: 'sent', messageId, text, createdAt, blocks: content },
      ];
    })
    .sort((one, other) => byText(one.createdAt, other.createdAt));
}

/** The conversations of a bot with its peers, latest first. */
export function peerConversations(messages: ThreadMessage[]): PeerConversation[] {
  const conversations = new Map<string, PeerConversation>();
  for (const message of peerMessagesFrom(messages)) {
    const { peerBotId, peerBotName, text: lastText, createdAt: lastAt } = message;
    const earlier = conversations.get(peerBotId)?.messages ?? [];
    // This is the array already in the map, so it grows in place while the entry around it is
    // replaced. The latest message therefore sets the name, lastText and lastAt.
    earlier.push(message);
    conversations.set(peerBotId, { peerBotId, peerBotName, messages: earlier, lastText, lastAt });
  }
  return [...conversations.values()].sort((one, other) => byText(other.lastAt, one.lastAt));
}

export interface PeerHistoryOptions {
  signal?: AbortSignal;
  loadPage(
    cursor: number | undefined,
    signal: AbortSignal,
  ): Promise<Pick<ThreadMessagePage, 'messages' | 'olderCursor'>>;
  pageTimeoutMs?: number;
  totalTimeoutMs?: number;
}

/** Loads the whole history, oldest message first. Rejects if any page fails. */
export async function loadPeerHistory({
  signal,
  loadPage,
  pageTimeoutMs = 15_000,
  totalTimeoutMs = 60_000,
}: PeerHistoryOptions): Promise<ThreadMessage[]> {
  const total = requestDeadline(totalTimeoutMs, 'Peer history timed out.', signal);
  const pages: ThreadMessage[][] = [];
  try {
    let cursor: number | null | undefined;
    do {
      const page = requestDeadline(pageTimeoutMs, 'Peer history page timed out.', total.signal);
      try {
        // If the signal is already aborted, no request is started for this page.
        if (page.signal.aborted) throw page.signal.reason;
        const loaded = await withAbort(loadPage(cursor ?? undefined, page.signal), page.signal);
        pages.push(loaded.messages);
        cursor = loaded.olderCursor;
      } finally {
        page.dispose();
      }
    } while (typeof cursor === 'number');
  } finally {
    total.dispose();
  }
  // Each page loaded later is older. Pages [7, 8] and [5, 6] become [5, 6, 7, 8]; the order inside
  // a page is kept.
  return pages.reverse().flat();
}
