import type { ProductEvent, ThreadSnapshot } from '@wemblix/schema/thread';
import { aMember, aMessage, anEvent, aRun, aThread } from '../testing';
import { applyMobileThreadEvent } from './applyThreadEvent';

const after = (thread: ThreadSnapshot, event: Partial<ProductEvent> & Pick<ProductEvent, 'type'>) =>
  applyMobileThreadEvent(thread, anEvent({ runId: 'run-1', seq: 9, ...event }));

const mira = aMember({ status: 'idle' });
const otto = aMember({ id: 'bot-otto', name: 'Otto', status: 'queued' });
const inGroup = (own: Partial<ThreadSnapshot>) =>
  aThread({ groupId: 'group-launch', members: [mira, otto], activeRuns: [], ...own });
const queued = aRun({ status: 'queued' });
const waiting = aRun({ status: 'waiting_input' });
const atComputer = aRun({ status: 'waiting_takeover' });
const other = aRun({ id: 'run-2', botId: 'bot-otto' });
const failed = aRun({ id: 'run-0', status: 'failed', error: 'No credit' });
const live = (runId = 'run-1') =>
  ({ id: `progress:${runId}`, role: 'bot', runId, blocks: [], createdAt: '' }) as never;
const hello = aMessage();

type Expected = Partial<ThreadSnapshot> & { statuses?: string[] };
test.each<[string, ThreadSnapshot, Parameters<typeof after>[1], Expected]>([
  [
    'a started run becomes current and keeps its known fields',
    inGroup({ activeRuns: [queued, other, aRun({ id: 'run-3', status: 'completed' })] }),
    { type: 'run.started' },
    { run: aRun(), activeRuns: [other, aRun()], statuses: ['running', 'queued'] },
  ],
  [
    'in a group, the error of another bot stays visible',
    inGroup({ run: failed, activeRuns: [queued] }),
    { type: 'run.started' },
    { run: failed, activeRuns: [aRun()] },
  ],
  [
    'in a chat with one bot, a new run replaces the error',
    aThread({ run: failed, activeRuns: [queued] }),
    { type: 'run.started' },
    { run: aRun() },
  ],
  [
    'a background run changes neither the run nor the members',
    inGroup({}),
    { type: 'run.started', payload: { trigger: 'media_background' } },
    { run: null, activeRuns: [], statuses: ['idle', 'queued'] },
  ],
  [
    'a run that waits for an answer loses its live message',
    inGroup({ run: aRun(), activeRuns: [aRun()], messages: [hello, live()] }),
    { type: 'run.waiting_input', payload: { userId: 'user-ada' } },
    {
      run: { ...waiting, userId: 'user-ada' },
      activeRuns: [{ ...waiting, userId: 'user-ada' }],
      messages: [hello],
      statuses: ['waiting_input', 'queued'],
    },
  ],
  [
    'an unlisted waiting run is appended after the one that already waits',
    inGroup({ run: { ...other, status: 'waiting_input' }, activeRuns: [other] }),
    { type: 'run.waiting_input' },
    {
      run: { ...other, status: 'waiting_input' },
      activeRuns: [other, { id: 'run-1', botId: 'bot-mira', status: 'waiting_input' } as never],
    },
  ],
  [
    'a takeover request frees the computer for the user',
    inGroup({ run: aRun(), activeRuns: [aRun()], computer: { busyBotName: 'Mira' } as never }),
    { type: 'computer.takeover.requested', payload: { userId: 'user-ada' } },
    { run: atComputer, activeRuns: [atComputer], computer: { busyBotName: null } as never },
  ],
  [
    'a released takeover queues the run again',
    inGroup({
      run: atComputer,
      activeRuns: [atComputer],
      members: [{ ...mira, status: 'running' }],
    }),
    { type: 'computer.takeover.released' },
    { run: queued, activeRuns: [queued], statuses: ['running'] },
  ],
  [
    'when a run ends, the next one becomes current',
    inGroup({ run: aRun(), activeRuns: [aRun(), other], messages: [live(), live('run-2')] }),
    { type: 'run.completed' },
    { run: other, activeRuns: [other], messages: [live('run-2')], statuses: ['idle', 'queued'] },
  ],
  [
    'a failed run shows its error even if another run was current',
    inGroup({ run: other, activeRuns: [other, aRun()] }),
    { type: 'run.failed', payload: { error: ` ${'x'.repeat(299)}😀 ` } },
    { run: aRun({ status: 'failed', error: `${'x'.repeat(299)}…` }), activeRuns: [other] },
  ],
  [
    'the errors of a model fallback are truncated one by one',
    aThread({ run: aRun() }),
    {
      type: 'run.failed',
      payload: {
        error: JSON.stringify({
          modelFallbackVersion: 1,
          primaryError: 'y'.repeat(301),
          backups: [{ provider: 'p', modelId: 'm', reason: 'No key', status: 'skipped' }],
        }),
      },
    },
    { run: expect.objectContaining({ error: expect.stringMatching(/y{300}….*No key/) }) },
  ],
  [
    'a cleared thread keeps its members',
    inGroup({ run: aRun(), activeRuns: [aRun()], messages: [hello], olderCursor: 1 }),
    { type: 'thread.cleared' },
    { messages: [], run: null, activeRuns: [], olderCursor: null, statuses: ['idle', 'queued'] },
  ],
])('%s', (_, thread, event, { statuses, ...expected }) => {
  const next = after(thread, event);
  expect(next).toMatchObject({ ...expected, cursor: 9 });
  if (statuses) expect(next.members?.map(({ status }) => status)).toEqual(statuses);
  expect(next.members?.[1]).toBe(thread.members?.[1]);
});

test('a message replaces the live ones, and an update keeps omitted fields', () => {
  const task = { agentId: 'a1', name: 'Scout', task: 'Look around' };
  const events = [
    { type: 'thread.progress', payload: { delta: 'Let me see' } },
    { type: 'thread.subagent', payload: { ...task, progress: 'Half' } },
    { type: 'thread.subagent', payload: { ...task, agentId: 'a2' } },
    { type: 'run.waiting_input', payload: {} },
  ] as const;
  const working = events.reduce(after, aThread({ messages: [hello], run: aRun() }));
  expect(working.messages.map(({ id }) => id)).toEqual([hello.id, 'subagent:a1', 'subagent:a2']);
  const stopped = { kind: 'subagent', ...task, status: 'failed', result: 'stopped' };
  expect(working.messages[1]?.blocks).toEqual([{ ...stopped, progress: 'Half' }]);

  const sent = after(working, {
    type: 'thread.message.created',
    createdAt: 'then',
    payload: { messageId: 'm1', seq: 7, callId: 'call', replyQuote: 'Hello', blocks: [stopped] },
  });
  const reply = {
    id: 'm1',
    threadId: hello.threadId,
    seq: 7,
    role: 'bot',
    botId: 'bot-mira',
    runId: 'run-1',
    callId: 'call',
    replyQuote: 'Hello',
    createdAt: 'then',
  };
  expect(sent.messages.map(({ id }) => id)).toEqual([hello.id, 'subagent:a2', 'm1']);
  expect(sent.messages[2]).toStrictEqual({ ...reply, blocks: [stopped] });

  const blocks = [{ kind: 'text', text: 'Done' }];
  const update = { type: 'thread.message.updated', payload: { messageId: 'm1', blocks } } as const;
  expect(after(sent, update).messages[2]).toStrictEqual({ ...reply, blocks });
  const unloaded = { ...update, payload: { messageId: 'm0', seq: 2, blocks } };
  expect(after({ ...sent, olderCursor: 3 }, unloaded).messages).toBe(sent.messages);
  // In the gap between an old page and the newest one.
  const between = { ...update, payload: { messageId: 'm0', seq: 6, blocks } };
  expect(after(sent, between).messages).toBe(sent.messages);
});

test('a cloud agent is updated in the message that shows it', () => {
  const agent = { kind: 'cloud_agent', agentId: 'c1', title: 'Fix', status: 'running', url: '' };
  const elsewhere = aMessage({ seq: 2, blocks: [{ ...agent, agentId: 'c2' } as never] });
  const thread = aThread({ messages: [aMessage({ blocks: [agent as never] }), elsewhere] });
  const payload = {
    agentId: 'c1',
    title: 'Fix',
    status: 'finished',
    url: 'https://ada:secret@agents.example/c1',
    prUrl: 'https://code.example/pr/1',
  };
  const { messages } = after(thread, { type: 'thread.cloud_agent', payload });
  expect(messages[0]?.blocks).toStrictEqual([
    { ...agent, status: 'finished', prUrl: payload.prUrl },
  ]);
  expect(messages[1]).toBe(elsewhere);
});

test('an event without changes returns the same snapshot', () => {
  const thread = inGroup({ run: waiting, activeRuns: [waiting], cursor: 9 });
  thread.members = [{ ...mira, status: 'waiting_input' }];
  for (const type of ['heartbeat', 'thread.meta', 'run.waiting_input'] as const)
    expect(after(thread, { type })).toBe(thread);
  expect(after(thread, { type: 'computer.takeover.released' })).toBe(thread);
  const background = { trigger: 'tickets' };
  expect(after(thread, { type: 'run.started', payload: background })).toBe(thread);
  expect(applyMobileThreadEvent(undefined, anEvent({ type: 'run.started' }))).toBeUndefined();
});
