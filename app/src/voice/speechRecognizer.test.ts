import { reportMobileError } from '../monitoring/errorReports';
import type { SpeechRecognition } from '../platform/speechRecognition';
import { setSpeechRecognizer, speechRecognizer } from './speechRecognizer';

jest.mock('../monitoring/errorReports', () => ({ reportMobileError: jest.fn() }));
jest.useFakeTimers();

/** A platform that hears what the test says. As in browsers, it goes on telling who has unsubscribed. */
function createPlatform() {
  const told: [name: string, listener: (event: never) => void][] = [];
  let subscriptions = 0;
  const emit = (name: string, event?: object) => {
    for (const [each, listener] of [...told]) if (each === name) listener(event as never);
  };
  const platform = {
    starts: 0,
    aborts: 0,
    isRecognitionAvailable: () => true,
    requestPermissionsAsync: async () => ({ granted: true }),
    start() {
      platform.starts += 1;
      emit('audiostart');
    },
    abort() {
      platform.aborts += 1;
    },
    addListener(name: string, listener: (event: never) => void) {
      told.push([name, listener]);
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
    isHeard: () => subscriptions > 0,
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
const endsInARow = async (count: number) => {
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
afterEach(() => {
  speechRecognizer.stop();
  expect(platform.isHeard()).toBe(false);
});

test('silence ends a turn, and words of several sessions are one', async () => {
  await listen('endpoint');
  platform.hear('Order', true);
  platform.end();
  await jest.advanceTimersByTimeAsync(250);
  platform.hear('flour  ');
  await jest.advanceTimersByTimeAsync(1199);
  expect(heard).toEqual(['… Order', '… Order flour']);
  await jest.advanceTimersByTimeAsync(1);
  expect(heard.at(-1)).toBe('Order flour');
  expect([platform.starts, platform.aborts]).toEqual([2, 1]);
});

test.each<[string, 'endpoint' | 'manual', () => unknown, string[], string]>([
  ['nobody speaks', 'endpoint', () => endsInARow(6), ['(idle)'], ''],
  [
    'the network fails',
    'endpoint',
    async () => {
      await endsInARow(5);
      platform.fail('network');
      platform.end();
    },
    ['(failed)'],
    'transient-restarts',
  ],
  ['a pause is long', 'manual', () => endsInARow(9), [], ''],
  [
    'a short word is heard, and then called nothing',
    'endpoint',
    async () => {
      platform.hear('Yes');
      platform.hear('', true);
      await jest.advanceTimersByTimeAsync(1200);
    },
    ['… Yes', '… Yes', 'Yes'],
    '',
  ],
  [
    'a word turns out to be none',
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
    'one of two sentences is called nothing',
    'manual',
    () => {
      platform.hear('Yes');
      platform.hearNothing();
      platform.hear('Tomorrow', true);
      speechRecognizer.commit();
    },
    ['… Yes', '… Yes Tomorrow', 'Yes Tomorrow'],
    '',
  ],
  [
    'the microphone is taken after a word',
    'manual',
    () => {
      platform.hear('Hello');
      platform.fail('not-allowed');
    },
    ['… Hello', 'Hello'],
    'not-allowed',
  ],
  [
    'its caller ends it',
    'manual',
    () => {
      platform.hear('Hello');
      speechRecognizer.commit();
    },
    ['… Hello', 'Hello'],
    '',
  ],
  ['its caller ends it without a word', 'manual', () => speechRecognizer.commit(), [], ''],
])('%s (%s)', async (_, mode, happens, outcome, reported) => {
  await listen(mode);
  await happens();
  expect(heard).toEqual(outcome);
  const reports = jest.mocked(reportMobileError).mock.calls.map(([error]) => String(error));
  expect(reports).toEqual(reported ? [`Error: Speech recognition stopped: ${reported}`] : []);
});

test('an aborted session neither speaks for the next one nor restarts it', async () => {
  await listen('endpoint');
  platform.start = () => {
    platform.starts += 1;
  };
  await listen('endpoint');
  platform.hear('Late words', true);
  platform.fail('aborted');
  platform.end();
  await jest.advanceTimersByTimeAsync(5000);
  expect(platform.starts).toBe(2);
  expect(heard).toEqual([]);
});

test('the end of a session that was stopped switches the microphone on no more', async () => {
  await listen('manual');
  platform.hear('Hello');
  speechRecognizer.stop();
  platform.end();
  await jest.advanceTimersByTimeAsync(5000);
  expect(platform.starts).toBe(1);
});

test('a turn that is stopped while it is prepared does not begin', async () => {
  const ending = new AbortController();
  const turns = [listen('manual'), listen('manual', ending.signal)];
  ending.abort();
  await Promise.all(turns);
  expect(platform.starts).toBe(0);
});
