/*
 * Turns a run's status and its late start into translated labels. A status is looked up in a
 * table; a delay is first reduced to one unit and a count, and the unit then selects the template
 * that `t` fills with the count.
 */
import type { MessageKey, t as translate } from '@wemblix/i18n';
import type { RunStatus } from '@wemblix/schema/shared';

const STATUS_LABELS: Record<RunStatus, MessageKey> = {
  queued: 'Queued',
  leased: 'Starting',
  running: 'Running',
  waiting_input: 'Needs input',
  waiting_takeover: 'Needs takeover',
  completed: 'Done',
  failed: 'Failed',
  cancelled: 'Cancelled',
};

/** The localized status. A status added by a newer server is returned unchanged. */
export const activityStatusLabel = (status: string, t: typeof translate): string =>
  Object.hasOwn(STATUS_LABELS, status) ? t(STATUS_LABELS[status as RunStatus]) : status;

const MINUTE_MS = 60_000;

export interface RunLateness {
  unit: 'minutes' | 'hours' | 'days';
  count: number;
}

interface LateRun {
  lateSince?: string | null;
  startedAt?: string | null;
}

/**
 * The largest unit that fits is used and its remainder dropped: 1439 minutes are 23 hours, 1440
 * are 1 day. Without both times there is no lateness.
 */
export function routineRunLateness({ lateSince, startedAt }: LateRun): RunLateness | undefined {
  if (!lateSince || !startedAt) return undefined;
  const minutes = Math.floor((Date.parse(startedAt) - Date.parse(lateSince)) / MINUTE_MS);
  if (minutes < 60) return { unit: 'minutes', count: minutes };
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return { unit: 'hours', count: hours };
  return { unit: 'days', count: Math.floor(hours / 24) };
}

const LATE_LABELS: Record<RunLateness['unit'], MessageKey> = {
  minutes: 'Started {count}m late',
  hours: 'Started {count}h late',
  days: 'Started {count}d late',
};

export function routineRunLateLabel(run: LateRun, t: typeof translate): string | undefined {
  const late = routineRunLateness(run);
  // An undefined lateness is passed on, so a run that hasn't started gets no label.
  return late && t(LATE_LABELS[late.unit], { count: late.count });
}
