/*
 * Pins down which status may follow which, which messages join or overtake a run, and when waiting
 * work is reported or stopped. Most cases are tables whose last column is the expected result. The
 * activity tests date their runs relative to the current time, since age decides whether a queued
 * run needs attention.
 */
import { activityAttention, activitySections } from './activitySections';
import {
  assertTransition,
  canTransition,
  messageBypassesTakeoverWait,
  messageSteersRun,
} from './runStatus';
import { isAgedStuckWork, stuckWorkAction } from './stuckWork';

const HOUR = 3_600_000;
const ago = (hours: number) => new Date(Date.now() - hours * HOUR).toISOString();

// `constructor` is a property that plain objects inherit, so its row holds only because the lookup
// accepts own keys.
test.each([
  ['failed', 'queued', true],
  ['running', 'leased', true],
  ['waiting_input', 'running', false],
  ['queued', 'running', false],
  ['completed', 'queued', false],
  ['running', 'running', false],
  ['constructor', 'name', false],
])('transition from %s to %s is allowed: %s', (from, to, allowed) => {
  expect(canTransition(from, to)).toBe(allowed);
  if (!allowed)
    expect(() => assertTransition(from, to)).toThrow(`Illegal run transition ${from} -> ${to}`);
});

// A missing message trigger counts as conversational, so the last row steers. Origins matter only
// for a `messaging` run.
test.each([
  ['messaging', 'messaging', 'chat-1', 'chat-1', true],
  ['messaging', 'messaging', 'chat-1', 'chat-2', false],
  ['messaging', 'user', 'chat-1', 'chat-1', false],
  ['user', 'bot_message', null, null, false],
  ['webhook', 'user', null, null, false],
  ['user', undefined, null, null, true],
])('a %s run is steered by a %s message (origins %s and %s): %s', (run, message, a, b, steers) => {
  expect(messageSteersRun(run, message, a, b)).toBe(steers);
});

test('only background work lets messages bypass a takeover wait', () => {
  const waiting = { status: 'waiting_takeover', trigger: 'user' };
  expect(messageBypassesTakeoverWait(waiting)).toBe(false);
  expect(messageBypassesTakeoverWait(waiting, false)).toBe(true);
  expect(messageBypassesTakeoverWait({ ...waiting, trigger: 'routine' })).toBe(true);
  expect(messageBypassesTakeoverWait({ status: 'running', trigger: 'routine' }, false)).toBe(false);
});

// Limits are inclusive: 0.5 hours is exactly the 30 minutes of a takeover. An earlier notice
// suppresses a second one at 4 hours but not the expiry at 24.
test.each([
  ['waiting_takeover', 0.5, false, 'expire'],
  ['waiting_input', 4, false, 'notify'],
  ['waiting_input', 4, true, 'none'],
  ['queued', 24, true, 'expire'],
  ['queued', 3.9, false, 'none'],
])('%s for %d hours (notified: %s): %s', (status, hours, alreadyNotified, action) => {
  expect(stuckWorkAction({ status, ageMs: hours * HOUR, alreadyNotified })).toBe(action);
});

test('ignores an invalid date', () => {
  expect(isAgedStuckWork('queued', 'yesterday')).toBe(false);
});

test.each([
  ['completed', 0, true, 'unread'],
  ['failed', 0, true, 'needs_attention'],
  ['failed', 0, false, undefined],
  ['queued', 5, false, 'needs_attention'],
  ['running', 5, true, 'working'],
] as const)('a %s run of %d hours ago (unread: %s): %s', (status, hours, unread, attention) => {
  expect(activityAttention({ status, updatedAt: ago(hours) }, unread)).toBe(attention);
});

test('lists each chat once, by its most urgent run', () => {
  // A row with a group belongs to that group's chat, not to the bot's own.
  const row = (botId: string, status: 'running' | 'waiting_input' | 'completed', groupId = '') => ({
    botId,
    groupId: groupId || null,
    status,
    updatedAt: ago(0),
  });
  const chat = (id: string, unread = true) => ({ id, unread });
  // Kept in constants because each `row` call stamps its own time, which `toEqual` would compare.
  const waiting = row('mira', 'waiting_input');
  const working = row('otto', 'running');
  const seen = row('ana', 'completed');
  const sections = activitySections({
    active: [row('mira', 'running'), working, waiting],
    recent: [row('otto', 'completed'), seen, row('otto', 'completed', 'launch'), seen],
    bots: [chat('otto'), chat('ana', false), chat('eve')],
    groups: [chat('launch')],
  });
  // The finished run of `otto` is dropped because that chat is already under `working`, and the
  // one of `launch` because it is an unread group. Both rows of `ana` stay, since `recent` may
  // repeat a chat.
  expect(sections).toEqual({
    attention: [waiting],
    working: [working],
    unreadGroups: [chat('launch')],
    unreadBots: [chat('eve')],
    recent: [seen, seen],
  });
});
