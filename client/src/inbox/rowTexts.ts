import { dateLocaleForUi, type t as translate } from '@wemblix/i18n';
import { botNameWithRole, botRole } from '@wemblix/schema/bots';
import { plainTextFromMarkdown } from '../markdown';
import { isRunWorking } from '../runs';
import { clockTime, formatLocalDate, listSearch } from '../text';
import type { InboxBot, InboxGroup } from './inboxChats';

const DAY_MS = 86_400_000;
const PREVIEW_WORDS = 40;

const startOfDay = (moment: number | Date) => new Date(moment).setHours(0, 0, 0, 0);
const WEEKDAY = { weekday: 'long' } as const;
const DATE = { month: 'short', day: 'numeric' } as const;

/** Formats a time relative to `reference`: the time for today, else the weekday or the date. */
export function formatThreadTime(time: string, reference: number | Date = Date.now()): string {
  const moment = new Date(time);
  if (Number.isNaN(moment.getTime())) return '';
  // Rounded, since days with a daylight saving change don't have 24 hours.
  const days = Math.round((startOfDay(reference) - startOfDay(moment)) / DAY_MS);
  if (days <= 0) return clockTime(moment);
  const format = days < 7 ? WEEKDAY : DATE;
  return formatLocalDate(moment, dateLocaleForUi(), format);
}

/** The first words of a markdown text, as one line of plain text. */
export const previewSnippet = (markdown: string, maxWords = 12): string =>
  plainTextFromMarkdown(markdown).split(/\s+/).filter(Boolean).slice(0, maxWords).join(' ');

type SearchedChat = Parameters<typeof botRole>[0] & { name: string; preview: string };

/** The chats that match the query by the texts of their row: name, role and latest message. */
export const filterBots = <Chat extends SearchedChat>(
  chats: readonly Chat[],
  query: string,
  leaderLabel?: string,
): readonly Chat[] =>
  listSearch(chats, query, {
    text: (chat) => [chat.name, botRole(chat, leaderLabel), chat.preview],
  }).visible;

/** The texts in the row of a chat. */
export interface ChatRowTexts {
  preview: string;
  time: string;
  /** The text of the whole row for screen readers. */
  label: string;
}

const joined = (parts: readonly (string | false)[]) => parts.filter(Boolean).join(', ');

/** What the badges of a bot show, and whether its chat is unread. */
export const botStateText = (bot: InboxBot, t: typeof translate): string =>
  joined([
    !bot.pausedAt && isRunWorking(bot.status) && t('Working…'),
    !bot.notifyOnFinish && t('notifications silenced'),
    bot.unread && t('unread'),
  ]);

export function botRowTexts(
  bot: InboxBot,
  day: number,
  t: typeof translate,
): ChatRowTexts & { role?: string } {
  const preview = bot.pausedAt
    ? t('Paused')
    : previewSnippet(bot.preview, PREVIEW_WORDS) || t('No messages yet');
  const time = formatThreadTime(bot.updatedAt, day);
  const label = joined([botNameWithRole(bot, t('Leader')), botStateText(bot, t), time, preview]);
  return { role: botRole(bot, t('Leader')), preview, time, label };
}

export function groupRowTexts(group: InboxGroup, day: number, t: typeof translate): ChatRowTexts {
  const preview =
    previewSnippet(group.preview, PREVIEW_WORDS) ||
    group.members.map(({ name }) => name).join(', ');
  const time = formatThreadTime(group.updatedAt, day);
  return { preview, time, label: joined([group.name, group.unread && t('unread'), time, preview]) };
}
