/*
 * Checks the wording of cron expressions in English and other languages. The first table calls
 * `formatCron` without labels and so gets English regardless of the active language. The second
 * one has to load and activate a language before `cronLabels` reads it, and English is restored
 * after each test.
 */
import { activateUiLocale, loadUiMessages, type UiLocale } from '@wemblix/i18n';
import {
  cronLabels,
  formatCron,
  localizedClock,
  polishInterval,
  russianInterval,
} from './scheduleWording';

test.each([
  ['@once', 'One-time'],
  ['0 * * * *', 'Every hour'],
  ['30 * * * *', 'Every hour at :30'],
  ['0 * * * 1', 'Cron 0 * * * 1'],
  ['*/15 * * * *', 'Every 15 minutes'],
  ['*/1 * * * *', 'Every 1 minute'],
  ['0 */6 * * *', 'Every 6 hours'],
  ['15 */6 * * *', 'Every 6 hours at :15'],
  ['15 */5 * * *', 'Cron 15 */5 * * *'],
  ['0 0 */2 * *', 'Every 2 days'],
  ['0 0 * * *', 'Every day at 12:00 AM'],
  [' 5  12 * * * ', 'Every day at 12:05 PM'],
  ['30 14 * * 1-5', 'Weekdays at 2:30 PM'],
  ['0 9 * * 1', 'Every Monday at 9:00 AM'],
  ['0 9 * * 0', 'Every Sunday at 9:00 AM'],
  ['0 9 * * 1,3,5', 'Every Monday, Wednesday and Friday at 9:00 AM'],
  ['0 9 * * 5-7', 'Friday to Sunday at 9:00 AM'],
  ['0 9 * * 6,0,1', 'Every Monday, Saturday and Sunday at 9:00 AM'],
  ['0 9 * * 6,0', 'Weekends at 9:00 AM'],
  ['0 9 * * 0-6', 'Every day at 9:00 AM'],
  ['0 9 22 * *', 'Monthly on the 22nd at 9:00 AM'],
  ['0 9 11 * *', 'Monthly on the 11th at 9:00 AM'],
  ['0 9 1 * 1', 'Cron 0 9 1 * 1'],
  ['0 9 * 5 *', 'Cron 0 9 * 5 *'],
  ['0 9 * * 5-1', 'Cron 0 9 * * 5-1'],
  ['', 'Cron */3 * * * *'],
])('formats %j as %j', (cron, text) => expect(formatCron(cron)).toBe(text));

afterEach(() => activateUiLocale('en'));
// An amount of 1 needs a phrase without the number, such as "Jede Minute".
test.each<[UiLocale, string, string]>([
  ['de', '*/1 * * * *', 'Jede Minute'],
  ['de', '0 */2 * * *', 'Alle 2 Stunden'],
  ['de', '30 14 * * 1-5', 'Montags bis freitags um 14:30'],
  ['nl', '0 */1 * * *', 'Elk uur'],
  ['nl', '0 9 * * 1-3', 'maandag t/m woensdag om 9:00'],
  ['es', '0 0 */1 * *', 'Todos los días'],
  ['pl', '*/1 * * * *', 'Co minutę'],
  ['ja', '30 14 * * 1,3,5', '毎週月曜日、水曜日、金曜日 14:30に'],
])('in the language "%s", formats %j as %j', async (locale, cron, text) => {
  await loadUiMessages(locale);
  activateUiLocale(locale);
  expect(formatCron(cron, cronLabels())).toBe(text);
});

// The Russian and Polish functions contain their own words, so no messages are loaded here.
test('inflects words and formats times in other languages', () => {
  const phrase = ({ lead, detail }: { lead: string; detail: string }) => `${lead} ${detail}`;
  expect(phrase(russianInterval(1, 'minutes'))).toBe('Каждую минуту');
  // 21 takes the same noun form as 1 but keeps its number and the plural "Каждые".
  expect(phrase(russianInterval(21, 'minutes'))).toBe('Каждые 21 минуту');
  expect(phrase(russianInterval(12, 'hours'))).toBe('Каждые 12 часов');
  expect(phrase(polishInterval(2, 'hours'))).toBe('Co 2 godziny');
  // 75 is not a valid minute, so the text comes back as it was.
  expect(localizedClock('9:75 AM', 'de')).toBe('9:75 AM');
  expect(localizedClock('12:05 AM', 'de')).toBe('0:05');
});
