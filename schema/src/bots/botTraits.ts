import * as v from 'valibot';
import { wholeNumber } from '../shared/fields';
import { isValidTimeZone } from '../shared/timeZones';

// Check-ins: the leader bot of a space works on its own at regular intervals, during certain hours.

/** Interval in minutes, in menu order; 0 disables check-ins. */
export const LEADER_PROACTIVE_INTERVALS = [15, 30, 60, 120, 240, 0] as const;
export const DEFAULT_LEADER_PROACTIVE_INTERVAL_MINUTES = 15;
export const DEFAULT_LEADER_PROACTIVE_START_HOUR = 8;
/** Exclusive. */
export const DEFAULT_LEADER_PROACTIVE_END_HOUR = 21;

export const ProactiveIntervalMinutesSchema = v.picklist(LEADER_PROACTIVE_INTERVALS);
export type ProactiveIntervalMinutes = v.InferInput<typeof ProactiveIntervalMinutesSchema>;

export const ProactiveHourSchema = wholeNumber(0, 23);

/** Fields of bot records and inputs. Null and absent values use the default. @internal */
export const checkInFields = {
  proactiveIntervalMinutes: v.nullish(ProactiveIntervalMinutesSchema),
  proactiveStartHour: v.optional(ProactiveHourSchema),
  proactiveEndHour: v.optional(ProactiveHourSchema),
};

/** `spawnKey` of the leader bot of a space. */
export const BOT_LEADER_SPAWN_KEY = 'onboarding:first';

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
  // Some JavaScript engines format midnight as 24.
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

/** The leader can't be paused. A paused bot can always be resumed. */
export const canTogglePause = (bot: Pick<BotTraits, 'canEdit' | 'pausedAt' | 'spawnKey'>) =>
  bot.canEdit !== false && (!!bot.pausedAt || !isLeaderBot(bot));

// Roles: a short description shown after the name of a bot.

export const BOT_ROLE_SEPARATOR = ' – ';
export const BOT_ROLE_MAX_WORDS = 3;
/** Counted in code points. */
export const BOT_ROLE_MAX_LENGTH = 32;

/** Text in a description after which the role ends, in English and Spanish. */
const ROLE_CUT = /[:,(]| — | conectad| que /i;
const ROLE_END_MARKS = /[\s.,;:\-–—]+$/;

const collapsed = (text: string | null | undefined) => (text ?? '').replace(/\s+/g, ' ').trim();

/** Limits a role while typing, which requires keeping a trailing space. */
export const limitBotRole = (text: string) =>
  [...text.replace(/\s+/g, ' ').trimStart().split(' ').slice(0, BOT_ROLE_MAX_WORDS).join(' ')]
    .slice(0, BOT_ROLE_MAX_LENGTH)
    .join('');

export function isBotRoleWithinLimit(text: string | null | undefined) {
  const role = collapsed(text);
  return limitBotRole(role) === role;
}

export const cleanBotRole = (text: string | null | undefined) => collapsed(text) || null;

/** Derives a role from the beginning of a description. May return an empty string. */
export function deriveBotRole(description: string | null | undefined) {
  const [start] = collapsed(description).split(ROLE_CUT, 1);
  const words = collapsed(start).split(' ').slice(0, BOT_ROLE_MAX_WORDS);
  while (words.length > 1 && [...words.join(' ')].length > BOT_ROLE_MAX_LENGTH) words.pop();
  return limitBotRole(words.join(' ')).replace(ROLE_END_MARKS, '');
}

export const botRoleFromJob = (job: string | null | undefined) =>
  (isBotRoleWithinLimit(job) ? collapsed(job) : deriveBotRole(job)) || null;

/** The bot's role, or one derived from its description. The leader has none. */
export const resolveBotRole = (bot: Pick<BotTraits, 'role' | 'description' | 'spawnKey'>) =>
  isLeaderBot(bot) ? null : collapsed(bot.role) || deriveBotRole(bot.description) || null;

/** The role to display. For the leader, it is the given label. */
export const botRole = (bot: Pick<BotTraits, 'role' | 'spawnKey'>, leaderLabel?: string) =>
  isLeaderBot(bot) ? leaderLabel : collapsed(bot.role);

export function botNameWithRole(
  bot: Pick<BotTraits, 'name' | 'role' | 'spawnKey'>,
  leaderLabel?: string,
) {
  const role = botRole(bot, leaderLabel);
  return role ? bot.name + BOT_ROLE_SEPARATOR + role : bot.name;
}

/** Searchable text of a bot. */
export const botSearchText = (
  bot: Pick<BotTraits, 'name' | 'role' | 'description' | 'spawnKey'>,
  leaderLabel?: string,
) => [bot.name, botRole(bot, leaderLabel), collapsed(bot.description)].filter(Boolean).join(' ');

/** Specialized work areas of bots. */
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

/** Length of a bot's replies, shortest first. */
export const RESPONSE_STYLES = ['brief', 'normal', 'detailed'] as const;
export const ResponseStyleSchema = v.picklist(RESPONSE_STYLES);
export type ResponseStyle = v.InferInput<typeof ResponseStyleSchema>;
export const DEFAULT_RESPONSE_STYLE = 'normal';

export const parseResponseStyle = (value: unknown) =>
  v.is(ResponseStyleSchema, value) ? value : null;

/** The style of the bot, or else of its space. */
export const effectiveResponseStyle = (
  own?: { responseStyle?: unknown } | null,
  inherited?: { responseStyle?: unknown } | null,
): ResponseStyle =>
  parseResponseStyle(own?.responseStyle) ??
  parseResponseStyle(inherited?.responseStyle) ??
  DEFAULT_RESPONSE_STYLE;
