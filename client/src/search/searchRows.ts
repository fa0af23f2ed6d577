import type { t as translate } from '@wemblix/i18n';
import type { SearchHit, SearchHitKind } from '@wemblix/schema/thread';

import {
  chatRoute,
  filterBots,
  type InboxBot,
  type InboxGroup,
  type InboxSpace,
  previewSnippet,
} from '../inbox';
import { plainTextFromMarkdown } from '../markdown';
import { listSearch, truncatePlainText } from '../text';
import { dedupeSearchHits, searchHitListKey } from './searchMatches';

export interface SearchDestination {
  pathname: '/thread' | '/group-thread' | '/routine';
  params: Record<string, string>;
}

/** A search result: a local chat, or a hit from the server. */
export interface SearchRow {
  key: string;
  title: string;
  /** Computed lazily: the previews of all chats take too long for a key press. */
  readonly preview: string;
  label?: string;
  kind: SearchHitKind;
  bot?: InboxBot;
  group?: InboxGroup;
  /** The space to select before the destination opens. */
  spaceId?: string;
  destination: SearchDestination;
}

const PREVIEW_WORDS = 40;

/** Local chats that match the query, first those whose name does, followed by the server's other hits. */
export function searchSheetRows(
  spaces: readonly InboxSpace[],
  query: string,
  hits: readonly SearchHit[],
  t: typeof translate,
): SearchRow[] {
  const bots = spaces.flatMap((space) => space.bots).filter(({ archivedAt }) => !archivedAt);
  const groups = spaces.flatMap((space) => space.groups);
  const chats = [
    ...filterBots(bots, query, t('Leader')).map((bot) => botRow(bot, t)),
    ...filterBots(groups, query).map((group) => groupRow(group, t)),
  ];
  const named = listSearch(chats, query, { text: ({ title }) => [title] }).visible;
  const rows = [...new Set([...named, ...chats])];
  if (!query.trim()) return rows;

  const known = new Set(rows.map(({ key }) => key));
  for (const hit of dedupeSearchHits(hits)) {
    if (hit.kind === 'conversation' && known.has(chatKey(hit))) continue;
    const bot = bots.find(({ id }) => id === hit.botId);
    const group = groups.find(({ id }) => id === hit.groupId);
    rows.push({
      key: searchHitListKey(hit),
      title: hit.title,
      preview: searchHitRowPreview(hit),
      label: searchKindLabel(hit, t),
      kind: hit.kind,
      bot,
      group,
      spaceId: group?.spaceId || bot?.spaceId || undefined,
      destination: mobileSearchDestination(hit),
    });
  }
  return rows;
}

const chatKey = ({ botId, groupId }: Pick<SearchHit, 'botId' | 'groupId'>) =>
  groupId ? `group-${groupId}` : `bot-${botId}`;

const botRow = (bot: InboxBot, t: typeof translate): SearchRow => ({
  key: chatKey({ botId: bot.id }),
  title: bot.name,
  get preview() {
    return previewSnippet(bot.preview, PREVIEW_WORDS) || t('No messages yet');
  },
  label: t('Bot'),
  kind: 'conversation',
  bot,
  spaceId: bot.spaceId || undefined,
  destination: chatRoute({ kind: 'bot', bot }),
});

const groupRow = (group: InboxGroup, t: typeof translate): SearchRow => ({
  key: chatKey({ groupId: group.id }),
  title: group.name,
  get preview() {
    const members = group.members.map(({ name }) => name);
    return previewSnippet(group.preview, PREVIEW_WORDS) || members.join(', ');
  },
  label: t('Group'),
  kind: 'conversation',
  group,
  spaceId: group.spaceId || undefined,
  destination: chatRoute({ kind: 'group', group }),
});

/** Undefined for a kind added by a newer server. */
export function searchKindLabel(
  { kind, groupId }: Pick<SearchHit, 'kind' | 'groupId'>,
  t: typeof translate,
): string | undefined {
  switch (kind) {
    case 'conversation':
      return groupId ? t('Group') : t('Bot');
    case 'message':
      return t('Message');
    case 'file':
      return t('File');
    case 'link':
      return t('Link');
    case 'routine':
      return t('Routine');
  }
}

/** The message to scroll to. A chat found by its name opens at its last position. */
export const searchHitMessageId = ({ kind, messageId }: SearchHit): string | undefined =>
  kind === 'conversation' ? undefined : messageId;

export function mobileSearchDestination(hit: SearchHit): SearchDestination {
  const { botId = '', botName, groupId, groupName, title, routineId } = hit;
  if (routineId)
    return { pathname: '/routine', params: { botId, botName: botName ?? '', routineId } };
  const messageId = searchHitMessageId(hit);
  const message = messageId ? { messageId } : undefined;
  return groupId
    ? { pathname: '/group-thread', params: { groupId, name: groupName ?? title, ...message } }
    : { pathname: '/thread', params: { botId, name: botName ?? title, ...message } };
}

/** Limits the input of patterns that take quadratic time on malicious text. */
const MAX_SNIPPET = 4096;

/** Converts a snippet to plain text. It can end in the middle of an image's data URL. */
export const searchHitPreview = (snippet: string): string =>
  plainTextFromMarkdown(
    truncatePlainText(snippet, MAX_SNIPPET)
      .replace(/!\[[^\]]*\]\(\s*data:[^)]*$/i, ' ')
      .replace(/\bdata:[^),\s]*,[^\s)]*/gi, ' '),
  );

/** Prefixes the snippet with the chat's name, unless that is the title. */
export function searchHitRowPreview({ groupName, botName, title, snippet }: SearchHit): string {
  const name = groupName || botName || '';
  const text = searchHitPreview(snippet);
  if (!name || name === title) return text;
  return text ? `${name}: ${text}` : name;
}
