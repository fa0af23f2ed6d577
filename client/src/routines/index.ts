export { createRoutineMentionBatcher } from './mentionLookup';
export {
  canToggleRoutine,
  deviceTimeZone,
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
  type CronIntervalUnit,
  type CronPreset,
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
  localizedClock,
  polishInterval,
  russianInterval,
  type SchedulePhrase,
} from './scheduleWording';
