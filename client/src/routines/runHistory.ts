import {
  ROUTINE_HISTORY_FIRST_PAGE_SIZE,
  ROUTINE_HISTORY_PAGE_SIZE,
  type RoutineHistory,
  type RoutineRun,
  type RoutineRunCursor,
} from '@wemblix/schema/routines';
import { formatLocalDate, inTwoDigits } from '../text';

export const routineHistoryPage = (routineId: string, cursor?: RoutineRunCursor | null) =>
  cursor
    ? { routineId, before: cursor, limit: ROUTINE_HISTORY_PAGE_SIZE }
    : { routineId, limit: ROUTINE_HISTORY_FIRST_PAGE_SIZE };

/** Removes duplicates: new runs can move others to a later page between two requests. */
export function mergeRoutineRunPages(pages: readonly RoutineHistory[]): RoutineRun[] {
  const runs = new Map<string, RoutineRun>();
  for (const run of pages.flatMap((page) => page.runs))
    if (!runs.has(run.id)) runs.set(run.id, run);
  return [...runs.values()];
}

/** The start time, or the creation time of a run that has not started. */
export const routineRunAt = ({ startedAt, createdAt }: RoutineRun): string =>
  startedAt ?? createdAt;

/** "Mar 2, 9:00 AM". Includes the year if it is not the current one. */
export function formatRoutineRunAt(run: RoutineRun, locale: string, now = new Date()): string {
  const at = new Date(routineRunAt(run));
  return formatLocalDate(at, locale, {
    month: 'short',
    day: 'numeric',
    year: at.getFullYear() === now.getFullYear() ? undefined : 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  });
}

export function routineRunDestination({ botId, groupId, messageId }: RoutineRun, botName?: string) {
  if (!messageId) return undefined;
  if (groupId) return { pathname: '/group-thread', params: { groupId, messageId } } as const;
  const params = { botId, messageId, ...(botName && { name: botName }) };
  return { pathname: '/thread', params } as const;
}

/** "250ms", "1.5s", "42s", "2m 05s" */
export function formatCompactDuration(ms: number | null | undefined): string | undefined {
  if (ms == null || !Number.isFinite(ms) || ms < 0) return undefined;
  if (ms < 1000) return `${Math.round(ms)}ms`;
  if (ms < 10_000) return `${Math.round(ms / 100) / 10}s`;
  const seconds = Math.round(ms / 1000);
  if (ms < 60_000) return `${seconds}s`;
  return `${Math.floor(seconds / 60)}m ${inTwoDigits(seconds % 60)}s`;
}
