/*
 * Checks how often a conversation is refetched, whether a response may replace the snapshot on
 * screen, whether an unchanged snapshot keeps its identity, and which bots count as composing.
 */
import type { ThreadSnapshot } from '@wemblix/schema/thread';
import { aMessage, aThread } from '../testing';
import {
  composingBotIds,
  mobileThreadRefreshResult,
  reconcileVisibleThreadSnapshot,
  threadRefreshDelayMs,
} from './refreshRules';

// A queued run counts as working and one in waiting_input doesn't, so the latter gets 60 seconds
// even with a live subscription.
test.each([
  ['running', { readOnly: true }, 750],
  ['waiting_input', { readOnly: true }, 5000],
  ['queued', { liveSubscribed: true }, 30_000],
  ['running', {}, 10_000],
  ['waiting_input', { liveSubscribed: true }, 60_000],
  [undefined, {}, 60_000],
])('run %s, %j: refetched after %i ms', (status, options, delay) => {
  expect(threadRefreshDelayMs(status, options)).toBe(delay);
});

const thread = (own: Partial<ThreadSnapshot>) => aThread({ cursor: 5, ...own });
const fetched = thread({});
/**
 * Epochs and generations match here, so each row below shows the effect of its own change. A
 * missing cursor counts as -1: the fetched cursor 5 is accepted over it, but not over 6.
 */
const view = {
  fetched,
  requestEpoch: 1,
  currentEpoch: 1,
  requestGeneration: 2,
  currentGeneration: 2,
};
test.each([
  ['nothing is on screen', {}, true],
  ['newer events were applied', { onScreen: thread({ cursor: 6 }) }, false],
  ['the snapshot on screen has no cursor', { onScreen: thread({ cursor: undefined }) }, true],
  [
    'another conversation is on screen',
    { onScreen: thread({ threadId: 'other', cursor: 9 }) },
    true,
  ],
  ['a newer refresh has started', { currentGeneration: 3 }, false],
  ['the conversation was cleared', { currentEpoch: 2 }, false],
])('a response is used if %s: %s', (_situation, changes, commit) => {
  expect(mobileThreadRefreshResult({ ...view, ...changes }).commit).toBe(commit);
});

test('a refresh that changes only the cursor returns the same snapshot', () => {
  const shown = thread({ messages: [aMessage()] });
  const same = thread({ cursor: 9, messages: [aMessage()] });
  // toBe compares identity, so an equal copy would fail.
  expect(reconcileVisibleThreadSnapshot(shown, same)).toBe(shown);
  const changed = { ...same, olderCursor: 3 };
  expect(reconcileVisibleThreadSnapshot(shown, changed)).toBe(changed);
});

test('composing bots exclude those that only report activity', () => {
  const live = (botId: string, text: string, activity?: true) =>
    aMessage({ id: `progress:${botId}`, botId, blocks: [{ kind: 'progress', text, activity }] });
  // The ids are out of order to show that the result is sorted.
  const messages = [live('b', 'Dear'), live('a', 'Hello'), live('c', 'Reading', true)];
  expect(composingBotIds(thread({ messages }))).toBe('a,b');
});
