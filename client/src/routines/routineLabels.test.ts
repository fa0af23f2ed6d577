/*
 * Checks the texts and the switch rule of `routineLabels`, mostly on one weekday routine with a
 * webhook in Berlin. Each table row overrides some of its fields and is labeled for a device in
 * Berlin, so a zone appears only in rows that change it. The active language is shared state, so
 * it is set back to English after each test.
 */
import { activateUiLocale, loadUiMessages } from '@wemblix/i18n';
import type { Routine } from '@wemblix/schema/routines';
import { aRoutine } from '../testing';
import { canToggleRoutine, routineRowDetail, routineStatusLine } from './routineLabels';

const BERLIN = aRoutine({
  crons: ['0 9 * * 1-5'],
  webhookEnabled: true,
  timezone: 'Europe/Berlin',
});
/**
 * Without schedules, only the webhook and the state are left in the text.
 */
const objective = (own: Partial<NonNullable<Routine['objective']>>) => ({
  active: false,
  crons: [],
  objective: { kind: 'finite' as const, status: 'pending' as const, deadlineAt: null, ...own },
});
const lastRunAt = '2026-03-02T09:00:00.000Z';

// 'constructor' is also a property that plain objects inherit. It must get the general label, like
// other unknown providers.
test.each<[Partial<Routine>, string]>([
  [{}, 'Weekdays at 9:00 AM, Webhook'],
  [{ timezone: 'UTC' }, 'Weekdays at 9:00 AM, Webhook (UTC)'],
  [{ scheduleDelayed: true }, 'Weekdays at 9:00 AM, Webhook, Schedule delayed'],
  [{ crons: [], messageProvider: 'constructor' }, 'Webhook, Message event'],
  [{ crons: [], webhookEnabled: false, timezone: 'UTC' }, 'UTC'],
  [objective({}), 'Webhook, Paused'],
  [{ ...objective({}), lastRunAt }, 'Webhook, In progress'],
  [{ ...objective({ kind: 'daily' }), lastRunAt }, 'Webhook, Paused'],
  [objective({ status: 'completed' }), 'Webhook, Completed'],
])('labels %j on a device in Berlin as %j', (own, text) => {
  expect(routineRowDetail({ ...BERLIN, ...own }, 'Europe/Berlin')).toBe(text);
});

test('recognizes aliases of a time zone', () => {
  const routine = aRoutine({ timezone: 'Asia/Kolkata' });
  // Both names mean the same zone, so no "(Asia/Kolkata)" follows.
  expect(routineRowDetail(routine, 'Asia/Calcutta')).toBe('Weekdays at 8:00 AM');
});

test('the status line includes the time zone', () => {
  expect(routineStatusLine(BERLIN)).toBe('Active, Weekdays at 9:00 AM, Webhook (Europe/Berlin)');
});

afterEach(() => activateUiLocale('en'));
test('separates capitalized labels with a dot in other languages', async () => {
  await loadUiMessages('ru');
  activateUiLocale('ru');
  expect(routineStatusLine(aRoutine({ crons: ['0 8 * * *'], timezone: 'UTC' }))).toBe(
    'Активно · Каждый день в 8:00 (UTC)',
  );
});

test('disables the switch of completed and read-only routines', () => {
  expect(canToggleRoutine(BERLIN)).toBe(true);
  expect(canToggleRoutine({ ...BERLIN, editable: false })).toBe(false);
  expect(canToggleRoutine({ ...BERLIN, ...objective({ status: 'completed' }) })).toBe(false);
});
