import type { Run } from '@wemblix/schema/routines';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { speechFromBlocks } from './spokenBlocks';

export interface AutoSpeakInput {
  botId: string;
  /** The bot's replies are read aloud by themselves. */
  autoSpeak: boolean;
  /** A call has the device's sound: it speaks its replies itself. */
  isCalling: boolean;
  /** The conversation is in front. */
  focused: boolean;
  /** Its messages have come from the server. */
  snapshotReady: boolean;
  /** The last bot and message that were read, or counted as heard. */
  lastSpokenBotId?: string;
  lastSpokenMessageId?: string;
  runStatus?: Run['status'];
  messages: readonly ThreadMessage[];
}

export type AutoSpeakAction =
  | { action: 'wait' }
  /** Count the message as heard. */
  | { action: 'seed'; messageId?: string }
  | { action: 'speak'; messageId: string; text: string };

const AT_WORK: readonly AutoSpeakInput['runStatus'][] = ['running', 'queued', 'leased'];

/** Whether the newest reply is to be read aloud now. What was there before is never read. */
export function nextAutoSpeakAction(input: AutoSpeakInput): AutoSpeakAction {
  if (!input.snapshotReady) return { action: 'wait' };
  const newest = input.messages.findLast(({ role }) => role === 'bot');
  const heard = { action: 'seed', messageId: newest?.id } as const;
  if (input.lastSpokenBotId !== input.botId || !input.autoSpeak || input.isCalling) return heard;
  if (!input.focused || AT_WORK.includes(input.runStatus)) return { action: 'wait' };
  if (!newest || newest.id === input.lastSpokenMessageId) return { action: 'wait' };
  const text = speechFromBlocks(newest.blocks).trim();
  return text ? { action: 'speak', messageId: newest.id, text } : heard;
}
