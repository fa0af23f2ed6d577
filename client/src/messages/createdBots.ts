import type { BlockOfKind, MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { isProseBlock } from '../markdown/proseBlocks';

type ChildBotBlock = BlockOfKind<'child_bot'>;

const isCreatedBot = (block: MessageBlock): block is ChildBotBlock =>
  block.kind === 'child_bot' && block.status === 'created';

export interface BotMentionProjection<Message> {
  visibleMessages: readonly Message[];
  /** By the id of the receiving message, the bots whose creation it mentions. */
  mentions: Map<string, ChildBotBlock[]>;
  /** By the id of a folded message, the id of the receiving one. */
  foldedInto: Map<string, string>;
}

/** Folds messages that only announce new bots into the next message of the same bot. */
export function projectBotMentions<
  Message extends Pick<ThreadMessage, 'id' | 'role' | 'botId' | 'blocks'>,
>(messages: readonly Message[]): BotMentionProjection<Message> {
  const mentions = new Map<string, ChildBotBlock[]>();
  const foldedInto = new Map<string, string>();
  // Announcements of one bot since its last other message.
  let announcing: Message[] = [];
  for (const message of messages) {
    const isBot = message.role === 'bot';
    if (!isBot || message.botId !== announcing[0]?.botId) announcing = [];
    if (message.blocks.some(isProseBlock)) {
      const created = announcing.flatMap(({ blocks }) => blocks.filter(isCreatedBot));
      if (created.length) mentions.set(message.id, created);
      for (const { id } of announcing) foldedInto.set(id, message.id);
      announcing = [];
    } else if (isBot && message.blocks.length && message.blocks.every(isCreatedBot))
      announcing.push(message);
  }
  const visibleMessages = foldedInto.size
    ? messages.filter(({ id }) => !foldedInto.has(id))
    : messages;
  return { visibleMessages, mentions, foldedInto };
}
