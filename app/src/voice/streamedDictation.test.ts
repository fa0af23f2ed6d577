/*
 * Drives `dictateStreamedTurn` with a fake microphone and socket, so that a test decides when
 * capture starts, when the connection opens and which messages arrive. `createLine` builds the
 * fakes and keeps what the turn did to them; `dictate` starts a turn on such a line and collects
 * its handler calls in one list. There, interim texts begin with an ellipsis, final texts are bare
 * and reasons for giving up are in parentheses, so one comparison covers the kind and order of the
 * calls.
 */
import type { LiveAudio } from '../platform/liveAudio';
import type { ServerSocket } from '../server/socket';
import { dictateStreamedTurn } from './streamedDictation';

/** Fakes of the microphone and the socket. */
interface Line {
  isOn: boolean;
  isConnected: boolean;
  isClosed: boolean;
  address: string;
  sent: { type: string; data?: string }[];
  audio: LiveAudio;
  socket: ServerSocket;
  record(data: string): void;
  connect(): void;
  receive(message: object | string): void;
  start(): void;
  refuse(): void;
}
function createLine(): Line {
  const events = new Set<(frame: { data: string }) => void>();
  // Both do nothing until the audio's `start` is called, which replaces them with functions that
  // settle its promise. A test must begin the turn before it calls `line.start()` or
  // `line.refuse()`, or the call has no effect.
  let microphone = { start: () => {}, refuse: () => {} };
  const line: Line = {
    isOn: false,
    isConnected: false,
    isClosed: false,
    address: '',
    sent: [],
    audio: {
      // The event name is ignored: each listener gets the frames of `record`.
      addListener: (_: string, listener: never) => {
        events.add(listener);
        return { remove: () => events.delete(listener) };
      },
      start: () =>
        new Promise<void>((resolve, reject) => {
          microphone = {
            start() {
              line.isOn = true;
              resolve();
            },
            refuse: () => reject(new Error('No microphone')),
          };
        }),
      stop: async () => {
        line.isOn = false;
      },
    } as unknown as LiveAudio,
    socket: {
      isOpen: () => line.isConnected && !line.isClosed,
      send: (text: string) => {
        // Text sent while the socket is not open is dropped without an error. A "close" message is
        // therefore recorded only if the turn sends it before it closes the socket.
        if (line.socket.isOpen()) line.sent.push(JSON.parse(text));
      },
      close: () => {
        line.isClosed = true;
      },
    } as ServerSocket,
    record: (data: string) => {
      for (const listener of events) listener({ data });
    },
    connect() {
      line.isConnected = true;
      line.socket.onOpen?.();
    },
    // Strings pass unchanged, so that a test can send something that isn't JSON.
    receive: (message: object | string) =>
      line.socket.onMessage?.(typeof message === 'string' ? message : JSON.stringify(message)),
    start: () => microphone.start(),
    refuse: () => microphone.refuse(),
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

test('audio from before the socket is open is sent, too', async () => {
  const line = createLine();
  const { heard, turn } = dictate(line);
  line.start();
  expect(await turn).toBe(true);
  line.record('first');
  line.connect();
  line.record('second');
  expect(line.address).toBe('wss://one.example/api/voice/dictation/ws?language=de-DE');
  // "first" was recorded before the connection opened and must be sent ahead of "second".
  expect(line.sent.map(({ data }) => data)).toEqual(['first', 'second']);
  for (const message of [
    'no JSON',
    { type: 'partial', text: 7 },
    { type: 'partial', text: ' Hal ' },
  ])
    line.receive(message);
  // The blank text adds no words, so the turn goes on. "Hallo" ends it, and "Ada" arrives too late
  // to be heard.
  for (const text of [' ', 'Hallo', 'Ada']) line.receive({ type: 'committed', text });
  expect(heard).toEqual(['… Hal', 'Hallo']);
  expect(line.sent.at(-1)).toEqual({ type: 'close' });
});

test.each<[string, (line: Line, ending: AbortController) => void, string[], boolean]>([
  ['words', (line) => line.receive({ type: 'committed', text: 'Hi' }), ['Hi'], true],
  ['an error from the server', (line) => line.receive({ type: 'error' }), ['(failed)'], true],
  [
    'a lost connection',
    (line) => line.socket.onClose?.({ code: 1006, reason: '' }),
    ['(failed)'],
    true,
  ],
  ['an abort', (_, ending) => ending.abort(), [], true],
])(
  '%s turns the microphone off and closes the socket, also while it is starting',
  async (_, end, outcome, started) => {
    // In the first pass the turn ends while the microphone is still starting, in the second once
    // it is running.
    for (const isLate of [false, true]) {
      const line = createLine();
      const { heard, ending, turn } = dictate(line);
      if (isLate) line.start();
      line.connect();
      if (isLate) await turn;
      end(line, ending);
      // The microphone comes on after the turn has ended, so it must be stopped after this point
      // for `isOn` to be false below.
      if (!isLate) line.start();
      expect(await turn).toBe(started);
      expect([line.isOn, line.isClosed, heard]).toEqual([false, true, outcome]);
    }
  },
);

test('resolves to false if the microphone is not available', async () => {
  const line = createLine();
  const { heard, turn } = dictate(line);
  line.refuse();
  expect(await turn).toBe(false);
  // The socket is closed although it never opened, and the caller learns of the failure only from
  // the result.
  expect([line.isClosed, heard]).toEqual([true, []]);
});
