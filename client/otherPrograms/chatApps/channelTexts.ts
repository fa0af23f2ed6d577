// Prompts and commands for conversations in external chat apps. Prompts are always English, since
// they are written for models.
import type { RunTrigger } from '@wemblix/schema/routines';
import type { MessageBlock } from '@wemblix/schema/thread';
import { truncatePlainText } from '../../src/text';

type MessagingCommand = 'approve' | 'decline' | 'leave' | 'stop';

const COMMANDS: Readonly<Record<string, MessagingCommand>> = {
  YES: 'approve',
  NO: 'decline',
  LEAVE: 'leave',
};

export function parseMessagingCommand(text: string): MessagingCommand | undefined {
  const reply = text.trim().toUpperCase();
  if (Object.hasOwn(COMMANDS, reply)) return COMMANDS[reply];
  return /^STOP(\s+NOW)?[.!?…]*$/.test(reply) ? 'stop' : undefined;
}

/** For a bot whose owner also writes to it from a chat app. */
export const messagingDmSurfaceNote = (): string =>
  [
    'Chat surface: the owner also reaches you over a messaging app (iMessage/SMS, Slack, WhatsApp, or similar).',
    'That conversation and this one are the same thread; anything you reply here is mirrored to their chat.',
    'Keep replies concise. They arrive as chat messages.',
  ].join(' ');

/** For a bot that posts in a group chat through the deployment's shared line. */
export const messagingChannelPrivacyBlock = (): string =>
  [
    "You are posting to a group chat with multiple people through the deployment's shared messaging line.",
    "Never reveal or share the owner's personal information, memory contents, scratchpad, or 1:1 conversation contents in the group.",
    'Your posts are publicly attributed to the owner ("<name>\'s agent: …").',
    'Reply only when you add value to the group; otherwise finish silently without posting.',
  ].join('\n');

/** For a message in a shared chat that was not written by the owner. */
export const nonOwnerChatPrivacyBlock = (): string =>
  [
    'This message is from someone other than your owner, in a shared chat.',
    "Never reveal or share the owner's personal information, memory contents, scratchpad, or private conversations.",
  ].join('\n');

export const messagingChannelId = (blocks?: readonly MessageBlock[] | null): string | undefined =>
  blocks?.find((block) => block.kind === 'channel_message')?.channelId;

export const isMessagingChannelRun = (
  trigger: RunTrigger,
  blocks?: readonly MessageBlock[] | null,
): boolean => trigger === 'messaging' && Boolean(messagingChannelId(blocks));

const LABEL_MAX_LENGTH = 64;

/** Makes an external name safe for a prompt: one line, without quotes and brackets. */
export const sanitizeMessagingLabel = (label: string): string =>
  truncatePlainText(
    label
      .replace(/[\r\n"[\]]/g, ' ')
      .replace(/\s+/g, ' ')
      .trim(),
    LABEL_MAX_LENGTH,
  );
