import * as v from 'valibot';
import { wholeNumber } from '../shared/fields';
import { isValidTimeZone } from '../shared/timeZones';

// Check-ins: the leader bot of a space acts by itself every so many minutes, within a daily window.

/** Minutes between two check-ins, in menu order; 0 is never. */
export const LEADER_PROACTIVE_INTERVALS = [15, 30, 60, 120, 240, 0] as const;
export const DEFAULT_LEADER_PROACTIVE_INTERVAL_MINUTES = 15;
export const DEFAULT_LEADER_PROACTIVE_START_HOUR = 8;
/** The first hour after the window. */
export const DEFAULT_LEADER_PROACTIVE_END_HOUR = 21;

export const ProactiveIntervalMinutesSchema = v.picklist(LEADER_PROACTIVE_INTERVALS);
export type ProactiveIntervalMinutes = v.InferInput<typeof ProactiveIntervalMinutesSchema>;

export const ProactiveHourSchema = wholeNumber(0, 23);

/** How bot records and inputs carry the check-ins; null and absent mean the default. @internal */
export const checkInFields = {
  proactiveIntervalMinutes: v.nullish(ProactiveIntervalMinutesSchema),
  proactiveStartHour: v.optional(ProactiveHourSchema),
  proactiveEndHour: v.optional(ProactiveHourSchema),
};

/** The `spawnKey` of a space's leader bot. */
export const BOT_LEADER_SPAWN_KEY = 'onboarding:first';

/** What the functions below read of a bot. */
interface BotTraits {
  name: string;
  role?: string | null | undefined;
  description?: string | null | undefined;
  spawnKey?: string | null | undefined;
  pausedAt?: string | null | undefined;
  canEdit?: boolean | undefined;
}

export const isLeaderBot = (bot: Pick<BotTraits, 'spawnKey'>) =>
  bot.spawnKey === BOT_LEADER_SPAWN_KEY;

export const effectiveProactiveIntervalMinutes = (
  bot: Pick<BotTraits, 'spawnKey'> & { proactiveIntervalMinutes?: number | null | undefined },
) =>
  isLeaderBot(bot)
    ? (bot.proactiveIntervalMinutes ?? DEFAULT_LEADER_PROACTIVE_INTERVAL_MINUTES)
    : 0;

export const effectiveProactiveWindow = (bot: {
  proactiveStartHour?: number | null | undefined;
  proactiveEndHour?: number | null | undefined;
}) => ({
  startHour: bot.proactiveStartHour ?? DEFAULT_LEADER_PROACTIVE_START_HOUR,
  endHour: bot.proactiveEndHour ?? DEFAULT_LEADER_PROACTIVE_END_HOUR,
});

function hourIn(timeZone: string, instant: Date) {
  if (!isValidTimeZone(timeZone)) return instant.getUTCHours();
  const hour = instant.toLocaleString('en-US', { timeZone, hour: '2-digit', hourCycle: 'h23' });
  // Some engines write midnight as 24.
  return Number(hour) % 24;
}

export function isWithinProactiveWindow(
  instant: Date,
  timeZone: string | null | undefined,
  startHour: number,
  endHour: number,
) {
  if (startHour === endHour) return true;
  const hour = hourIn(timeZone?.trim() || 'UTC', instant);
  return startHour < endHour
    ? hour >= startHour && hour < endHour
    : hour >= startHour || hour < endHour;
}

/** The leader can't be paused, but a paused bot can always be resumed. */
export const canTogglePause = (bot: Pick<BotTraits, 'canEdit' | 'pausedAt' | 'spawnKey'>) =>
  bot.canEdit !== false && (!!bot.pausedAt || !isLeaderBot(bot));

// Roles: a few words shown after a bot's name.

export const BOT_ROLE_SEPARATOR = ' – ';
export const BOT_ROLE_MAX_WORDS = 3;
/** In code points. */
export const BOT_ROLE_MAX_LENGTH = 32;

/** Where a description turns from what the bot is to what it does, in English and Spanish. */
const ROLE_CUT = /[:,(]| — | conectad| que /i;
const ROLE_END_MARKS = /[\s.,;:\-–—]+$/;

const collapsed = (text: string | null | undefined) => (text ?? '').replace(/\s+/g, ' ').trim();

/** Cuts a role while it is typed: a space at the end stays. */
export const limitBotRole = (text: string) =>
  [...text.replace(/\s+/g, ' ').trimStart().split(' ').slice(0, BOT_ROLE_MAX_WORDS).join(' ')]
    .slice(0, BOT_ROLE_MAX_LENGTH)
    .join('');

export function isBotRoleWithinLimit(text: string | null | undefined) {
  const role = collapsed(text);
  return limitBotRole(role) === role;
}

export const cleanBotRole = (text: string | null | undefined) => collapsed(text) || null;

/** A role from the first words of a description; may be empty. */
export function deriveBotRole(description: string | null | undefined) {
  const [start] = collapsed(description).split(ROLE_CUT, 1);
  const words = collapsed(start).split(' ').slice(0, BOT_ROLE_MAX_WORDS);
  while (words.length > 1 && [...words.join(' ')].length > BOT_ROLE_MAX_LENGTH) words.pop();
  return limitBotRole(words.join(' ')).replace(ROLE_END_MARKS, '');
}

export const botRoleFromJob = (job: string | null | undefined) =>
  (isBotRoleWithinLimit(job) ? collapsed(job) : deriveBotRole(job)) || null;

/** A bot's own role, else one from its description; the leader has none. */
export const resolveBotRole = (bot: Pick<BotTraits, 'role' | 'description' | 'spawnKey'>) =>
  isLeaderBot(bot) ? null : collapsed(bot.role) || deriveBotRole(bot.description) || null;

/** The role to show. The leader's is the caller's word for it. */
export const botRole = (bot: Pick<BotTraits, 'role' | 'spawnKey'>, leaderLabel?: string) =>
  isLeaderBot(bot) ? leaderLabel : collapsed(bot.role);

export function botNameWithRole(
  bot: Pick<BotTraits, 'name' | 'role' | 'spawnKey'>,
  leaderLabel?: string,
) {
  const role = botRole(bot, leaderLabel);
  return role ? bot.name + BOT_ROLE_SEPARATOR + role : bot.name;
}

/** What a search for bots looks through. */
export const botSearchText = (
  bot: Pick<BotTraits, 'name' | 'role' | 'description' | 'spawnKey'>,
  leaderLabel?: string,
) => [bot.name, botRole(bot, leaderLabel), collapsed(bot.description)].filter(Boolean).join(' ');

/** The special work area that a bot runs. */
export const BOT_WORKSPACES = [
  'video',
  'mail',
  'sales',
  'code',
  'design',
  'ads',
  'camera',
  'messaging',
] as const;
export const BotWorkspaceSchema = v.picklist(BOT_WORKSPACES);
export type BotWorkspace = v.InferInput<typeof BotWorkspaceSchema>;

export const parseBotWorkspace = (value: unknown) =>
  v.is(BotWorkspaceSchema, value) ? value : null;

/** How long a bot's replies are, shortest first. */
export const RESPONSE_STYLES = ['brief', 'normal', 'detailed'] as const;
export const ResponseStyleSchema = v.picklist(RESPONSE_STYLES);
export type ResponseStyle = v.InferInput<typeof ResponseStyleSchema>;
export const DEFAULT_RESPONSE_STYLE = 'normal';

export const parseResponseStyle = (value: unknown) =>
  v.is(ResponseStyleSchema, value) ? value : null;

/** The style of the first record, a bot, else of the second, its space. */
export const effectiveResponseStyle = (
  own?: { responseStyle?: unknown } | null,
  inherited?: { responseStyle?: unknown } | null,
): ResponseStyle =>
  parseResponseStyle(own?.responseStyle) ??
  parseResponseStyle(inherited?.responseStyle) ??
  DEFAULT_RESPONSE_STYLE;
