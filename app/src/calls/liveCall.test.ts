/*
 * Exercises live calls at two levels: directly through `startLiveCall`, for echo muting, playback
 * and device reports, and through the call controller, for the ways a call ends, is transferred or
 * falls back to turns. `fakeEnds` plays both the audio device and the server's socket: it records
 * what the app sends and plays, and lets a test act as server or microphone. Time is simulated and
 * moves on with `pass`. Each connection needs `ready` first, because only then does the call
 * listen to the microphone.
 */
import { base64OfBytes } from '@wemblix/client/text';

import type { LiveAudio, LiveAudioStatus } from '../platform/liveAudio';
import type { ServerSocket } from '../server/socket';
import { nativeLiveAudio } from '../voice/liveAudioUse';
import { endCall, startCall, toggleMute } from './callController';
import type { CallOperations } from './callOperations';
import { getSnapshot } from './callStore';
import { type LiveCallHandlers, startLiveCall } from './liveCall';
import { pass } from './testing/spokenCall';

jest.mock('../platform/liveAudio', () => ({ loadLiveAudio: () => ({}) }));

// `startLiveCall` reads `Date.now` by default, so playback positions and timeouts advance on the
// same fake clock.
beforeEach(() => void jest.useFakeTimers({ now: 1_000_000 }));
// The call store is shared by the whole module: a call left open, such as one that continues by
// turns, would leak into the next test.
afterEach(() => endCall());

/** Samples of a constant level, from 0 to 1. */
const sound = (level: number, samples: number) =>
  base64OfBytes(new Uint8Array(new Int16Array(samples).fill(level * 32_768).buffer));
/**
 * The server's audio has 24,000 samples of 2 bytes per second. The default 0.1 s is 2,400 samples,
 * or 4,800 bytes, which become 6,400 base64 characters.
 */
const voice = (level: number, seconds = 0.1) => sound(level, 24_000 * seconds);
/** A microphone frame. */
const frame = (level: number) => sound(level, 640);

/** Fakes of the device's audio and the server's socket. */
function fakeEnds() {
  const sent: { type: string; [field: string]: unknown }[] = [];
  // Chunks in playing order, with "cut" wherever the playback was cleared.
  const played: string[] = [];
  const listeners: Record<string, (event: never) => void> = {};
  let isRunning = false;
  // The close code, or undefined while the socket is open.
  let closed: number | undefined;
  const socket: ServerSocket = {
    isOpen: () => closed === undefined,
    send: (text) => void sent.push(JSON.parse(text)),
    // Records the code without calling `onClose`. Only `drop` simulates a close that the app hears
    // about.
    close: (code) => {
      closed = code;
    },
  };
  const audio: LiveAudio = {
    addListener(event: string, listener: (event: never) => void) {
      listeners[event] = listener;
      return { remove: () => delete listeners[event] };
    },
    async start() {
      // The microphone turns on 50 ms after the request, even if `stop` was called meanwhile. A
      // call that ends during the start therefore has to stop the engine once the start is
      // complete.
      await new Promise((resolve) => setTimeout(resolve, 50));
      isRunning = true;
    },
    async stop() {
      isRunning = false;
    },
    play: (chunk) => void played.push(chunk),
    clearPlayback: () => void played.push('cut'),
    setSpeaker() {},
  };
  return {
    sent,
    played,
    audio,
    socket: () => socket,
    isMicrophoneOn: () => isRunning,
    isConnected: () => closed === undefined,
    server: (message: object) => socket.onMessage?.(JSON.stringify(message)),
    // Marks the socket as closed before notifying the app, so that anything sent from `onClose` is
    // already refused.
    drop: (code: number) => {
      closed = code;
      socket.onClose?.({ code, reason: '' });
    },
    hear: (data: string) => listeners.onAudio?.({ data } as never),
    status: (status: LiveAudioStatus) => listeners.onStatus?.(status as never),
  };
}

const noHandlers: LiveCallHandlers = {
  onReady() {},
  onPhase() {},
  onTranscript() {},
  onTurnComplete() {},
  onToolStatus() {},
  onTransfer() {},
  onOutputs() {},
  onReplyOutput() {},
  onEnded() {},
  onError() {},
};

async function connected() {
  const ends = fakeEnds();
  const phases: string[] = [];
  const call = startLiveCall(
    {
      apiBase: 'https://home.example//',
      headers: {},
      target: { botId: 'mira', callId: 'a' },
      handlers: { ...noHandlers, onPhase: (phase) => phases.push(phase) },
    },
    ends,
  );
  ends.server({ type: 'ready' });
  // Lets the fake microphone finish its 50 ms start.
  await pass(50);
  /** For each microphone frame, returns "x" if its sound is sent, "-" if it is replaced by silence. */
  const heard = (...frames: string[]) => {
    const before = ends.sent.length;
    frames.forEach(ends.hear);
    // Silence consists of zero bytes, which base64 encodes as "A" only. The 1,280 bytes of a frame
    // are not divisible by 3, so padding follows.
    return ends.sent.slice(before).map(({ data }) => (/^A+=*$/.test(String(data)) ? '-' : 'x'));
  };
  return { ...ends, phases, call, heard };
}

test('the bot’s echo is muted, but the user can speak over it', async () => {
  const { server, status, heard, phases } = await connected();
  const [quiet, loud] = [frame(0.03), frame(0.1)];
  expect(heard(quiet)).toEqual(['x']);
  server({ type: 'audio', data: voice(0.2, 1) });
  await pass(500);
  // Halfway through the bot's second of speech, one loud frame is not enough: the second in a row
  // gets through, and the next quiet one is muted again.
  expect(heard(quiet, loud, loud, quiet)).toEqual(['-', '-', 'x', '-']);
  await pass(650);
  // The reply began 1,150 ms ago and lasts 1,000 ms, so its echo is still muted 150 ms after the
  // end. At 170 ms, even a quiet frame passes.
  expect(heard(frame(0.01))).toEqual(['-']);
  await pass(20);
  expect(heard(frame(0.01))).toEqual(['x']);
  expect(phases).toEqual(['listening', 'speaking', 'listening']);

  // Without echo cancellation, the microphone is muted until the echo has faded.
  status({ state: 'running', voiceProcessing: false });
  server({ type: 'audio', data: voice(0.2) });
  await pass(450);
  // Here even two loud frames are muted, 350 ms after the end of a 100 ms reply. At 410 ms, the
  // first one passes.
  expect(heard(loud, loud)).toEqual(['-', '-']);
  await pass(60);
  expect(heard(loud)).toEqual(['x']);
});

test('the phone continues what the computer has not played yet', async () => {
  const { server, played } = await connected();
  const second = voice(0.1, 1);
  server({ type: 'reply_output', output: 'computer' });
  server({ type: 'audio', data: second });
  await pass(750);
  server({ type: 'reply_output', output: 'caller', reason: 'lost' });
  // 32,000 base64 characters are 24,000 bytes, or 0.5 s. Although 750 ms have passed, the phone
  // resumes at 500 ms: repeating a little is accepted, losing words is not.
  expect(played).toEqual(['cut', second.slice(32_000)]);
});

test('each change of the audio state is reported once, up to 20 changes', async () => {
  const { sent, status } = await connected();
  status({ state: 'started' });
  status({ state: 'started' });
  status({ state: 'sleeping' });
  // The reasons differ, so none of these counts as a repetition. "started" takes the first of the
  // 20 reports and 19 of these follow. The unknown state "sleeping" takes none, so `reports[1]` is
  // the first of these, its reason cut from 100 to 80 characters.
  for (let index = 0; index < 30; index += 1)
    status({ state: 'running', reason: `${index}`.padEnd(100, '.') });
  const reports = sent.filter(({ type }) => type === 'device_audio');
  expect(reports).toHaveLength(20);
  expect(reports[1]?.reason).toHaveLength(80);
});

/** Starts a call through the controller, with fake audio and sockets. */
async function appCall(replaced: Partial<CallOperations> = {}) {
  // One entry per connection: a transfer adds another, and `live()` returns the latest at the time
  // it is called.
  const ends: ReturnType<typeof fakeEnds>[] = [];
  const log: string[] = [];
  startCall(
    { botId: 'mira', botName: 'Mira', answered: { callId: 'first' } },
    {
      async live(target, handlers) {
        const next = fakeEnds();
        ends.push(next);
        log.push(`live: ${target.botId}${target.transferToken ? ' by transfer' : ''}`);
        return startLiveCall({ apiBase: 'https://a.example', headers: {}, target, handlers }, next);
      },
      async dictate() {
        log.push('by turns');
        return true;
      },
      endCall: async (_botId, callId) => log.push(`ended ${callId}`),
      cue: async () => {},
      waitSound() {},
      watch: () => () => {},
      stopSpeaking() {},
      ...replaced,
    },
  );
  await pass();
  return { ends, log, live: () => ends.at(-1)! };
}

type Live = ReturnType<typeof fakeEnds>;
const ready = async (live: Live) => {
  live.server({ type: 'ready' });
  await pass(50);
  // The first frame clears the microphone timer, which would otherwise fail the call as silent
  // after 8 seconds.
  live.hear(frame(0.1));
};

test.each<[how: string, end: (live: Live) => unknown, log: string[], isOver: boolean]>([
  ['before the server is ready', () => endCall(), ['ended first'], true],
  [
    'while the microphone starts',
    async (live) => {
      live.server({ type: 'ready' });
      // The microphone needs 50 ms to start, so the call ends in the middle of it.
      await pass(20);
      endCall();
    },
    [],
    true,
  ],
  [
    'by the user',
    async (live) => {
      await ready(live);
      endCall();
    },
    [],
    true,
  ],
  [
    'by the server, after the last words',
    async (live) => {
      await ready(live);
      live.server({ type: 'audio', data: voice(0.2, 2) });
      live.server({ type: 'ended', farewell: 'Bye' });
      await pass(1900);
      // The two-second reply still has 100 ms to play, so the call must not be over yet.
      expect(getSnapshot()).toBeDefined();
    },
    [],
    true,
  ],
  [
    'by a lost connection, with an error',
    async (live) => {
      await ready(live);
      // After `ready`, code 1006 ends the call with an error. Before `ready`, the same code makes
      // the call continue by turns.
      live.drop(1006);
      expect(getSnapshot()?.caption).toBe('The call lost its connection. Call again to reconnect.');
    },
    [],
    true,
  ],
  [
    'by a voice provider without credit, with its reason',
    async (live) => {
      await ready(live);
      // The caption follows from the code; the server's own message, "quota", is not shown.
      live.server({ type: 'error', code: 'VOICE_OUT_OF_CREDIT', message: 'quota' });
      expect(getSnapshot()?.caption).toBe('Your voice provider is out of credit.');
    },
    [],
    true,
  ],
  ['because live calls are unavailable', (live) => live.drop(4503), ['by turns'], false],
  ['by a proxy without WebSocket support', (live) => live.drop(1006), ['by turns'], false],
  ['by a server that is never ready', () => pass(10_000), ['by turns'], false],
])('a live call ended %s closes microphone and socket', async (_how, end, log, isOver) => {
  const call = await appCall();
  await end(call.live());
  // Long enough for the last words to finish and for an error caption to give way to the end of
  // the call.
  await pass(4000);
  expect(call.log).toEqual(['live: mira', ...log]);
  expect(getSnapshot() === undefined).toBe(isOver);
  expect(call.live().isMicrophoneOn()).toBe(false);
  expect(call.live().isConnected()).toBe(false);
});

test('a call stays muted when it is transferred to another bot', async () => {
  const call = await appCall();
  await ready(call.live());
  toggleMute(true);
  call.live().server({ type: 'reply_output', output: 'caller', reason: 'lost' });
  expect(getSnapshot()?.notice).toBeDefined();
  const target = { targetBotId: 'otto', targetBotName: 'Otto', transferToken: 'token' };
  // Lacks the bot's name, so it is ignored. The log below shows a single new connection.
  call.live().server({ type: 'transfer', transferToken: 'token', targetBotId: 'otto' });
  call.live().server({ type: 'transfer', ...target, summary: 'The flour' });
  await pass();
  expect(call.log).toEqual(['live: mira', 'live: otto by transfer']);
  expect(getSnapshot()).toMatchObject({ botName: 'Otto', caption: 'The flour', muted: true });
  expect(getSnapshot()?.notice).toBeUndefined();
  expect(call.ends[0]!.isConnected()).toBe(false);
  await ready(call.live());
  // The new connection is told of the mute by `audio_end`, and the loud frame from `ready` is not
  // sent.
  expect(call.live().sent.map(({ type }) => type)).toEqual(['audio_end']);
});

test('if the microphone delivers no audio, this call and later ones are held by turns', async () => {
  const call = await appCall();
  call.live().server({ type: 'ready' });
  // No frame is ever heard, so the timer that `ready` started expires exactly now.
  await pass(8000);
  expect(call.log).toEqual(['live: mira', 'by turns']);
  // The report has to precede the failure, which closes the socket: afterwards nothing can be
  // sent.
  expect(call.live().sent).toEqual([{ type: 'device_audio', state: 'silent' }]);
  expect(call.live().isMicrophoneOn()).toBe(false);
  // Giving up live audio outlasts the call, and also this test: a test placed after it would find
  // no native audio.
  expect(nativeLiveAudio()).toBeNull();
  endCall();
  await pass();
  // The conversation by turns has a call id of its own, so the last call ended is not "first".
  expect(call.log.at(-1)).toMatch(/^ended (?!first)/);
});
