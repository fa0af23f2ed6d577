import type { LiveAudio } from '../platform/liveAudio';
import type { ServerSocket } from '../server/socket';
import { dictateStreamedTurn } from './streamedDictation';

/** A microphone and a socket that do what the test says, and tell whether they are still open. */
interface Line {
  isOn: boolean;
  isConnected: boolean;
  isClosed: boolean;
  address: string;
  sent: { type: string; data?: string }[];
  audio: LiveAudio;
  socket: ServerSocket;
  speak(data: string): void;
  connect(): void;
  say(message: object | string): void;
  started(): void;
  refused(): void;
}
function createLine(): Line {
  const events = new Set<(frame: { data: string }) => void>();
  let settle = { started: () => {}, refused: () => {} };
  const line: Line = {
    isOn: false,
    isConnected: false,
    isClosed: false,
    address: '',
    sent: [],
    audio: {
      addListener: (_: string, listener: never) => {
        events.add(listener);
        return { remove: () => events.delete(listener) };
      },
      start: () =>
        new Promise<void>((resolve, reject) => {
          settle = {
            started() {
              line.isOn = true;
              resolve();
            },
            refused: () => reject(new Error('No microphone')),
          };
        }),
      stop: async () => {
        line.isOn = false;
      },
    } as unknown as LiveAudio,
    socket: {
      isOpen: () => line.isConnected && !line.isClosed,
      send: (text: string) => {
        if (line.socket.isOpen()) line.sent.push(JSON.parse(text));
      },
      close: () => {
        line.isClosed = true;
      },
    } as ServerSocket,
    speak: (data: string) => {
      for (const listener of events) listener({ data });
    },
    connect() {
      line.isConnected = true;
      line.socket.onOpen?.();
    },
    say: (message: object | string) =>
      line.socket.onMessage?.(typeof message === 'string' ? message : JSON.stringify(message)),
    started: () => settle.started(),
    refused: () => settle.refused(),
  };
  return line;
}

function dictate(line: Line) {
  const heard: string[] = [];
  const ending = new AbortController();
  const turn = dictateStreamedTurn(
    {
      apiBase: 'https://one.example/',
      headers: {},
      language: 'de-DE',
      signal: ending.signal,
      handlers: {
        onInterim: (text) => heard.push(`… ${text}`),
        onFinal: (text) => heard.push(text),
        onGiveUp: (reason) => heard.push(`(${reason})`),
      },
    },
    {
      audio: line.audio,
      socket(address) {
        line.address = address;
        return line.socket;
      },
    },
  );
  return { heard, ending, turn };
}

test('what is said while the socket connects reaches the server', async () => {
  const line = createLine();
  const { heard, turn } = dictate(line);
  line.started();
  expect(await turn).toBe(true);
  line.speak('first');
  line.connect();
  line.speak('second');
  expect(line.address).toBe('wss://one.example/api/voice/dictation/ws?language=de-DE');
  expect(line.sent.map(({ data }) => data)).toEqual(['first', 'second']);
  for (const message of [
    'no JSON',
    { type: 'partial', text: 7 },
    { type: 'partial', text: ' Hal ' },
  ])
    line.say(message);
  for (const text of [' ', 'Hallo', 'Ada']) line.say({ type: 'committed', text });
  expect(heard).toEqual(['… Hal', 'Hallo']);
  expect(line.sent.at(-1)).toEqual({ type: 'close' });
});

test.each<[string, (line: Line, ending: AbortController) => void, string[], boolean]>([
  ['words', (line) => line.say({ type: 'committed', text: 'Hi' }), ['Hi'], true],
  ['an error of the server', (line) => line.say({ type: 'error' }), ['(failed)'], true],
  [
    'a lost connection',
    (line) => line.socket.onClose?.({ code: 1006, reason: '' }),
    ['(failed)'],
    true,
  ],
  ['its caller', (_, ending) => ending.abort(), [], true],
])(
  'after %s the microphone is off and the socket closed, early and late',
  async (_, end, outcome, started) => {
    for (const isLate of [false, true]) {
      const line = createLine();
      const { heard, ending, turn } = dictate(line);
      if (isLate) line.started();
      line.connect();
      if (isLate) await turn;
      end(line, ending);
      if (!isLate) line.started();
      expect(await turn).toBe(started);
      expect([line.isOn, line.isClosed, heard]).toEqual([false, true, outcome]);
    }
  },
);

test('without a microphone another way of listening is used', async () => {
  const line = createLine();
  const { heard, turn } = dictate(line);
  line.refused();
  expect(await turn).toBe(false);
  expect([line.isClosed, heard]).toEqual([true, []]);
});
