/*
 * Checks the labels for run statuses and late starts in English.
 */
import { t } from '@wemblix/i18n';
import { activityStatusLabel, routineRunLateLabel } from '.';

test('shows an unknown status unchanged', () => {
  expect(activityStatusLabel('waiting_input', t)).toBe('Needs input');
  expect(activityStatusLabel('napping', t)).toBe('napping');
});

// Each step rounds down, so 30 s is 0 minutes, 90 minutes are 1 hour and 50 hours are 2 days.
test.each([
  [30, 'Started 0m late'],
  [90 * 60, 'Started 1h late'],
  [50 * 3600, 'Started 2d late'],
])('a run that started %s s late is labeled "%s"', (seconds, label) => {
  const lateSince = '2026-03-02T09:00:00.000Z';
  const startedAt = new Date(Date.parse(lateSince) + seconds * 1000).toISOString();
  expect(routineRunLateLabel({ lateSince, startedAt }, t)).toBe(label);
  expect(routineRunLateLabel({ lateSince, startedAt: null }, t)).toBeUndefined();
});
