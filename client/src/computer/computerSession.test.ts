/*
 * Drives a real computer session against a small in-memory server, on fake timers. The server
 * keeps one computer, changes it as requests arrive and logs each request. Tests queue failures
 * for single procedures, advance the clock so that pending promises and polls run, then compare
 * the log and the session's snapshot. Reading the log empties it, so each check covers just what
 * happened since the last one.
 */
import { noteServerTime, serverNow } from '../state';
import { aComputer } from '../testing';
import { type ComputerCall, createComputerSession } from './computerSession';
import { screenPlaceholder, stepToRetry } from './computerState';

const HOUR_MS = 3_600_000;
const POLL_MS = 2000;
/**
 * The status marks an answer from the server, unlike a lost connection. The session gives up a
 * pending takeover after such a refusal, but keeps it after a plain error.
 */
const refusal = (status: number) => Object.assign(new Error('The bot has gone on'), { status });

/** A server with one computer. `answers` overrides the next responses of a procedure. */
function open(own: Parameters<typeof aComputer>[0] = {}) {
  let computer = aComputer(own);
  const change = (next: typeof own) => {
    computer = { ...computer, ...next };
  };
  const calls: [name: string, input: object][] = [];
  const answers: Record<string, (() => Promise<unknown>)[]> = {};
  // Applies the request to the computer before answering, so the next status reading shows its
  // effect. The screen URL depends on who holds control, and carries its expiry in server time.
  const serve = (name: string) => {
    if (name === 'computer/boot') change({ state: 'running' });
    if (name === 'computer/takeover') change({ controlHolder: 'user', controlBotId: 'bot-mira' });
    if (name === 'computer/release') change({ controlHolder: 'none', controlBotId: null });
    const kind = computer.controlHolder === 'user' ? 'control' : 'view';
    const url = `https://api.example/novnc/session/${kind}/${serverNow() + HOUR_MS}.secret/`;
    return name === 'computer/screenUrl' ? { url } : computer;
  };
  const call = async (name: string, input: object) => {
    calls.push([name, input]);
    // Queued answers are used up one by one, then the normal server replies again. A queued answer
    // replaces `serve`, so the computer stays as it was unless the answer itself calls `change`.
    return answers[name]?.length ? answers[name].shift()!() : serve(name);
  };
  const options = {
    botId: 'bot-mira',
    call: call as ComputerCall,
    apiBase: () => 'https://api.example',
    followedRequests: new Set<string>(),
  };
  const session = createComputerSession(options);
  session.start();
  const isRead = (name: string) => /status|screenUrl/.test(name);
  return {
    session,
    options,
    change,
    answers,
    /** The requests since the last call, without those that only read. */
    asked: () => calls.splice(0).filter(([name]) => !isRead(name)),
    // Empties the same log as `asked`, so whichever is called first discards what the other would
    // have returned.
    readings: () => calls.splice(0).filter(([name]) => isRead(name)).length,
  };
}
/**
 * Even with 0 ms this lets pending promises settle, which the first reading and the automatic boot
 * need.
 */
const advance = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  jest.useFakeTimers();
  // The clock of the device is ahead.
  const date = new Date(Date.now() - 2 * HOUR_MS).toUTCString();
  // With the server two hours behind, a URL that it grants for one more hour already looks an hour
  // too old by the device clock. Expiry therefore has to be judged by `serverNow`.
  noteServerTime(new Headers({ date }));
});
afterEach(() => void jest.useRealTimers());

const request = { recoveryId: 'recovery', computerId: 'computer', runId: 'run' };
const botId = 'bot-mira';
const expectation = {
  botId,
  expectedComputerId: 'computer',
  expectedRunId: 'run',
  recoveryId: 'recovery',
};

// A running computer is booted too, since the automatic boot is forced. A sleeping one, or one in
// an unknown state such as "hibernating", waits for the user, and the unknown state is shown as it
// is.
test.each([
  ['running', [['computer/boot', { botId }]], 'Team Computer'],
  ['stopped', [['computer/boot', { botId }]], 'Team Computer'],
  ['suspended', [], 'Computer is asleep. Take control to wake it.'],
  ['booting', [], 'Booting live desktop…'],
  ['hibernating' as 'suspended', [], 'hibernating'],
] as const)('opening the screen of a %s computer sends %j', async (state, asked, placeholder) => {
  const screen = open({ state });
  await advance();
  expect(screen.asked()).toEqual(asked);
  expect(screenPlaceholder(screen.session.getSnapshot(), 'Mira')).toBe(placeholder);
  screen.session.dispose();
});

test('a takeover request is handled once, without a boot, and can be retried', async () => {
  const screen = open();
  screen.answers['computer/takeover'] = [() => Promise.reject(new Error('Lost'))];
  // The first reading hasn't finished yet, so the request is held until the session is ready, and
  // then takes the place of the automatic boot.
  screen.session.follow(request);
  await advance();
  expect(screen.asked()).toEqual([['computer/takeover', expectation]]);
  expect(stepToRetry(screen.session.getSnapshot())).toBe('takeover');
  // The lost response left the request pending, so this sends the same expected ids again.
  await screen.session.open({ takeControl: true });
  expect(screen.asked()).toEqual([['computer/takeover', expectation]]);
  expect(screen.session.getSnapshot()).toMatchObject({ isOpen: true, takeover: undefined });
  screen.session.dispose();

  // Shares the set of handled requests with the first session. The request is therefore ignored,
  // and the usual automatic boot happens instead.
  const again = createComputerSession(screen.options);
  again.start();
  again.follow(request);
  await advance();
  expect(screen.asked()).toEqual([['computer/boot', { botId }]]);
  again.dispose();
});

test('taking control opens the full window, but not after it was closed', async () => {
  const screen = open();
  await advance();
  const { session } = screen;
  await session.open();
  const taking = session.open({ takeControl: true });
  // Closing doesn't cancel the takeover. It only keeps the window shut when the takeover
  // completes.
  session.close();
  await taking;
  expect(session.getSnapshot()).toMatchObject({ isOpen: false, status: { controlHolder: 'user' } });
  await session.open();
  expect(session.getSnapshot().isOpen).toBe(true);

  const opening = session.open();
  session.close();
  // The last call returns early because opening is still under way, but it marks the window as
  // wanted again, so the first call opens it.
  await Promise.all([opening, session.open()]);
  expect(session.getSnapshot().isOpen).toBe(true);
  session.dispose();
});

test('a stale takeover request doesn’t block the computer', async () => {
  const screen = open();
  screen.answers['computer/takeover'] = [() => Promise.reject(refusal(409))];
  screen.session.follow(request);
  await advance();
  screen.asked();
  await screen.session.open({ takeControl: true });
  // The refusal dropped the pending request, so this takeover carries no expected ids that could
  // be refused again.
  expect(screen.asked()).toEqual([['computer/takeover', { botId }]]);
  screen.session.dispose();
});

test('a failed boot can be retried, and a timeout is no failure', async () => {
  const screen = open({ state: 'stopped' });
  const timeout = Object.assign(new Error('Request timed out'), { name: 'TimeoutError' });
  // The automatic boot gets the refusal and the first retry gets the timeout. The second retry
  // reaches the normal server.
  screen.answers['computer/boot'] = [
    () => Promise.reject(refusal(400)),
    () => Promise.reject(timeout),
  ];
  await advance();
  const state = () => screen.session.getSnapshot();
  expect(state()).toMatchObject({ bootFailed: true, actionError: 'The bot has gone on' });
  await screen.session.retryBoot();
  // The computer may still start after a timeout, so the old error is cleared and no new one is
  // set.
  expect(state()).toMatchObject({ bootFailed: false, actionError: undefined, isBooting: false });
  await screen.session.retryBoot();
  expect(state().status?.state).toBe('running');
  expect(state().page).toContain('/novnc/session/view/');
  screen.session.dispose();
});

test('an offline error disappears with the next response', async () => {
  const screen = open();
  await advance();
  screen.answers['computer/takeover'] = [() => Promise.reject(new Error('Network request failed'))];
  await screen.session.open({ takeControl: true });
  const actionError = () => screen.session.getSnapshot().actionError;
  expect(actionError()).toBe('Could not reach the server');
  // The next status reading clears the error, because its text is the offline one. The refusal
  // below has its own text and survives the poll.
  await advance(POLL_MS);
  expect(actionError()).toBeUndefined();

  screen.answers['computer/takeover'] = [() => Promise.reject(refusal(400))];
  await screen.session.open({ takeControl: true });
  await advance(POLL_MS);
  expect(actionError()).toBe('The bot has gone on');
  screen.session.dispose();
});

test('switching computers releases control first and boots the new one', async () => {
  // The pending request of the bot is why the release below gives "skipped" as its reason.
  const screen = open({ takeoverRequested: true });
  await advance();
  await screen.session.open({ takeControl: true });
  screen.asked();
  screen.answers['bots/setComputer'] = [
    async () => screen.change({ mode: 'dedicated', state: 'stopped' }),
  ];
  await screen.session.setMode('dedicated');
  // `setMode` doesn't wait for the boot that it triggers at the end.
  await advance();
  expect(screen.asked()).toEqual([
    ['computer/release', { botId, reason: 'skipped' }],
    ['bots/setComputer', { botId, mode: 'dedicated' }],
    ['computer/boot', { botId }],
  ]);
  screen.session.dispose();
});

test('a URL that expired in the background isn’t loaded again', async () => {
  const screen = open();
  await advance();
  const { page } = screen.session.getSnapshot();
  expect(page).toBeDefined();
  screen.session.setWatched(false);
  screen.readings();
  await advance(HOUR_MS);
  expect(screen.readings()).toBe(0);

  screen.session.setWatched(true);
  // Checked before any promise can settle: the expired page must be gone at once, not only after a
  // new URL arrives.
  expect(screen.session.getSnapshot()).toMatchObject({ page: undefined, screenError: undefined });
  await advance();
  expect(screen.session.getSnapshot().page).not.toBe(page);
  expect(screen.session.getSnapshot().page).toBeDefined();
  screen.session.dispose();
});

test('a page that failed to load is loaded again when the app returns to the foreground', async () => {
  const { session } = open();
  await advance();
  session.screen.loadFailed();
  expect(session.getSnapshot()).toMatchObject({ page: undefined, canRetryScreen: true });
  session.setWatched(false);
  session.setWatched(true);
  await advance();
  expect(session.getSnapshot()).toMatchObject({ screenError: undefined, canRetryScreen: false });
  expect(session.getSnapshot().page).toBeDefined();
  session.dispose();
});

test('polling without changes keeps the same snapshot', async () => {
  const screen = open();
  await advance();
  const state = screen.session.getSnapshot();
  await advance(10_000);
  expect(screen.readings()).toBeGreaterThan(4);
  // `toBe` compares identity, so equal readings must not produce a new snapshot object.
  expect(screen.session.getSnapshot()).toBe(state);
  screen.session.dispose();
});

test('a clean-up is idempotent after a lost response, and removes the warning', async () => {
  const screen = open({ diskFullPercent: 95 });
  await advance();
  screen.answers['threads/send'] = [() => Promise.reject(new Error('Lost'))];
  await expect(screen.session.cleanUpDisk()).rejects.toThrow('Lost');
  expect(screen.session.getSnapshot().status?.diskFullPercent).toBe(95);
  await screen.session.cleanUpDisk();
  const sent = screen.asked().filter(([name]) => name === 'threads/send');
  expect(sent).toHaveLength(2);
  // The equality includes the client nonce, which is kept after a failure so that the retry counts
  // as the same message.
  expect(sent[0]).toEqual(sent[1]);
  // The server here still reports 95, so this has to be checked before another status reading.
  expect(screen.session.getSnapshot().status?.diskFullPercent).toBeUndefined();
  screen.session.dispose();
});

test('keys are queued until their page is ready, and never reach a later page', async () => {
  const screen = open();
  await advance();
  await screen.session.open({ takeControl: true });
  const { screen: connection, getSnapshot } = screen.session;
  // Built anew on each call, so that it names the keyboard session current at that moment.
  const ready = () => `wemblet-computer-keyboard-ready:${getSnapshot().keyboardSession}`;
  const key = (text: string) => connection.type({ type: 'text', text });
  expect([...key('a'), ...key('b')]).toEqual([]);
  expect(connection.hear('wemblet-computer-keyboard-ready:0')).toEqual([]);
  const scripts = connection.hear(ready());
  // `type` and `hear` return the scripts to run in the page. The first ready message releases the
  // queue in typing order, and a repeated one finds it empty.
  expect(scripts.map((script) => /"text":"(.)"/.exec(script)?.[1])).toEqual(['a', 'b']);
  expect(connection.hear(ready())).toEqual([]);
  expect(key('c')).toHaveLength(1);

  await connection.reload();
  // The reloaded page isn't ready, so the key is queued. Closing the window drops it, and a late
  // ready message releases nothing.
  expect(key('d')).toEqual([]);
  screen.session.close();
  expect(connection.hear(ready())).toEqual([]);
  screen.session.dispose();
});
