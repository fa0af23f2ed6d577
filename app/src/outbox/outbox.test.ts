/*
 * Runs the real outbox and its disk layer against files in memory and a simulated server, and
 * checks what is sent, what stays queued and what survives a restart. Each test creates an outbox
 * with `start`, writes messages and sends them. Their requests end in `answer`, which can delay an
 * upload, throw the next planned failure or pass the request on to the server. Disk, server and
 * planned failures are shared by all outboxes of a test and reset before the next one, so a second
 * `start` acts as a restart of the app.
 */
import { RpcHttpError } from '../server/rpcHttpError';
import type { DeliveryRequest } from './deliverSend';
import { createOutbox, type OutboxOptions } from './outbox';
import { outboxDisk } from './outboxDisk';
import { OUTBOX_MAX_ENTRIES, type OutboxDisk } from './sendList';
import { emptyDisk } from './testing/memoryDisk';
import { aPayload, CHAT, createServer, type Message, SCOPE } from './testing/outboxStory';
import type { UnsentSend, UnsentSendPayload } from './unsentSend';

type Procedure = Parameters<DeliveryRequest>[0];
type RequestOptions = NonNullable<Parameters<DeliveryRequest>[2]>;

// The factory has to load the module itself, since Jest moves this call above the imports. It is
// the same module whose `emptyDisk` runs before each test.
jest.mock('../platform/deviceFiles', () => require('./testing/memoryDisk'));

jest.spyOn(console, 'warn').mockImplementation(() => {});
const notDelivered = jest.fn();
let server: ReturnType<typeof createServer>;
/** Errors for the next requests, one each; undefined lets a request succeed. */
let failures: unknown[];
/** Delays the next upload. */
let uploadOf: ((signal: AbortSignal) => Promise<void>) | undefined;
/**
 * A delayed upload takes its entry from `failures` only after the delay, so an aborted one uses up
 * none.
 */
const answer = jest.fn(async (procedure: Procedure, input: object, options?: RequestOptions) => {
  if (procedure === 'artifacts/create' && uploadOf) {
    const upload = uploadOf(options!.signal!);
    // Reset before waiting, so that only one upload is delayed even if another request arrives
    // meanwhile.
    uploadOf = undefined;
    await upload;
  }
  const failure = failures.shift();
  if (failure) throw failure;
  return server.answer(procedure, input);
});

beforeEach(() => {
  // Clears the recorded calls but keeps the implementations, so `answer` still works and warnings
  // stay silent.
  jest.clearAllMocks();
  emptyDisk();
  server = createServer();
  failures = [];
  uploadOf = undefined;
});

/**
 * Restoring is part of the start because `sendAttempt` throws until the list is restored. Nonces
 * and default texts count from 1 in each outbox: the first message is `message 1` with `nonce-1`.
 */
function start(own: Partial<OutboxOptions> = {}) {
  const outbox = createOutbox({
    disk: outboxDisk,
    request: () => answer as unknown as DeliveryRequest,
    isServerReachable: () => true,
    isPasswordChanging: () => false,
    // Returns the same object each time. `attempt` compares scopes by identity, so a new object
    // per call would make each delivery look like one from a changed session.
    scope: () => SCOPE,
    notDelivered,
    uploaded() {},
    postponed() {},
    ...own,
  });
  outbox.restoreUnsentSends();
  let nonces = 0;
  const write = (message: Partial<Message> = {}, changes: Partial<UnsentSendPayload> = {}) => {
    nonces += 1;
    const payload = aPayload({ text: `message ${nonces}`, files: [], routines: [], ...message });
    return outbox.sendAttempt({ ...payload, ...changes }, `nonce-${nonces}`, 'space-home');
  };
  const states = () => outbox.unsentSends().map(({ state }) => state);
  return { ...outbox, write, states };
}

const MODEL_REQUIRED = 'Connect a model to start a run.';
const refusal = (status: number, text = 'No', data?: object) =>
  new RpcHttpError(text, status, undefined, undefined, data);

/**
 * Each case gives the error of the first request and the fields expected in the entry afterwards.
 * `isPasswordChanging` is an option for the outbox and is split off before the comparison.
 */
const failureCases: [string, unknown, Partial<UnsentSend> & { isPasswordChanging?: true }][] = [
  ['no connection', new Error('fetch failed'), { state: 'queued' }],
  ['a gateway error', refusal(503), { state: 'queued' }],
  ['too many requests', refusal(429), { state: 'queued' }],
  ['the end of the session', refusal(401), { state: 'refused', error: 'No' }],
  [
    'an old token while the password changes',
    refusal(401),
    { state: 'queued', isPasswordChanging: true },
  ],
  ['a ban', refusal(403), { state: 'refused' }],
  ['a conflict', refusal(409), { state: 'failed', imageConfirmation: false }],
  [
    'images that the model doesn’t support',
    refusal(409, 'No', { reason: 'model_image_input_unsupported' }),
    { state: 'failed', imageConfirmation: true },
  ],
  [
    'a missing model',
    refusal(400, 'Verbinde ein Modell', { template: MODEL_REQUIRED }),
    { state: 'failed', errorTemplate: MODEL_REQUIRED },
  ],
  ['an unsupported request', refusal(501), { state: 'failed' }],
  [
    'a bug',
    new TypeError('x is not a function'),
    { state: 'failed', error: 'Failed to send message' },
  ],
];

test.each(failureCases)(
  'handles a message after %s',
  async (_, error, { isPasswordChanging, ...expected }) => {
    const { write, send, unsentSends, sendWaitingMessages, isHeldUp } = start({
      isPasswordChanging: () => Boolean(isPasswordChanging),
    });
    // The second message shows whether the queue continues: after a lasting error it is delivered
    // in the same pass, after a temporary one it waits behind the first.
    const [first] = [write(), write()];
    failures = [error];
    expect(await send(first)).toBe(false);

    // Only temporary errors, which would affect the next message as well, pause the queue.
    const isPassing = expected.state === 'queued';
    expect(unsentSends()).toHaveLength(isPassing ? 2 : 1);
    expect(unsentSends()[0]).toMatchObject(expected);
    expect(notDelivered).toHaveBeenCalledTimes(isPassing ? 0 : 1);
    expect(isHeldUp()).toBe(isPassing);

    // After a temporary error this delivers both messages. Otherwise nothing is queued any more,
    // and the server keeps the one message it has.
    await sendWaitingMessages();
    expect(isHeldUp()).toBe(false);
    expect(server.messages).toHaveLength(isPassing ? 2 : 1);
    const isRetried = expected.state === 'failed';
    // Only a failed entry can be sent again. A refused one is rejected by `send`, and one that was
    // queued has been delivered and removed by now.
    expect(await send({ ...first, imageHandling: 'file' })).toBe(isRetried);
    const asFiles = expect.objectContaining({ imageHandling: 'file' });
    if (isRetried) expect(answer.mock.lastCall![1]).toEqual(asFiles);
  },
);

test('retries a request once after a server error, and later uploads only the missing files', async () => {
  const { write, send } = start();
  const entry = write({ files: ['a', 'b'] });
  // The first file arrives, and the second gets a 500 both at first and in the automatic retry,
  // which ends this attempt.
  failures = [undefined, refusal(500), refusal(500)];
  expect(await send(entry)).toBe(false);
  // Now the second file arrives, and the message succeeds in its retry after one 500.
  failures = [undefined, refusal(500)];
  expect(await send(entry)).toBe(true);
  const nonces = answer.mock.calls.map(([, input]) => Object(input).clientNonce);
  const [first, second, message] = ['nonce-1:0', 'nonce-1:1', 'nonce-1'];
  // Six requests in total: the first file once, the second three times, the message twice.
  // Repeated requests keep their nonce, by which the server can recognize them.
  expect(nonces).toEqual([first, second, second, second, message, message]);
});

describe('during a large upload', () => {
  /** Sends a message to Mira whose upload continues until `arrive` is called or it is aborted. */
  function sendFilm(app: ReturnType<typeof start>) {
    // Replaced once the upload request starts. The returned `arrive` therefore looks the variable
    // up when called instead of handing out this empty function.
    let arrive = () => {};
    uploadOf = (signal) =>
      new Promise((resolve, reject) => {
        arrive = resolve;
        // Rejects as an aborted request would; without this, `sending` would never settle after a
        // deletion.
        signal.addEventListener('abort', () => reject(signal.reason));
      });
    const film = app.write({ text: 'film', files: ['film'] });
    const sending = app.send(film);
    return { film, sending, arrive: () => arrive() };
  }
  const texts = () => server.messages.map(({ text }) => text);
  const toOtto = { botTarget: 'bot-otto', originThreadKey: 'bot-otto' };

  test('messages to other chats are sent, while later ones to the same chat wait', async () => {
    const app = start();
    const { sending, arrive } = sendFilm(app);
    // These calls can't be awaited here, since `send` resolves only when no pass or upload is
    // running, and the film is still held back.
    void app.send(app.write({ text: 'after the film' }));
    void app.send(app.write({ text: 'to Otto' }, toOtto));
    void app.send(app.write({ text: 'a picture for Otto', files: ['picture'] }, toOtto));
    // Lets all promise callbacks run, until only the delayed upload is left.
    await new Promise(setImmediate);
    // The picture waits although its chat is free, because only one message uploads files at a
    // time.
    expect([texts(), server.files]).toEqual([['to Otto'], []]);
    arrive();
    expect(await sending).toBe(true);
    // `sending` resolves after the whole queue is done, so the later messages have arrived too.
    // They follow in the order in which they were written.
    expect(texts()).toEqual(['to Otto', 'film', 'after the film', 'a picture for Otto']);
  });

  test('deleting the message aborts the upload', async () => {
    const app = start();
    const { film, sending } = sendFilm(app);
    void app.send(app.write({ text: 'after the film' }));
    // The request starts only after some asynchronous steps. Without this pause, the message would
    // be deleted before there is an upload to abort.
    await new Promise(setImmediate);
    app.discard(film);
    expect(await sending).toBe(false);
    expect([texts(), server.files, app.states()]).toEqual([['after the film'], [], []]);
    expect(notDelivered).not.toHaveBeenCalled();
  });

  test('the timeout depends on the file size', async () => {
    const app = start();
    // 600 KB, encoded as base64, at 50 kbit/s.
    const contentBase64 = 'a'.repeat((600_000 * 4) / 3);
    await app.send(app.write({ files: [contentBase64] }));
    // 50 kbit/s are 50 bits per millisecond: 800,000 characters are 6,400,000 bits and take
    // 128,000 ms.
    const uploadMs = (contentBase64.length * 8) / 50;
    expect(answer.mock.calls[0]![2]!.timeoutMs).toBeGreaterThan(uploadMs);
  });
});

test.each([
  ['the server has received it', undefined, ['message 1', 'message 2']],
  ['the request fails', new Error('fetch failed'), ['message 2']],
  ['the server fails', refusal(500), ['message 2']],
  ['the server rejects it', refusal(403), ['message 2']],
])('a message deleted while it is being sent is not sent again: %s', async (_, error, arrived) => {
  const app = start();
  const first = app.write();
  app.write();
  // Deletes the message in the middle of its first request. After a 500, the automatic retry finds
  // no entry and stops before it reaches the server. The second message uses the normal
  // implementation again and arrives in each case.
  answer.mockImplementationOnce(async (procedure, input, options) => {
    app.discard(first);
    expect(options?.signal?.aborted).toBe(true);
    if (error) throw error;
    return server.answer(procedure, input);
  });
  await app.send(first);
  expect(app.states()).toEqual([]);
  // A new outbox reads the disk, so this shows that the deletion was stored as well.
  expect(start().hasUnsentSends()).toBe(false);
  expect(server.messages.map(({ text }) => text)).toEqual(arrived);
  expect(notDelivered).not.toHaveBeenCalled();
});

test('returns a rejected message with its attachments, once', async () => {
  const { write, send, takeBack, unsentSends } = start();
  const entry = write({ files: ['a', 'b'] });
  const take = jest.fn(() => true);
  // The message is still queued, not refused, so this must not call `take`.
  await takeBack(entry, take);
  // The first file is uploaded successfully.
  failures = [undefined, refusal(413)];
  await send(entry);
  // The composer declines the message by returning false, so it has to stay in the outbox.
  await takeBack(entry, () => false);
  expect(unsentSends()).toHaveLength(1);
  // Both calls find the refused entry before its files are loaded. The first one then removes it,
  // and the second must notice that.
  await Promise.all([takeBack(entry, take), takeBack(entry, take)]);
  const attachments = [{ contentBase64: 'a' }, { contentBase64: 'b' }];
  // The content of the first file is returned too, although it was already uploaded.
  expect(take.mock.calls).toMatchObject([[{ displayText: 'message 1', attachments }]]);
  expect(unsentSends()).toEqual([]);
});

test('limits the queue to twenty messages', async () => {
  const { write, openThread, sendWaitingMessages } = start();
  // Without an open conversation, accepted messages would be removed at once, and the last step
  // would prove nothing about them.
  openThread(CHAT);
  for (let count = 0; count < OUTBOX_MAX_ENTRIES; count += 1) write();
  expect(write).toThrow('Too many unsent messages');
  // Accepted messages that the conversation doesn't show yet don't count.
  await sendWaitingMessages();
  expect(write().state).toBe('queued');
});

test('a forced attempt sends one message while the server is considered unreachable', async () => {
  const { write, send, states } = start({ isServerReachable: () => false });
  const [first] = [write(), write()];
  // Without force, no request is attempted and both messages stay queued.
  expect(await send(first)).toBe(false);
  expect(states()).toEqual(['queued', 'queued']);
  // Force covers a single delivery: the pass checks the server again before the second message and
  // stops.
  expect(await send(first, true)).toBe(true);
  expect(states()).toEqual(['queued']);
});

test('keeps an accepted message until the open conversation shows it', async () => {
  const { write, send, states, openThread, confirmEchoes } = start();
  // The same conversation is mounted twice, so accepted messages may be dropped only after both
  // screens are closed.
  const close = [openThread(CHAT), openThread(CHAT)];
  const [first] = [write(), write(), write()];
  // One call delivers all three, with `seq` 1 to 3. They stay `pending` because the conversation
  // hasn't shown them.
  await send(first);
  expect(states()).toEqual(['pending', 'pending', 'pending']);
  expect(await send(first)).toBe(false);
  // Only `seq` 1 matches a waiting message. The cursor of -1 lies below each `seq` and confirms
  // nothing.
  confirmEchoes(CHAT, { seqs: new Set([1, 4]), cursor: -1 });
  expect(states()).toEqual(['pending', 'pending']);
  close[0]!();
  expect(states()).toHaveLength(2);
  close[1]!();
  expect(states()).toEqual([]);
});

test('removes an accepted message once the conversation has received its event', async () => {
  const { write, send, states, openThread, confirmEchoes } = start();
  openThread(CHAT);
  await send(write());
  await send(write());
  // The cursor alone confirms the message with `seq` 1, as if it had been unloaded from the list;
  // `seq` 2 is still ahead of it.
  confirmEchoes(CHAT, { seqs: new Set(), cursor: 1 });
  expect(states()).toEqual(['pending']);
  // The cursor is already at 3 when the third message is accepted with that `seq`, so it is
  // removed immediately instead of waiting for another update.
  confirmEchoes(CHAT, { seqs: new Set(), cursor: 3 });
  await send(write());
  expect(states()).toEqual([]);
});

test('a message rerouted to a group has no reply target, and is removed once accepted', async () => {
  const { write, send, states, openThread, subscribeDelivered } = start();
  openThread(CHAT);
  const onDelivered = jest.fn();
  subscribeDelivered(onDelivered);
  const reply = { replyTargetId: 'message-1', replyQuote: 'Hello' };
  await send(write({}, reply));
  expect(answer.mock.lastCall![1]).toMatchObject({ botId: CHAT, replyToMessageId: 'message-1' });
  await send(write({}, { ...reply, groupTarget: 'group-launch', reroutedToGroup: true }));
  // `toEqual` ignores keys that are undefined, such as `mentions`, but would fail on a reply
  // target or quote.
  expect(answer.mock.lastCall![1]).toEqual({
    groupId: 'group-launch',
    clientNonce: 'nonce-2',
    imageHandling: 'confirm',
    text: 'message 2',
  });
  // The first message still waits for its echo. The rerouted one will not appear in this
  // conversation, so it must not wait.
  expect(states()).toEqual(['pending']);
  expect(onDelivered.mock.calls.map(([entry]) => entry.acceptedSeq)).toEqual([1, 2]);
});

test('sends no message if the text only starts routines', async () => {
  const { write, send, hasUnsentSends } = start();
  const message = { text: '', files: [], routines: ['daily', 'weekly'] };
  const { plan } = aPayload(message);
  // Without a message there is no `seq` to wait for, so the entry is removed as soon as the
  // routines have started.
  await send(write(message, { plan: { ...plan, shouldSend: false } }));
  expect(server).toMatchObject({ routines: ['daily', 'weekly'], messages: [] });
  expect(hasUnsentSends()).toBe(false);
});

test('the end of the session cancels a delivery and deletes all messages', async () => {
  const { write, send, clearUnsentSends, hasUnsentSends } = start();
  // The session ends during the first upload. The server still stores that file, but the request
  // for the second one is stopped because its entry is gone.
  answer.mockImplementationOnce(async (procedure, input) => {
    clearUnsentSends();
    return server.answer(procedure, input);
  });
  expect(await send(write({ files: ['a', 'b'] }))).toBe(false);
  expect(server).toMatchObject({ files: ['a'], messages: [] });
  expect(hasUnsentSends()).toBe(false);
  // A cleared outbox accepts no messages until it is restored again.
  expect(write).toThrow('SESSION_CHANGED');
  expect(start().hasUnsentSends()).toBe(false);
  expect(notDelivered).not.toHaveBeenCalled();
});

test('repeats a pass that was requested while a delivery was failing', async () => {
  const { write, send, sendWaitingMessages } = start();
  failures = [new Error('fetch failed')];
  const sending = send(write());
  // Called while the first pass is running, so it only records the request. The pass then repeats
  // itself and delivers the message that had just failed, before `sending` resolves.
  void sendWaitingMessages();
  expect(await sending).toBe(true);
});

const brokenDisk = (operation: keyof OutboxDisk) => ({
  disk: {
    ...outboxDisk,
    [operation]() {
      throw new Error('The disk is full');
    },
  },
});

test.each(['admit', 'save', 'load', 'clear'] as const)(
  'sends messages even if the storage fails to %s',
  async (operation) => {
    const outbox = start(brokenDisk(operation));
    outbox.write();
    outbox.clearUnsentSends();
    // Needed before the next `write`, even if loading fails. It must not bring back the first
    // message either, also when the disk could not be cleared.
    outbox.restoreUnsentSends();
    expect(outbox.hasUnsentSends()).toBe(false);
    expect(await outbox.send(outbox.write({ files: ['a'] }))).toBe(true);
    expect(server.messages).toEqual([{ text: 'message 2', files: ['a'] }]);
  },
);

test('messages that can’t be read at one start are restored at the next', async () => {
  start().write();
  const { write, send } = start(brokenDisk('load'));
  // Storing and delivering a new message must not wipe the one that could not be read.
  await send(write());
  expect(start().unsentSends()).toMatchObject([{ clientNonce: 'nonce-1' }]);
});

test('a full disk neither restores deleted messages nor loses new ones once there is space', async () => {
  let isFull = false;
  // Checks the flag at each call, so the same outbox can run out of space and recover.
  const unlessFull =
    <Entry, Result>(write: (entry: Entry) => Result) =>
    (entry: Entry) => {
      if (isFull) throw new Error('The disk is full');
      return write(entry);
    };
  const { write, send, discard } = start({
    isServerReachable: () => false,
    disk: {
      ...outboxDisk,
      admit: unlessFull(outboxDisk.admit),
      save: unlessFull(outboxDisk.save),
    },
  });
  const deleted = write({ files: ['a'] });
  isFull = true;
  discard(deleted);
  // The deletion has to last although both `admit` and `save` fail.
  expect(start().hasUnsentSends()).toBe(false);
  const kept = write({ files: ['b'] });
  isFull = false;
  // The server is unreachable, so nothing is delivered. The call changes the entry, and after it
  // the message must be on disk.
  await send(kept);
  const [restored] = start().unsentSends();
  // Loads the attachments as well, to prove that the file written while the disk was full was
  // stored later.
  expect(await outboxDisk.hydrate(restored!)).toMatchObject({
    clientNonce: kept.clientNonce,
    payload: { attachments: [{ contentBase64: 'b' }] },
  });
});
