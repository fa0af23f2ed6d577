import { getActiveUiLocale, t } from '@wemblix/i18n';
import type { Routine } from '@wemblix/schema/routines';
import { cronLabels, formatCron } from './scheduleWording';
import { resolvedZone } from './timeZones';

/** What starts a routine, but for its schedule and its zone. */
type Triggers = Pick<Routine, 'webhookEnabled' | 'githubEnabled' | 'messageProvider' | 'watch'>;

/** Their capitals stand behind a comma in English only. */
const listed = (parts: readonly (string | false | undefined)[]): string =>
  parts.filter(Boolean).join(getActiveUiLocale() === 'en' ? ', ' : ' · ');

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

/** When it runs, with the name of its zone where that must be told. */
function scheduleText(routine: Routine, zone?: string): string {
  const labels = cronLabels();
  const schedules = routine.crons.map((cron) => formatCron(cron, labels));
  const text = listed([...schedules, ...triggerLabels(routine)]);
  return text && zone ? `${text} (${zone})` : text || (zone ?? '');
}

function inactiveLabel({ objective, lastRunAt }: Routine): string {
  if (objective?.kind !== 'finite') return t('Paused');
  if (objective.status === 'completed') return t('Completed');
  if (objective.status === 'blocked') return t('Blocked');
  return lastRunAt ? t('In progress') : t('Paused');
}

/** What is remarkable about its state: nothing when it is on and on time. */
function stateLabel(routine: Routine): string | undefined {
  if (!routine.active) return inactiveLabel(routine);
  return routine.scheduleDelayed ? t('Schedule delayed') : undefined;
}

/** "Active, Weekdays at 9:00 AM (Europe/Berlin)" */
export const routineStatusLine = (routine: Routine): string =>
  listed([stateLabel(routine) ?? t('Active'), scheduleText(routine, routine.timezone)]);

/** "Weekdays at 9:00 AM, Paused"; its zone is told where the device has another. */
export function routineRowDetail(routine: Routine, deviceZone: string | undefined): string {
  const { timezone } = routine;
  const isDeviceZone = deviceZone !== undefined && zoneId(timezone) === zoneId(deviceZone);
  return listed([scheduleText(routine, isDeviceZone ? undefined : timezone), stateLabel(routine)]);
}

/** For screen readers. */
export const routineRowLabel = ({ name, active }: Routine): string =>
  active ? t('{name}, On', { name }) : t('{name}, Off', { name });

/** Once reached, an objective is not taken up again. */
export const canToggleRoutine = ({ editable, objective }: Routine): boolean =>
  editable !== false && !(objective?.kind === 'finite' && objective.status === 'completed');

/** Some zones have two names, such as Asia/Kolkata and Asia/Calcutta; the platform settles on one. */
const zoneId = (timeZone: string): string => resolvedZone(timeZone) ?? timeZone;
