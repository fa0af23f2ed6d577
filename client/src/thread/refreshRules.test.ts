import type { ThreadSnapshot } from '@wemblix/schema/thread';
import { aMessage, aThread } from '../testing';
import {
  composingBotIds,
  mobileThreadRefreshResult,
  reconcileVisibleThreadSnapshot,
  threadRefreshDelayMs,
} from './refreshRules';

test.each([
  ['running', { readOnly: true }, 750],
  ['waiting_input', { readOnly: true }, 5000],
  ['queued', { liveSubscribed: true }, 30_000],
  ['running', {}, 10_000],
  ['waiting_input', { liveSubscribed: true }, 60_000],
  [undefined, {}, 60_000],
])('work that is %s, %j: loaded again after %i ms', (status, options, delay) => {
  expect(threadRefreshDelayMs(status, options)).toBe(delay);
});

const thread = (own: Partial<ThreadSnapshot>) => aThread({ cursor: 5, ...own });
const fetched = thread({});
const view = {
  fetched,
  requestEpoch: 1,
  currentEpoch: 1,
  requestGeneration: 2,
  currentGeneration: 2,
};
test.each([
  ['nothing is on screen', {}, true],
  ['events have gone further', { onScreen: thread({ cursor: 6 }) }, false],
  ['a copy without a cursor is on screen', { onScreen: thread({ cursor: undefined }) }, true],
  ['another conversation is', { onScreen: thread({ threadId: 'other', cursor: 9 }) }, true],
  ['a newer refresh has begun', { currentGeneration: 3 }, false],
  ['the conversation was cleared', { currentEpoch: 2 }, false],
])('an answer when %s: shown %s', (_situation, changes, commit) => {
  expect(mobileThreadRefreshResult({ ...view, ...changes }).commit).toBe(commit);
});

test('a refresh with nothing new but its cursor draws nothing again', () => {
  const shown = thread({ messages: [aMessage()] });
  const same = thread({ cursor: 9, messages: [aMessage()] });
  expect(reconcileVisibleThreadSnapshot(shown, same)).toBe(shown);
  const changed = { ...same, olderCursor: 3 };
  expect(reconcileVisibleThreadSnapshot(shown, changed)).toBe(changed);
});

test('the bots that write a reply, whatever else they do', () => {
  const live = (botId: string, text: string, activity?: true) =>
    aMessage({ id: `progress:${botId}`, botId, blocks: [{ kind: 'progress', text, activity }] });
  const messages = [live('b', 'Dear'), live('a', 'Hello'), live('c', 'Reading', true)];
  expect(composingBotIds(thread({ messages }))).toBe('a,b');
});
