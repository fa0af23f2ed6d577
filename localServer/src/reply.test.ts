/*
 * Checks that a client which applies streamed events to a snapshot arrives at the same thread as
 * the server, and that answers, failures and stops leave the right messages behind. A fresh server
 * and a signed-in client are shared through `server` and `client` and replaced before each test.
 * Most tests go through `followReply`: it holds the bots, sends a text, takes a snapshot, releases
 * the bots and folds the events into that snapshot. The snapshot has to come before the release,
 * because its cursor marks where the stream begins.
 */
import { applyMobileThreadEvent, isLiveMessage } from '@wemblix/client/thread';
import type { ThreadTargetInput } from '@wemblix/schema/contract';
import type { Run } from '@wemblix/schema/routines';
import type { ProductEvent, ThreadSnapshot } from '@wemblix/schema/thread';
import { type LocalServer, startLocalServer } from '.';
import { signedInClient, type TestClient } from './testClient';

const MIRA = { botId: 'bot-mira' };
let server: LocalServer;
let client: TestClient;
let refused: jest.SpyInstance;
beforeEach(async () => {
  // The spy still prints, since it has no mock implementation. It records the calls for the check
  // after each test.
  refused = jest.spyOn(console, 'error');
  server = await startLocalServer();
  client = await signedInClient(server);
});
afterEach(async () => {
  await server.stop();
  // Checked after the server has stopped, so an error logged during shutdown also fails the test.
  expect(refused).not.toHaveBeenCalled();
  refused.mockRestore();
});

/**
 * A run that waits for input isn't over, but its reply pauses there until somebody answers.
 * Without this case, following such a reply would go on waiting.
 */
const hasEnded = ({ type }: ProductEvent) => /^run\.(?:completed|failed|waiting_input)$/.test(type);

/** Sends a text and applies the events of the reply to the previous snapshot. */
async function followReply(text: string, target: ThreadTargetInput = MIRA) {
  // Holding the bots keeps the run in `queued` while the snapshot is read. Otherwise part of the
  // reply could already be in it, and the events would no longer cover the whole reply.
  const open = server.holdBots('queued');
  const { runId } = await client.call('threads/send', { ...target, text });
  let thread = await client.call('threads/get', target);
  expect(thread.run).toMatchObject({ id: runId, status: 'queued' });
  open();

  const texts: string[] = [];
  // Each event replaces `thread` by the result of applying it, so the order of the events matters.
  // Returning true ends the following.
  await client.follow(target, thread.cursor, (event) => {
    thread = applyMobileThreadEvent(thread, event);
    const last = thread.messages.at(-1)!;
    // Stored as JSON, because a `Set` compares strings by content but arrays by identity.
    if (isLiveMessage(last)) texts.push(JSON.stringify(last.blocks));
    return hasEnded(event);
  });
  return { thread, texts };
}

test.each(['What is new?', 'long', 'table', 'picture', 'page', 'helper'])(
  "applying the events of a reply to “%s” results in the server's snapshot",
  async (text) => {
    const { thread, texts } = await followReply(text);
    expect(thread).toEqual(await client.call('threads/get', MIRA));
    expect(thread).toMatchObject({ run: null, activeRuns: [] });
    expect(thread.messages.at(-1)).toMatchObject({ role: 'bot', botId: 'bot-mira' });
    // More than three different states of the live message show that the reply grew in steps and
    // didn't arrive all at once.
    expect(new Set(texts).size).toBeGreaterThan(3);
  },
);

test.each(['ask', 'question', 'approve', 'secret', 'login', 'fail'])(
  'the same for “%s”, whose run is waiting or has failed',
  async (text) => {
    const { thread } = await followReply(text);
    // Events don't contain the times of runs.
    const normalized = ({ run, activeRuns = [], ...others }: ThreadSnapshot) => {
      // Reduces a run to the fields that can be compared. A `run` of null stays null, and a
      // snapshot without `activeRuns` counts as one with an empty list.
      const known = ({ id, status, error, userId }: Run) => ({ id, status, error, userId });
      return { ...others, run: run && known(run), activeRuns: activeRuns.map(known) };
    };
    expect(normalized(thread)).toEqual(normalized(await client.call('threads/get', MIRA)));
    expect(thread.run?.status).toBe(text === 'fail' ? 'failed' : 'waiting_input');
  },
);

test('a stream resumes at its cursor, and a refetch keeps a partial reply', async () => {
  // Stops the bot in the middle of its text, so that the refetch below finds a partial reply.
  const open = server.holdBots('writing');
  await client.call('threads/send', { ...MIRA, text: 'table' });
  const { cursor } = await client.call('threads/get', MIRA);
  // The callback cuts the connection at the first delta and doesn't return true, so following can
  // end here only by the broken stream, which rejects.
  const lost = client.follow(MIRA, cursor, ({ payload }) => {
    if (payload.delta) server.dropStreams();
    return false;
  });
  await expect(lost).rejects.toThrow('terminated');

  let thread = await client.call('threads/get', MIRA);
  const live = thread.messages.at(-1);
  expect(live).toMatchObject({ blocks: [{ text: expect.stringMatching(/^Here are/) }] });
  // The bot goes on after the second snapshot. Its remaining events must continue the partial text
  // from the new cursor, without a gap or a repetition.
  open();
  await client.follow(MIRA, thread.cursor, (event) => {
    thread = applyMobileThreadEvent(thread, event);
    return hasEnded(event);
  });
  expect(thread).toEqual(await client.call('threads/get', MIRA));
});

test('a question accepts one answer, and a secret answer is not stored', async () => {
  // The third value is the answer expected in the stored message. With undefined, the answer must
  // not appear there.
  for (const [text, answer, kept] of [
    ['ask', 'noon', 'noon'],
    ['secret', 'k-123', undefined],
  ] as const) {
    const { thread } = await followReply(text);
    const { id: messageId, runId = '' } = thread.messages.at(-1)!;
    const reply = { ...MIRA, runId, messageId, answer, clientNonce: messageId };
    await client.call('threads/answer', reply);
    // The same `clientNonce` marks this as a repetition of the first call, so it has to succeed
    // and not count as a second answer.
    await client.call('threads/answer', reply);
    await client.follow(MIRA, thread.cursor, ({ type }) => type === 'run.completed');
    const { messages } = await client.call('threads/get', MIRA);
    const asked = messages.find(({ id }) => id === messageId)?.blocks.at(-1);
    expect(asked).toMatchObject({ kind: 'ask', status: 'answered' });
    expect(asked).toEqual(
      kept ? expect.objectContaining({ answer: kept }) : expect.not.objectContaining({ answer }),
    );
    // A new nonce makes it a second answer, which is refused with a conflict.
    await expect(client.call('threads/answer', { ...reply, clientNonce: 'late' })).rejects.toThrow(
      '409',
    );
  }
});

test('a text message answers the pending question', async () => {
  const { thread } = await followReply('question');
  const { id, runId } = thread.messages.at(-1)!;
  const sent = await client.call('threads/send', { ...MIRA, text: 'For Ada' });
  // The text continues the run that asked, instead of starting another one.
  expect(sent).toMatchObject({ runId });
  await client.follow(MIRA, thread.cursor, ({ type }) => type === 'run.completed');
  const { messages } = await client.call('threads/get', MIRA);
  const asked = messages.find((message) => message.id === id);
  expect(asked?.blocks).toMatchObject([{ status: 'answered', answer: 'For Ada' }]);
});

test("a text message doesn't approve proposed instructions", async () => {
  // Read before the proposal. Being a string, it keeps the old wording even if the bot's
  // instructions are replaced later.
  const { instructions } = server.world.bots.get('bot-mira')!;
  await followReply('propose');
  const { thread } = await followReply('Not now');
  expect(thread.messages.at(-1)?.blocks).toMatchObject([{ text: 'Then I go on as before.' }]);
  expect(server.world.bots.get('bot-mira')!.instructions).toBe(instructions);
});

test('a failed run keeps its partial reply', async () => {
  const { thread } = await followReply('fail');
  expect(thread.messages.at(-1)!.blocks.at(-1)).toEqual({ kind: 'text', text: 'Here is what I' });
});

test('mentioned members of a group reply, and keep their partial replies when stopped', async () => {
  const launch = { groupId: 'group-launch' };
  const { thread } = await followReply('@Otto hello', launch);
  expect(thread.messages.at(-1)).toMatchObject({ role: 'bot', botId: 'bot-otto' });

  // Keeps the three runs from completing by themselves before they are stopped.
  const open = server.holdBots('sending');
  const { cursor } = await client.call('threads/get', launch);
  const { runIds } = await client.call('threads/send', { ...launch, text: 'table' });
  const writing = new Set<string | undefined>();
  // Waits until three different runs have sent a delta, so that each has a partial reply to keep.
  await client.follow(launch, cursor, ({ runId, payload }) => {
    if (payload.delta) writing.add(runId);
    return writing.size === 3;
  });
  await client.call('threads/stop', launch);
  // Opened after the stop, to show that released bots don't bring their runs back to life.
  open();
  const after = await client.call('threads/get', launch);
  // The last three messages must belong to the runs in the order in which `send` returned their
  // ids.
  expect(after.messages.slice(-3)).toMatchObject(runIds!.map((runId) => ({ role: 'bot', runId })));
  expect(after).toMatchObject({ run: null, activeRuns: [] });
});
