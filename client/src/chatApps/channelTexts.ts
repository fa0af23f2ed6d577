// For other programs: what a server needs when people reach a bot from a chat app. The prompts are for
// models, and in English whatever the user's language.
import type { RunTrigger } from '@wemblix/schema/routines';
import type { MessageBlock } from '@wemblix/schema/thread';
import { truncatePlainText } from '../text';

type MessagingCommand = 'approve' | 'decline' | 'leave' | 'stop';

const COMMANDS: Readonly<Record<string, MessagingCommand>> = {
  YES: 'approve',
  NO: 'decline',
  LEAVE: 'leave',
};

/** The command that a reply from a chat app stands for. */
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

/** For a bot that posts into a group chat through the line that all bots share. */
export const messagingChannelPrivacyBlock = (): string =>
  [
    "You are posting to a group chat with multiple people through the deployment's shared messaging line.",
    "Never reveal or share the owner's personal information, memory contents, scratchpad, or 1:1 conversation contents in the group.",
    'Your posts are publicly attributed to the owner ("<name>\'s agent: …").',
    'Reply only when you add value to the group; otherwise finish silently without posting.',
  ].join('\n');

/** For a message that somebody other than the owner wrote in a shared chat. */
export const nonOwnerChatPrivacyBlock = (): string =>
  [
    'This message is from someone other than your owner, in a shared chat.',
    "Never reveal or share the owner's personal information, memory contents, scratchpad, or private conversations.",
  ].join('\n');

/** The outside channel that a message came from. */
export const messagingChannelId = (blocks?: readonly MessageBlock[] | null): string | undefined =>
  blocks?.find((block) => block.kind === 'channel_message')?.channelId;

export const isMessagingChannelRun = (
  trigger: RunTrigger,
  blocks?: readonly MessageBlock[] | null,
): boolean => trigger === 'messaging' && Boolean(messagingChannelId(blocks));

const LABEL_MAX_LENGTH = 64;

/** A name from outside on one line, unable to open or close a part of an instruction. */
export const sanitizeMessagingLabel = (label: string): string =>
  truncatePlainText(
    label
      .replace(/[\r\n"[\]]/g, ' ')
      .replace(/\s+/g, ' ')
      .trim(),
    LABEL_MAX_LENGTH,
  );
