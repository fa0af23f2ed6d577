import {
  MESSAGE_REACTIONS,
  type MessageReaction,
  type ThreadMessage,
} from '@wemblix/schema/thread';

type MaybeReaction = Pick<ThreadMessage, 'role' | 'blocks' | 'replyToMessageId'>;

/** A reaction is a reply of the user that consists of one emoji. Undefined for other messages. */
export function messageReaction(message: MaybeReaction): MessageReaction | undefined {
  const [block, ...more] = message.blocks;
  if (message.role !== 'user' || !message.replyToMessageId) return undefined;
  if (block?.kind !== 'text' || more.length) return undefined;
  return MESSAGE_REACTIONS.find((reaction) => reaction === block.text);
}

export interface ReactionProjection<Message> {
  visibleMessages: readonly Message[];
  /** By message id, the count of each emoji, in the order of their first use. */
  reactions: Map<string, Map<MessageReaction, number>>;
}

/** Replaces reactions by counts on the messages that they answer, if those are loaded. */
export function projectMessageReactions<Message extends MaybeReaction & Pick<ThreadMessage, 'id'>>(
  messages: readonly Message[],
): ReactionProjection<Message> {
  const given = new Map<Message, MessageReaction>();
  const targets = new Set<string | undefined>();
  for (const message of messages) {
    const reaction = messageReaction(message);
    if (reaction) given.set(message, reaction);
    else targets.add(message.id);
  }
  const reactions: ReactionProjection<Message>['reactions'] = new Map();
  const visibleMessages = messages.filter((message) => {
    const { replyToMessageId: target } = message;
    const reaction = given.get(message);
    if (!reaction || !target || !targets.has(target)) return true;
    const counts = reactions.get(target) ?? new Map<MessageReaction, number>();
    reactions.set(target, counts.set(reaction, (counts.get(reaction) ?? 0) + 1));
    return false;
  });
  return { visibleMessages: reactions.size ? visibleMessages : messages, reactions };
}
