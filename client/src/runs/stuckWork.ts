/*
 * Decides what happens to work that waits too long: first a notice, then a stop with a text that
 * fits its status. Ages are in milliseconds, and the caller passes them to `stuckWorkAction`
 * together with whether a notice was already sent. Nothing here stores state or changes a run.
 */
import type { RunStatus } from '@wemblix/schema/shared';
import { serverNow } from '../state';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** Statuses in which work can wait forever. */
export const STUCK_WORK_STATUSES = [
  'queued',
  'waiting_input',
  'waiting_takeover',
] as const satisfies readonly RunStatus[];
type StuckWorkStatus = (typeof STUCK_WORK_STATUSES)[number];

export const STUCK_WORK_NOTIFY_AFTER_MS = 4 * HOUR;
export const STUCK_WORK_EXPIRE_AFTER_MS = 24 * HOUR;
/** Shorter, since a waiting takeover blocks the computer. */
export const TAKEOVER_WAIT_EXPIRE_AFTER_MS = 30 * MINUTE;

export const STUCK_WORK_NOTICE = 'stuck';
/**
 * `runErrors.ts` uses these exact texts as lookup keys, so an error saved with a different wording
 * is not recognized there.
 */
export const STUCK_QUEUED_STOPPED = 'Stopped. This stayed queued without starting.';
export const STUCK_ANSWER_STOPPED = 'Stopped. This was still waiting for an answer.';
export const STUCK_SCREEN_STOPPED = 'Stopped. This was still waiting for you on the screen.';

/**
 * Also serves as the list of stuck statuses for `isStuckWorkStatus`.
 */
const STOPPED: Record<StuckWorkStatus, string> = {
  queued: STUCK_QUEUED_STOPPED,
  waiting_input: STUCK_ANSWER_STOPPED,
  waiting_takeover: STUCK_SCREEN_STOPPED,
};

export const isStuckWorkStatus = (status: string): status is StuckWorkStatus =>
  Object.hasOwn(STOPPED, status);

export const stuckWorkStatusMessage = (status: string): string | undefined =>
  isStuckWorkStatus(status) ? STOPPED[status] : undefined;
export const stuckWorkStatusMessages = (): string[] => Object.values(STOPPED);

/** A client nonce per item, so that the message is posted only once. */
export const stuckWorkExpiredNonce = (id: string) => `stuck-expired:${id}`;

const ageSince = (since: Date | string, now: number): number => {
  const time = typeof since === 'string' ? Date.parse(since) : since.getTime();
  // An unreadable date gives age 0 instead of NaN, so the work counts as new.
  return Number.isFinite(time) ? now - time : 0;
};
export const stuckWorkAgeMs = (since: Date | string, now: Date) => ageSince(since, now.getTime());

/**
 * A takeover expires after 30 minutes, long before a notice would be due at 4 hours.
 */
export const stuckWorkDueAfterMs = (status: string) =>
  status === 'waiting_takeover' ? TAKEOVER_WAIT_EXPIRE_AFTER_MS : STUCK_WORK_NOTIFY_AFTER_MS;

export function stuckWorkAction(work: {
  status: string;
  ageMs: number;
  alreadyNotified?: boolean;
}): 'expire' | 'notify' | 'none' {
  const expiresAfter =
    work.status === 'waiting_takeover' ? TAKEOVER_WAIT_EXPIRE_AFTER_MS : STUCK_WORK_EXPIRE_AFTER_MS;
  // Expiry is checked first, so work of 24 hours is stopped whether or not a notice was sent. At 5
  // hours, queued work gives `notify` once and `none` after that.
  if (work.ageMs >= expiresAfter) return 'expire';
  return work.ageMs >= STUCK_WORK_NOTIFY_AFTER_MS && !work.alreadyNotified ? 'notify' : 'none';
}

export const isAgedStuckWork = (
  status: string,
  updatedAt: Date | string,
  now = serverNow(),
): boolean => isStuckWorkStatus(status) && ageSince(updatedAt, now) >= STUCK_WORK_NOTIFY_AFTER_MS;
