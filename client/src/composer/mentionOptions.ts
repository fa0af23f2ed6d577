import type { Bot, Group } from '@wemblix/schema/bots';
import type { Connection, ConnectionCatalogItem } from '@wemblix/schema/integrations';
import type { Routine } from '@wemblix/schema/routines';
import { composerMentionSpans } from '../markdown/mentionLinks';
import { type CronLabelSet, ENGLISH_CRON_LABELS, formatCron } from '../routines/scheduleWording';
import { displayName } from '../server/displayIdentity';
import { searchWords, UNSPACED } from '../text';
import type { ComposerMention, ComposerMentionBinding } from './mentionBindings';
import type { TextRange } from './textEdits';

// The options that are offered after "@", and how they are filtered.

export const ENGLISH_COMPOSER_MENTION_LABELS = {
  bot: 'Bot',
  group: 'Group',
  routine: 'Routine',
  everyone: 'Everyone in this group',
  connected: 'Connected',
  needsAuth: 'Needs auth',
};
export type ComposerMentionLabels = typeof ENGLISH_COMPOSER_MENTION_LABELS;

/** Queries that match "everyone", too. */
export const EVERYONE_MENTION_ALIASES = ['everyone', 'all', 'todos'] as const;

// Parsing the typed name

/** The range is replaced when a mention is picked. */
export interface ComposerMentionQuery extends TextRange {
  /** What was typed between the "@" and the caret. */
  query: string;
  /** The known name that contains the caret, in lower case. */
  name?: string;
}

const NON_LATIN_LETTER = String.raw`(?!\p{Script=Latin})[\p{L}\p{M}]`;
const TYPED_NAME = new RegExp(`(?:^|\\s|${UNSPACED})@((?:[\\w-]|${NON_LATIN_LETTER})*)$`, 'u');
/** Without other letters: in Japanese and Chinese, the next word may follow directly. */
const REST_OF_WORD = /^[\w-]*/;

export function composerMentionQuery(
  text: string,
  selectionStart = text.length,
  selectionEnd = selectionStart,
  targets: readonly { name: string }[] = [],
  bindings: readonly ComposerMentionBinding[] = [],
): ComposerMentionQuery | undefined {
  const caret = selectionStart;
  if (caret !== selectionEnd || caret < 0 || caret > text.length) return undefined;
  const before = text.slice(0, caret);
  if (!before.includes('@')) return undefined;

  const holdsCaret = ({ start, end }: TextRange) => start < caret && caret <= end;
  const binding = bindings.find(holdsCaret);
  if (binding) {
    const { start, end } = binding;
    return { start, end, query: text.slice(start + 1, caret) };
  }
  const span = composerMentionSpans(text, targets).find(holdsCaret);
  if (span) return { ...span, query: text.slice(span.start + 1, caret) };

  const query = TYPED_NAME.exec(before)?.[1];
  if (query === undefined) return undefined;
  const rest = REST_OF_WORD.exec(text.slice(caret))?.[0] ?? '';
  return { start: caret - query.length - 1, end: caret + rest.length, query };
}

// Filtering the options

/** 2 if a word of the name starts with the query, 1 for any other match, 0 for none. */
function scoreOf({ kind, name }: ComposerMention, typed: string): number {
  const words = searchWords(name);
  if (words.some((word) => word.startsWith(typed))) return 2;
  const isAlias =
    kind === 'everyone' && EVERYONE_MENTION_ALIASES.some((alias) => alias.startsWith(typed));
  return isAlias || words.join(' ').includes(typed) ? 1 : 0;
}

/** The targets that match every word of the query, best first. */
export function filterComposerMentionTargets(
  targets: readonly ComposerMention[],
  query: string,
): ComposerMention[] {
  const typed = searchWords(query);
  return targets
    .map((target) => ({ target, scores: typed.map((word) => scoreOf(target, word)) }))
    .filter(({ scores }) => !scores.includes(0))
    .map(({ target, scores }) => ({ target, score: scores.reduce((sum, each) => sum + each, 0) }))
    .sort((a, b) => b.score - a.score)
    .map(({ target }) => target);
}

// Connectors

/** An app that can be mentioned. It has no connection if it still needs a sign-in. */
export interface MentionConnector {
  id: string;
  name: string;
  authStatus: 'connected' | 'needs_auth';
  connectionId?: string;
}

/** The prefix of the ids of connectors that are in the catalog, but not connected. */
export const CATALOG_MENTION = 'catalog:';

const isSameText = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** The connected apps, followed by those of the catalog that need a sign-in. */
export function mentionConnectorsFrom(
  connections: readonly Pick<Connection, 'id' | 'provider' | 'displayName' | 'status'>[],
  catalog: readonly Pick<
    ConnectionCatalogItem,
    'connectorId' | 'slug' | 'name' | 'connected' | 'noAuth'
  >[],
): MentionConnector[] {
  const connected = connections.filter(({ status }) => status === 'connected');
  const isOffered = ({ slug, name }: { slug: string; name: string }) =>
    connected.some(
      (connection) =>
        isSameText(connection.provider, slug) || isSameText(connection.displayName, name),
    );
  return [
    ...connected.map(({ id, displayName: name }) => ({
      id,
      name,
      authStatus: 'connected' as const,
      connectionId: id,
    })),
    ...catalog
      .filter((item) => !item.connected && !item.noAuth && !isOffered(item))
      .map(({ connectorId, slug, name }) => ({
        id: `${CATALOG_MENTION}${connectorId}:${slug}`,
        name,
        authStatus: 'needs_auth' as const,
      })),
  ];
}

// Building the options

/** The schedules of a routine. `botName` distinguishes routines with the same name. */
export function routineScheduleSubtitle(
  crons: readonly string[],
  botName?: string | null,
  cronLabels: CronLabelSet = ENGLISH_CRON_LABELS,
): string {
  const schedule = crons.map((cron) => formatCron(cron, cronLabels)).join(', ');
  const bot = displayName(botName, '');
  return bot ? `${schedule} (${bot})` : schedule;
}

export interface ComposerMentionInput {
  /** Only names that start with it are included. */
  query: string;
  includeEveryone: boolean;
  /** The open group, which can't be mentioned in itself. */
  currentGroupId?: string;
  bots: readonly Pick<Bot, 'id' | 'name' | 'color' | 'avatarSet'>[];
  groups: readonly (Pick<Group, 'id' | 'name'> & Partial<Pick<Group, 'members'>>)[];
  routines: readonly (Pick<Routine, 'id' | 'name' | 'crons' | 'botId'> & { botName?: string })[];
  connectors: readonly MentionConnector[];
  cronLabels?: CronLabelSet;
  labels?: ComposerMentionLabels;
  limit?: number;
}

/** Everything that can be mentioned in a conversation, members of the open group first. */
export function buildComposerMentionOptions(input: ComposerMentionInput): ComposerMention[] {
  const { includeEveryone, cronLabels, labels = ENGLISH_COMPOSER_MENTION_LABELS } = input;
  const routines = input.routines.map((routine) => ({
    ...routine,
    name: displayName(routine.name, labels.routine),
  }));
  const countByName = new Map<string, number>();
  for (const { name } of routines) {
    const key = name.toLowerCase();
    countByName.set(key, (countByName.get(key) ?? 0) + 1);
  }

  const openGroup = input.groups.find(({ id }) => id === input.currentGroupId);
  const members = new Set(openGroup?.members?.map(({ botId }) => botId));
  const bots = [
    ...input.bots.filter(({ id }) => members.has(id)),
    ...input.bots.filter(({ id }) => !members.has(id)),
  ];

  const options: ComposerMention[] = [
    ...(includeEveryone ? [everyone(labels.everyone)] : []),
    ...bots.map(({ id, name, color, avatarSet }) => ({
      kind: 'bot' as const,
      id,
      name: displayName(name, labels.bot),
      subtitle: labels.bot,
      color,
      avatarSet,
    })),
    ...input.groups
      .filter(({ id }) => id !== input.currentGroupId)
      .map(({ id, name }) => ({
        kind: 'group' as const,
        id,
        name: displayName(name, labels.group),
        subtitle: labels.group,
      })),
    ...routines.map(({ id, name, crons, botId, botName }) => ({
      kind: 'routine' as const,
      id,
      name,
      botId,
      subtitle: routineScheduleSubtitle(
        crons,
        countByName.get(name.toLowerCase())! > 1 ? botName : null,
        cronLabels,
      ),
    })),
    ...input.connectors.map((connector) => ({
      kind: 'connector' as const,
      ...connector,
      subtitle: connector.authStatus === 'connected' ? labels.connected : labels.needsAuth,
    })),
  ];
  const typed = input.query.trim().toLowerCase();
  return options.filter(({ name }) => name.toLowerCase().startsWith(typed)).slice(0, input.limit);
}

const everyone = (subtitle: string): ComposerMention => ({
  kind: 'everyone',
  id: 'everyone',
  name: 'everyone',
  subtitle,
  color: '#85858A',
});
