/*
 * Sorts chats and their runs into the sections of an activity list. One run is chosen for each
 * chat and classified by `activityAttention`; the result puts it in `attention` or `working` and
 * marks the chat as covered. The unread lists are filtered by the covered chats, so they can be
 * built only after that loop.
 */
import type { RunActivityRow } from '@wemblix/schema/routines';
import { isRunWaitingOnUser, isRunWorking } from './runStatus';
import { isAgedStuckWork } from './stuckWork';

type ActivityRow = Pick<RunActivityRow, 'botId' | 'groupId' | 'status' | 'updatedAt'>;
interface ActivityChat {
  id: string;
  unread: boolean;
}

export type ActivityAttention = 'needs_attention' | 'working' | 'unread';

/** Undefined once the run has ended and was read. */
export function activityAttention(
  row: Pick<ActivityRow, 'status' | 'updatedAt'>,
  unread = false,
): ActivityAttention | undefined {
  // Tested before the working status, so a run that has been stuck for long isn't shown as
  // working.
  if (isRunWaitingOnUser(row.status) || isAgedStuckWork(row.status, row.updatedAt))
    return 'needs_attention';
  if (isRunWorking(row.status)) return 'working';
  if (!unread) return undefined;
  // A failed run asks for attention only while its chat is unread.
  return row.status === 'failed' ? 'needs_attention' : 'unread';
}

/**
 * The prefix keeps a group and a bot with the same id apart in the shared map and sets.
 */
const groupKey = (id: string) => `group:${id}`;
const botKey = (id: string) => `bot:${id}`;
const chatKey = (row: ActivityRow) => (row.groupId ? groupKey(row.groupId) : botKey(row.botId));

export interface ActivitySections<Row, Bot, Group> {
  attention: Row[];
  working: Row[];
  unreadGroups: Group[];
  unreadBots: Bot[];
  recent: Row[];
}

/** Each chat is in one section only. `recent` can list a chat several times. */
export function activitySections<
  Row extends ActivityRow,
  Bot extends ActivityChat,
  Group extends ActivityChat,
>({
  active,
  recent,
  bots,
  groups,
}: {
  active: readonly Row[];
  recent: readonly Row[];
  bots: readonly Bot[];
  groups: readonly Group[];
}): ActivitySections<Row, Bot, Group> {
  const unreadBots = bots.filter((bot) => bot.unread);
  const unreadGroups = groups.filter((group) => group.unread);
  const unread = new Set([
    ...unreadBots.map((bot) => botKey(bot.id)),
    ...unreadGroups.map((group) => groupKey(group.id)),
  ]);

  // A chat with several runs is represented by the one that needs attention.
  const needingAttention = active.filter((row) => activityAttention(row) === 'needs_attention');
  // A Map keeps insertion order, so the sections follow the order of the rows below, with those
  // needing attention first.
  const firstOfChat = new Map<string, Row>();
  for (const row of [...needingAttention, ...active, ...recent])
    if (!firstOfChat.has(chatKey(row))) firstOfChat.set(chatKey(row), row);

  const attention: Row[] = [];
  const working: Row[] = [];
  const covered = new Set<string>();
  for (const [key, row] of firstOfChat) {
    const kind = activityAttention(row, unread.has(key));
    // A chat that is merely unread stays uncovered and is left to the unread lists.
    if (kind !== 'needs_attention' && kind !== 'working') continue;
    (kind === 'working' ? working : attention).push(row);
    covered.add(key);
  }
  return {
    attention,
    working,
    unreadGroups: unreadGroups.filter((group) => !covered.has(groupKey(group.id))),
    unreadBots: unreadBots.filter((bot) => !covered.has(botKey(bot.id))),
    recent: recent.filter((row) => !attention.includes(row) && !unread.has(chatKey(row))),
  };
}
