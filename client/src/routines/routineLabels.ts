/*
 * Builds the texts that describe a routine: its schedules and triggers, its state and its time
 * zone. `scheduleText` covers the first group, and the status line and the row detail combine it
 * with `stateLabel`, one with the state first, the other with the state last. Parts that don't
 * apply stay falsy until `listed` drops them. The wording follows the language that is active at
 * the time of the call.
 */
import { getActiveUiLocale, t } from '@wemblix/i18n';
import type { Routine } from '@wemblix/schema/routines';
import { cronLabels, formatCron } from './scheduleWording';
import { resolvedZone } from './timeZones';

type Triggers = Pick<Routine, 'webhookEnabled' | 'githubEnabled' | 'messageProvider' | 'watch'>;

/** Labels are capitalized; only English puts capitals after a comma. */
const listed = (parts: readonly (string | false | undefined)[]): string =>
  parts.filter(Boolean).join(getActiveUiLocale() === 'en' ? ', ' : ' · ');

/**
 * Providers without a text of their own get the general label.
 */
function messageLabel(chatApp: string): string {
  if (chatApp === 'slack') return t('Slack message');
  return chatApp === 'teams' ? t('Teams message') : t('Message event');
}

const triggerLabels = ({ webhookEnabled, githubEnabled, messageProvider, watch }: Triggers) => [
  webhookEnabled && t('Webhook'),
  githubEnabled && t('Git event'),
  messageProvider ? messageLabel(messageProvider) : undefined,
  watch ? t('When something changes') : undefined,
];

function scheduleText(routine: Routine, zone?: string): string {
  const labels = cronLabels();
  const schedules = routine.crons.map((cron) => formatCron(cron, labels));
  const text = listed([...schedules, ...triggerLabels(routine)]);
  // Without schedules or triggers, the zone stands alone, as in "UTC" with no parentheses. If
  // there is no zone either, the empty text is dropped by `listed`.
  return text && zone ? `${text} (${zone})` : text || (zone ?? '');
}

function inactiveLabel({ objective, lastRunAt }: Routine): string {
  // Other kinds, such as "daily", are "Paused" even if they have run before.
  if (objective?.kind !== 'finite') return t('Paused');
  if (objective.status === 'completed') return t('Completed');
  if (objective.status === 'blocked') return t('Blocked');
  // A finite objective that is neither completed nor blocked counts as in progress once it has
  // run.
  return lastRunAt ? t('In progress') : t('Paused');
}

/** Undefined for an active routine that is on time. */
function stateLabel(routine: Routine): string | undefined {
  if (!routine.active) return inactiveLabel(routine);
  return routine.scheduleDelayed ? t('Schedule delayed') : undefined;
}

/** "Active, Weekdays at 9:00 AM (Europe/Berlin)" */
export const routineStatusLine = (routine: Routine): string =>
  listed([stateLabel(routine) ?? t('Active'), scheduleText(routine, routine.timezone)]);

/** "Weekdays at 9:00 AM, Paused". Includes the time zone if the device has another. */
export function routineRowDetail(routine: Routine, deviceZone: string | undefined): string {
  const { timezone } = routine;
  // If the device zone is unknown, the routine's zone is shown.
  const isDeviceZone = deviceZone !== undefined && zoneId(timezone) === zoneId(deviceZone);
  return listed([scheduleText(routine, isDeviceZone ? undefined : timezone), stateLabel(routine)]);
}

export const routineRowLabel = ({ name, active }: Routine): string =>
  active ? t('{name}, On', { name }) : t('{name}, Off', { name });

/** A completed objective can't be resumed. */
export const canToggleRoutine = ({ editable, objective }: Routine): boolean =>
  editable !== false && !(objective?.kind === 'finite' && objective.status === 'completed');

/** Resolves aliases, such as Asia/Calcutta for Asia/Kolkata. */
const zoneId = (timeZone: string): string => resolvedZone(timeZone) ?? timeZone;
