import type { BotMessageIntent, MessageBlock } from '@wemblix/schema/thread';

import { truncatePlainText } from '../text/cutText';

// Messages between bots. The server limits their length and the length of chains of replies.

export const BOT_MESSAGE_MAX_LENGTH = 8000;
/** The maximum length of a chain of replies, unless `BOT_MESSAGE_MAX_HOPS` is set. */
export const DEFAULT_BOT_MESSAGE_MAX_HOPS = 6;

export function clampBotMessage(text: string): string {
  const trimmed = text.trim();
  return trimmed.length <= BOT_MESSAGE_MAX_LENGTH
    ? trimmed
    : `${truncatePlainText(trimmed, BOT_MESSAGE_MAX_LENGTH - 1).trimEnd()}…`;
}

/** Finds the addressed bot. An id takes precedence; a name must be unambiguous. */
export function resolveBotAddress<Bot extends { id: string; name: string }>(
  bots: readonly Bot[],
  address: { botId?: string; name?: string },
): Bot | undefined {
  const botId = address.botId?.trim();
  if (botId) return bots.find(({ id }) => id === botId);
  const wanted = address.name?.trim();
  if (!wanted) return undefined;
  const exact = bots.find(({ name }) => name === wanted);
  if (exact) return exact;
  const alike = bots.filter(({ name }) => name.toLowerCase() === wanted.toLowerCase());
  return alike.length === 1 ? alike[0] : undefined;
}

const isCount = (value: number) => Number.isInteger(value) && value >= 1;

export function botMessageMaxHops(): number {
  const limit = Number(globalThis.process?.env?.BOT_MESSAGE_MAX_HOPS?.trim());
  return isCount(limit) ? limit : DEFAULT_BOT_MESSAGE_MAX_HOPS;
}

export const nextBotMessageHop = (hop = 0): number => (isCount(hop) ? hop + 1 : 1);

export const botMessageHopExhausted = (hop: number): boolean => hop > botMessageMaxHops();

export const botMessageContext = (blocks: readonly MessageBlock[]) =>
  blocks.find((block) => block.kind === 'bot_message_received');

/** Whether the receiving bot may end its turn without a reply. */
export const botMessageAllowsSilence = (
  intent: BotMessageIntent | undefined,
  isAnswerWanted = false,
): boolean => intent === 'fyi' && !isAnswerWanted;
