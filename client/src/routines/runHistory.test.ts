/*
 * Checks how pages of runs are merged, where a run links to, and how its time and duration are
 * written. `aRoutineRun` supplies a completed run with neither a start time nor a message, so a
 * test sets only the fields it is about.
 */
import type { RoutineRun } from '@wemblix/schema/routines';
import {
  formatCompactDuration,
  formatRoutineRunAt,
  mergeRoutineRunPages,
  routineRunDestination,
} from './runHistory';

const aRoutineRun = (own: Partial<RoutineRun>): RoutineRun => ({
  id: 'run-1',
  botId: 'bot-otto',
  groupId: null,
  status: 'completed',
  error: null,
  createdAt: '2026-03-02T09:00:00.000Z',
  startedAt: null,
  lateSince: null,
  completedAt: null,
  messageId: null,
  ...own,
});

test('lists a run once if it moved to a later page', () => {
  const page = (...ids: string[]) => ({
    runs: ids.map((id) => aRoutineRun({ id })),
    nextCursor: null,
  });
  // Run 2 ends the first page and starts the second, but keeps its first place.
  const runs = mergeRoutineRunPages([page('3', '2'), page('2', '1')]);
  expect(runs.map(({ id }) => id)).toEqual(['3', '2', '1']);
});

test('links a run to its reply', () => {
  const reply = { messageId: 'message-1' };
  expect(routineRunDestination(aRoutineRun({}), 'Otto')).toBeUndefined();
  expect(routineRunDestination(aRoutineRun(reply), 'Otto')).toEqual({
    pathname: '/thread',
    params: { botId: 'bot-otto', name: 'Otto', ...reply },
  });
  expect(routineRunDestination(aRoutineRun({ ...reply, groupId: 'group-1' }))).toEqual({
    pathname: '/group-thread',
    params: { groupId: 'group-1', ...reply },
  });
});

test('includes the year if it is not the current one', () => {
  const title = (now: string) => formatRoutineRunAt(aRoutineRun({}), 'en-US', new Date(now));
  expect(title('2026-06-01')).not.toContain('2026');
  expect(title('2027-06-01')).toContain('2026');
});

// The unit is chosen before rounding: 999.6 is below 1000 and gives "1000ms", and 59,600 is below
// a minute and gives "60s".
test.each([
  [999.6, '1000ms'],
  [1000, '1s'],
  [1540, '1.5s'],
  [9960, '10s'],
  [59_600, '60s'],
  [65_000, '1m 05s'],
  [-1, undefined],
  [null, undefined],
])('formats %s ms as %s', (ms, text) => expect(formatCompactDuration(ms)).toBe(text));
