/*
 * Drives the recognizer with a fake platform and fake timers. A turn, begun by `listen`, can span
 * several sessions of the platform, each with its own start and end. The tests emit the platform's
 * events and compare `heard`, the log of the callbacks: interim texts begin with `…`, final texts
 * are plain, and reasons for giving up are in parentheses. After each test, the turn is stopped
 * and must have removed its subscriptions.
 */
import { reportMobileError } from '../monitoring/errorReports';
import type { SpeechRecognition } from '../platform/speechRecognition';
import { setSpeechRecognizer, speechRecognizer } from './speechRecognizer';

jest.mock('../monitoring/errorReports', () => ({ reportMobileError: jest.fn() }));
jest.useFakeTimers();

/** A fake of the platform's recognizer. As in browsers, removed listeners are still called. */
function createPlatform() {
  // Entries stay here after `remove`, which lowers just the count of subscriptions. A turn must
  // therefore ignore late events itself.
  const listeners: [name: string, listener: (event: never) => void][] = [];
  let subscriptions = 0;
  const emit = (name: string, event?: object) => {
    // Iterates over a copy, since a listener may start a new session and thereby add listeners,
    // which must not receive the current event.
    for (const [each, listener] of [...listeners]) if (each === name) listener(event as never);
  };
  const platform = {
    starts: 0,
    aborts: 0,
    isRecognitionAvailable: () => true,
    requestPermissionsAsync: async () => ({ granted: true }),
    // Reports the start of the audio at once. A test that needs a session still waiting for it
    // replaces this method.
    start() {
      platform.starts += 1;
      emit('audiostart');
    },
    // Emits no `end`, so that a test can decide when the late events of an aborted session arrive.
    abort() {
      platform.aborts += 1;
    },
    addListener(name: string, listener: (event: never) => void) {
      listeners.push([name, listener]);
      subscriptions += 1;
      return {
        remove() {
          subscriptions -= 1;
        },
      };
    },
    hear: (transcript: string, isFinal = false) =>
      emit('result', { isFinal, results: [{ transcript }] }),
    hearNothing: () => emit('nomatch'),
    end: () => emit('end'),
    fail: (error: string) => emit('error', { error }),
    hasSubscriptions: () => subscriptions > 0,
  };
  return platform;
}

let platform: ReturnType<typeof createPlatform>;
let heard: string[];
const listen = (mode: 'endpoint' | 'manual', signal?: AbortSignal) =>
  speechRecognizer.listen({
    mode,
    signal,
    onInterim: (text) => heard.push(`… ${text}`),
    onFinal: (text) => heard.push(text),
    onGiveUp: (reason) => heard.push(`(${reason})`),
  });
/**
 * The 2 s leave time for the next session to start: the restarts tested below take at most 250 ms.
 */
const endSessions = async (count: number) => {
  for (let end = 0; end < count; end += 1) {
    platform.end();
    await jest.advanceTimersByTimeAsync(2000);
  }
};

beforeEach(() => {
  heard = [];
  platform = createPlatform();
  setSpeechRecognizer(platform as unknown as SpeechRecognition);
  jest.mocked(reportMobileError).mockClear();
});
// Holds for every outcome: a turn that has ended or is stopped leaves no subscription behind.
afterEach(() => {
  speechRecognizer.stop();
  expect(platform.hasSubscriptions()).toBe(false);
});

test('a turn joins the words of several sessions and ends after silence', async () => {
  await listen('endpoint');
  platform.hear('Order', true);
  platform.end();
  await jest.advanceTimersByTimeAsync(250);
  // The spaces at the end must not reach the caller, and one space joins the words of the two
  // sessions.
  platform.hear('flour  ');
  // The 1200 ms of silence count from the latest words. Counted from `Order`, 250 ms earlier, they
  // would end after 950.
  await jest.advanceTimersByTimeAsync(1199);
  expect(heard).toEqual(['… Order', '… Order flour']);
  await jest.advanceTimersByTimeAsync(1);
  expect(heard.at(-1)).toBe('Order flour');
  // The second start is the restart after the first session's end. The abort closes the second
  // session, which was still running when the turn ended.
  expect([platform.starts, platform.aborts]).toEqual([2, 1]);
});

// The columns are the case, the mode, the events, the expected log and the reported reason, which
// is empty if nothing may be reported.
test.each<[string, 'endpoint' | 'manual', () => unknown, string[], string]>([
  ['nobody speaks', 'endpoint', () => endSessions(6), ['(idle)'], ''],
  [
    'the network fails',
    'endpoint',
    async () => {
      // Five sessions without a word do not end the turn. The sixth does: as idle if it just ends,
      // as above, but as failed, with a report, if the network fails.
      await endSessions(5);
      platform.fail('network');
      platform.end();
    },
    ['(failed)'],
    'transient-restarts',
  ],
  ['a pause is long', 'manual', () => endSessions(9), [], ''],
  [
    'the final result of a short word is empty',
    'endpoint',
    async () => {
      platform.hear('Yes');
      // An empty final result keeps the interim word. An empty interim result, as in the next
      // case, withdraws it, and the turn ends as idle.
      platform.hear('', true);
      await jest.advanceTimersByTimeAsync(1200);
    },
    ['… Yes', '… Yes', 'Yes'],
    '',
  ],
  [
    'an interim result is withdrawn',
    'endpoint',
    async () => {
      platform.hear('Hm');
      platform.hear('');
      await jest.advanceTimersByTimeAsync(1200);
    },
    ['… Hm', '(idle)'],
    '',
  ],
  [
    'one of two sentences has no match',
    'manual',
    () => {
      platform.hear('Yes');
      // Closes the first sentence without dropping it, so the next result is added to `Yes`
      // instead of replacing it.
      platform.hearNothing();
      platform.hear('Tomorrow', true);
      speechRecognizer.commit();
    },
    ['… Yes', '… Yes Tomorrow', 'Yes Tomorrow'],
    '',
  ],
  [
    'the microphone is denied after a word',
    'manual',
    () => {
      platform.hear('Hello');
      // The error is reported, but the words heard so far are still delivered as the final text.
      platform.fail('not-allowed');
    },
    ['… Hello', 'Hello'],
    'not-allowed',
  ],
  [
    'the caller commits it',
    'manual',
    () => {
      platform.hear('Hello');
      speechRecognizer.commit();
    },
    ['… Hello', 'Hello'],
    '',
  ],
  ['the caller commits it without a word', 'manual', () => speechRecognizer.commit(), [], ''],
])('a turn in which %s (%s)', async (_, mode, act, outcome, reported) => {
  // Starting is asynchronous, as the permission is requested first. Events emitted earlier would
  // find no listener.
  await listen(mode);
  await act();
  expect(heard).toEqual(outcome);
  const reports = jest.mocked(reportMobileError).mock.calls.map(([error]) => String(error));
  expect(reports).toEqual(reported ? [`Error: Speech recognition stopped: ${reported}`] : []);
});

// The number counts the starts seen 249 ms after the end of the first session: 2 if it restarted
// without a delay, 1 if it is still waiting.
test.each([
  ['at once', 'ends by itself', 2, () => {}],
  ['after 250 ms', 'fails because the platform is busy', 1, () => platform.fail('busy')],
])('a turn restarts %s if its first session %s', async (_when, _why, startsAtOnce, fail) => {
  await listen('manual');
  fail();
  platform.end();
  await jest.advanceTimersByTimeAsync(249);
  expect(platform.starts).toBe(startsAtOnce);
  await jest.advanceTimersByTimeAsync(1);
  expect(platform.starts).toBe(2);

  // A session that fails after a restart waits 250 ms as well. In the second row, this is the
  // second failure in a row, and the delay has not grown.
  platform.fail('busy');
  platform.end();
  await jest.advanceTimersByTimeAsync(249);
  expect(platform.starts).toBe(2);
  await jest.advanceTimersByTimeAsync(1);
  expect(platform.starts).toBe(3);
});

test('silence does not end a turn before the user has spoken', async () => {
  await speechRecognizer.listen({
    onInterim() {},
    // Until this returns true for the text, silence does not count: 5000 ms pass here without a
    // result, although 1200 would do otherwise.
    hasSpoken: (text) => text.includes('flour'),
    onFinal: (text) => heard.push(text),
    onGiveUp: () => heard.push('(given up)'),
  });
  platform.hear('Shall I order');
  await jest.advanceTimersByTimeAsync(5000);
  expect(heard).toEqual([]);
  platform.hear('Shall I order flour');
  await jest.advanceTimersByTimeAsync(1200);
  expect(heard).toEqual(['Shall I order flour']);
});

test('late events of an aborted session do not affect the next turn', async () => {
  await listen('endpoint');
  // Without `audiostart`, the second session has not begun to record, so the events below must be
  // taken for those of the first.
  platform.start = () => {
    platform.starts += 1;
  };
  await listen('endpoint');
  platform.hear('Late words', true);
  platform.fail('aborted');
  platform.end();
  await jest.advanceTimersByTimeAsync(5000);
  // The late `end` must not restart anything: the two starts are those of the two calls of
  // `listen`.
  expect(platform.starts).toBe(2);
  expect(heard).toEqual([]);
});

test('a stopped turn does not restart when its session ends', async () => {
  await listen('manual');
  platform.hear('Hello');
  speechRecognizer.stop();
  // Still reaches the removed listener, which must not take it for a session to be continued.
  platform.end();
  await jest.advanceTimersByTimeAsync(5000);
  expect(platform.starts).toBe(1);
});

test('a turn that is stopped while loading does not start', async () => {
  const ending = new AbortController();
  // Neither call is awaited, so both turns are still waiting for the permission. The second
  // replaces the first, and its signal then aborts it.
  const turns = [listen('manual'), listen('manual', ending.signal)];
  ending.abort();
  await Promise.all(turns);
  expect(platform.starts).toBe(0);
});
