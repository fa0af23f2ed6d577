import type { Run } from '@wemblix/schema/routines';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { speechFromBlocks } from './spokenBlocks';

export interface AutoSpeakInput {
  botId: string;
  /** Replies of the bot are read aloud automatically. */
  autoSpeak: boolean;
  /** A voice call uses the audio output, and reads its own replies. */
  isCalling: boolean;
  /** The screen of the conversation is focused. */
  focused: boolean;
  /** The messages were loaded from the server. */
  snapshotReady: boolean;
  /** The last message that was read aloud or skipped, and its bot. */
  lastSpokenBotId?: string;
  lastSpokenMessageId?: string;
  runStatus?: Run['status'];
  messages: readonly ThreadMessage[];
}

export type AutoSpeakAction =
  | { action: 'wait' }
  /** Marks the message as read without speaking. */
  | { action: 'seed'; messageId?: string }
  | { action: 'speak'; messageId: string; text: string };

const AT_WORK: readonly AutoSpeakInput['runStatus'][] = ['running', 'queued', 'leased'];

/** Decides whether to read the newest reply aloud. Messages that existed before are skipped. */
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
