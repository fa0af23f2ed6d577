import { truncatePlainText } from '../text/cutText';

/** The longest message from one bot to another. */
export const BOT_MESSAGE_MAX_LENGTH = 8000;

export function clampBotMessage(text: string): string {
  const trimmed = text.trim();
  return trimmed.length <= BOT_MESSAGE_MAX_LENGTH
    ? trimmed
    : `${truncatePlainText(trimmed, BOT_MESSAGE_MAX_LENGTH - 1).trimEnd()}…`;
}
