/*
 * Runs one sequence of events through the projection and compares the ids and sub-agent states of
 * the resulting messages. The sequence covers clearing, replacement of live entries by a durable
 * message, and two runs side by side.
 */
import type { ProductEvent, ThreadMessage } from '@wemblix/schema/thread';
import { anEvent } from '../../src/testing';
import { projectMessages } from './projectMessages';

test('messages are built from all events of a thread', () => {
  const subagent = (agentId: string) => ({ agentId, name: 'Scout', task: 'Look' });
  const block = { kind: 'subagent', status: 'completed', ...subagent('a1') };
  const changes: (Partial<ProductEvent> & Pick<ProductEvent, 'type'>)[] = [
    { type: 'thread.message.created', payload: { messageId: 'old' } },
    { type: 'thread.cleared' },
    { type: 'thread.progress', payload: { delta: 'Let' } },
    { type: 'thread.subagent', payload: subagent('a1') },
    { type: 'thread.subagent', payload: subagent('a2') },
    { type: 'thread.message.created', payload: { messageId: 'm1', blocks: [block] } },
    { type: 'thread.subagent', payload: subagent('a1') },
    { type: 'thread.progress', runId: 'run-2', payload: { delta: 'Hi' } },
    { type: 'thread.progress', payload: { delta: 'Bye' } },
    { type: 'run.completed' },
  ];
  // The spread comes last, so a change can replace the default run, as the one for `run-2` does.
  const events = changes.map((change, seq) => anEvent({ runId: 'run-1', seq, ...change }));
  const summary = (messages: ThreadMessage[]) =>
    messages.map(({ id, blocks: [first] }) => [id, first?.kind === 'subagent' && first.status]);
  const expected = [
    ['m1', 'completed'],
    ['subagent:a2', 'failed'],
    ['progress:run-2', false],
  ];
  expect(summary(projectMessages(events))).toEqual(expected);
  // Here `run.completed` is cut off. The empty list of runs means that `run-1` isn't running, so
  // `a2` still ends as failed.
  expect(summary(projectMessages(events.slice(0, -1), []))[1]).toEqual(expected[1]);
});
