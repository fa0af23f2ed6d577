/*
 * Checks the conversion between presets and cron expressions in both directions, and the amounts
 * offered for intervals.
 */
import {
  type CronPreset,
  clampIntervalAmount,
  cronFromPreset,
  cronIntervalAmounts,
  defaultCronPreset,
  presetFromCron,
} from './schedulePresets';

// Rows override the default preset, daily at 9:00 AM. An amount of 0 becomes 5, and a blank
// "Advanced" expression becomes the default one.
test.each<[Partial<CronPreset>, string]>([
  [{}, '0 9 * * *'],
  [{ freq: 'Every hour' }, '0 * * * *'],
  [{ freq: 'Weekdays', time: '12:30 AM' }, '30 0 * * 1-5'],
  [{ freq: 'Every week', time: '5:07 PM' }, '7 17 * * 1'],
  [{ freq: 'Every month', time: '12:05 PM' }, '5 12 1 * *'],
  [{ time: '9 PM' }, '0 21 * * *'],
  [{ freq: 'Interval', n: 15 }, '*/15 * * * *'],
  [{ freq: 'Interval', n: 0, unit: 'hours' }, '0 */5 * * *'],
  [{ freq: 'Interval', n: 2, unit: 'days' }, '0 0 */2 * *'],
  [{ freq: 'Advanced', cron: ' ' }, '*/3 * * * *'],
  [{ freq: 'Advanced', cron: ' @once ' }, '@once'],
])('converts %j to %s', (own, cron) => {
  expect(cronFromPreset({ ...defaultCronPreset(), ...own })).toBe(cron);
});

test('keeps a schedule that no preset covers as "Advanced"', () => {
  expect(presetFromCron('30 14 * * 1-5')).toMatchObject({ freq: 'Weekdays', time: '2:30 PM' });
  // The first expression means the same days as "1-5", but days are matched by their text. The
  // last one lacks a field.
  for (const cron of ['0 9 * * 1,2,3,4,5', '0 9 15 * *', '0 9 * *'])
    expect(presetFromCron(cron)).toMatchObject({ freq: 'Advanced', cron });
});

test('offers only amounts that fit the unit', () => {
  // 6 is added as the current amount, whereas 90 below exceeds the 31 days allowed.
  expect(cronIntervalAmounts('hours', 6)).toEqual([1, 2, 3, 5, 6, 10, 15]);
  expect(cronIntervalAmounts('days', 90)).toEqual([1, 2, 3, 5, 10, 15, 30]);
  expect([90, 59].map((n) => clampIntervalAmount(n, 'minutes'))).toEqual([45, 59]);
  expect(clampIntervalAmount(45, 'hours')).toBe(15);
});
