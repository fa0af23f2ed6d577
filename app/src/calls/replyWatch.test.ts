/*
 * Tests `watchReplies` against a fake server: `rpc` returns a prepared snapshot, and `mockStream`
 * stands for the event stream. `watch` starts the watcher and records what its handlers receive as
 * lines in `heard`, so the tests compare both the content and the order of the calls. Events are
 * then sent by hand through `happen` and `reply`.
 */
import { aMessage, aRun, aThread } from '@wemblix/client/testing';
import type { MessageBlock, ProductEvent, ThreadSnapshot } from '@wemblix/schema/thread';

import { watchReplies } from './replyWatch';

/**
 * Jest moves `jest.mock` calls above the imports and lets their factories use outer variables only
 * if the names start with "mock".
 */
let mockSnapshot: ThreadSnapshot;
jest.mock('../server/procedureCall', () => ({ rpc: async () => mockSnapshot }));
const mockStream: { emit?: (event: ProductEvent) => void; cursors: number[]; end?: () => void } = {
  cursors: [],
};
jest.mock('../server/eventStream', () => ({
  subscribeThread(_target: object, cursor: number, listener: never) {
    mockStream.emit = listener;
    mockStream.cursors.push(cursor);
    // Stays pending like an open connection until a test calls `end`, which makes the watcher
    // subscribe again.
    return new Promise<void>((resolve) => {
      mockStream.end = resolve;
    });
  },
}));

beforeEach(() => void jest.useFakeTimers());
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

const says = (text: string): MessageBlock => ({ kind: 'text', text });
const question = aMessage({ seq: 1, callId: 'call', runId: 'run-1', blocks: [says('And now?')] });
const answer = aMessage({ seq: 2, role: 'bot', runId: 'run-1', blocks: [says('Now lunch.')] });

async function watch(snapshot: Partial<ThreadSnapshot>) {
  mockSnapshot = aThread({ run: null, ...snapshot });
  const heard: string[] = [];
  const stop = watchReplies(
    { botId: 'mira', callId: 'call' },
    {
      onReply: (_id, text) => heard.push(text),
      onRunEnded: (runId, outcome) => heard.push(`${runId} ${outcome}`),
      onCallEnded: ({ callId, farewell }) => heard.push(`${callId} ended: ${farewell}`),
    },
    async () => ({ apiBase: '', headers: {}, sessionGeneration: 0 }),
  );
  // Lets the snapshot load and the subscription begin; before that, `emit` is not set.
  await pass();
  let seq = 10;
  const happen = (type: string, payload: object = {}, runId = 'run-1') => {
    seq += 1;
    mockStream.emit!({ type, seq, runId, payload, botId: 'mira' } as unknown as ProductEvent);
  };
  // `seq` is read before `happen` raises it: the first reply is message "reply-10" with seq 10, in
  // an event with seq 11.
  const reply = (...blocks: MessageBlock[]) =>
    happen('thread.message.created', { messageId: `reply-${seq}`, role: 'bot', seq, blocks });
  return { heard, stop, happen, reply };
}

test('a reply is spoken when its run has ended, without tool activity', async () => {
  const { heard, happen, reply, stop } = await watch({
    messages: [question],
    run: aRun({ status: 'running' }),
  });
  reply({ kind: 'progress', text: 'Web search', activity: true }, says('Two meetings.'));
  expect(heard).toEqual([]);
  happen('run.completed');
  happen('heartbeat');
  expect(heard).toEqual(['Two meetings.', 'run-1 completed']);

  // The reply, the end of the run and the heartbeat had the numbers 11, 12 and 13, so the new
  // subscription must continue from 13.
  mockStream.end!();
  await pass(250);
  expect(mockStream.cursors.at(-1)).toBe(13);
  happen('thread.call.ended', { callId: 'call', farewell: 'Bye' });
  stop();
  happen('thread.call.ended', { callId: 'call', farewell: 'Bye' });
  expect(heard.slice(2)).toEqual(['call ended: Bye']);
});

test('an approval request is spoken once', async () => {
  const { heard, happen, reply } = await watch({
    messages: [question],
    run: aRun({ status: 'running' }),
  });
  const actions = ['allow', 'deny'].map((id) => ({ id, label: id }));
  reply({
    ...{ kind: 'ask', text: 'Pay it?', status: 'pending', approvalEffectId: 'e', actions },
  } as MessageBlock);
  // Both events make the watcher look for words again, but the request already counts as spoken.
  happen('run.waiting_input');
  happen('heartbeat');
  expect(heard).toEqual(['I need your OK for this. Should I go ahead?']);
});

test.each([
  ['a reply to the user’s last turn', [question, answer], ['Now lunch.', 'run-1 completed']],
  ['a run without a reply', [question], ['run-1 completed']],
  ['words of the bot before the first turn', [{ ...answer, callId: 'call' }], []],
])('handles what happened before the subscription: %s', async (_what, messages, expected) => {
  // No event is sent here: everything heard comes from the loaded snapshot.
  expect((await watch({ messages })).heard).toEqual(expected);
});
