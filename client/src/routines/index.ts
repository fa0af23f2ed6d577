export { polishPluralCategory } from '@wemblix/i18n';
export { createRoutineMentionBatcher } from './mentionLookup';
export {
  canToggleRoutine,
  routineRowDetail,
  routineRowLabel,
  routineStatusLine,
} from './routineLabels';
export {
  formatCompactDuration,
  formatRoutineRunAt,
  mergeRoutineRunPages,
  routineHistoryPage,
  routineRunAt,
  routineRunDestination,
} from './runHistory';
export {
  CRON_FREQS,
  CRON_INTERVAL_MAX,
  type CronIntervalUnit,
  type CronPreset,
  clampIntervalAmount,
  cronFromPreset,
  cronIntervalAmounts,
  defaultCronPreset,
  ONCE_ROUTINE_CRON,
  presetFromCron,
} from './schedulePresets';
export {
  type CronLabelSet,
  cronLabels,
  describeCronPreset,
  ENGLISH_CRON_LABELS,
  formatCron,
  formatSchedule,
  localizedClock,
  polishInterval,
  russianInterval,
  russianIntervalUnit,
  russianPluralForm,
  type SchedulePhrase,
} from './scheduleWording';
export { deviceTimeZone } from './timeZones';
