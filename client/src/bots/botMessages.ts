import type { BotMessageIntent, MessageBlock } from '@wemblix/schema/thread';

import { truncatePlainText } from '../text/cutText';

// Bots write to each other. The server keeps such messages short, and chains of them too.

/** The longest message from one bot to another. */
export const BOT_MESSAGE_MAX_LENGTH = 8000;
/** The longest chain of answers, unless the server's environment sets another. */
export const DEFAULT_BOT_MESSAGE_MAX_HOPS = 6;

export function clampBotMessage(text: string): string {
  const trimmed = text.trim();
  return trimmed.length <= BOT_MESSAGE_MAX_LENGTH
    ? trimmed
    : `${truncatePlainText(trimmed, BOT_MESSAGE_MAX_LENGTH - 1).trimEnd()}…`;
}

/** The bot that another one means. An id decides alone; a name must not be ambiguous. */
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

/** The place in its chain of a message that answers another one. */
export const nextBotMessageHop = (hop = 0): number => (isCount(hop) ? hop + 1 : 1);

export const botMessageHopExhausted = (hop: number): boolean => hop > botMessageMaxHops();

/** What another bot has sent, if the message holds any of it. */
export const botMessageContext = (blocks: readonly MessageBlock[]) =>
  blocks.find((block) => block.kind === 'bot_message_received');

/** May the bot that gets the message say nothing? */
export const botMessageAllowsSilence = (
  intent: BotMessageIntent | undefined,
  isAnswerWanted = false,
): boolean => intent === 'fyi' && !isAnswerWanted;
