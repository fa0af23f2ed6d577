/*
 * Plays two chunks while the microphone request is still open, then settles that request in four
 * ways and counts the chunks that reach the loudspeaker. Fakes replace the browser's audio
 * classes, and `played` counts the started pieces. The audio object is cached by its module, so
 * the cases share one and each start replaces what the previous case left running.
 */
import { loadLiveAudio } from './liveAudio.web';

/** Two samples of 16 bits. */
const CHUNK = 'AAAAAA==';

let allowMicrophone: () => void;
let refuseMicrophone: () => void;
let played: number;

beforeEach(() => {
  played = 0;
  const microphone = { getTracks: () => [], getAudioTracks: () => [] };
  const getUserMedia = () =>
    new Promise((resolve, reject) => {
      // `start()` gets here without awaiting anything, so both functions are set before `act`
      // runs.
      allowMicrophone = () => resolve(microphone);
      refuseMicrophone = () => reject(new Error('NotAllowedError'));
    });
  class FakeContext {
    currentTime = 0;
    audioWorklet = { addModule: async () => {} };
    createMediaStreamSource = () => ({ connect() {} });
    createBuffer = (_channels: number, length: number) => ({
      duration: 1,
      getChannelData: () => new Float32Array(length),
    });
    createBufferSource = () => ({
      connect() {},
      start() {
        played += 1;
      },
      stop() {},
    });
    close = async () => {};
  }
  Object.assign(globalThis, {
    navigator: { mediaDevices: { getUserMedia } },
    AudioContext: FakeContext,
    AudioWorkletNode: class {
      port = {};
    },
  });
  URL.createObjectURL = () => 'blob:capture';
  URL.revokeObjectURL = () => {};
});

type Audio = NonNullable<ReturnType<typeof loadLiveAudio>>;

test.each<[title: string, act: (audio: Audio) => unknown, playedAtStart: number]>([
  ['is played once it is on', () => allowMicrophone(), 2],
  [
    'is dropped if the user interrupts the bot',
    (audio) => {
      audio.clearPlayback();
      allowMicrophone();
    },
    0,
  ],
  [
    'is dropped if the call ends',
    (audio) => {
      void audio.stop();
      allowMicrophone();
    },
    0,
  ],
  ['is dropped if it is refused', () => refuseMicrophone(), 0],
])('what arrives before the microphone is on %s', async (_title, act, playedAtStart) => {
  const audio = loadLiveAudio()!;
  // A refusal rejects the start. Caught here, it still lets the last case reach its final count.
  const start = audio.start().catch(() => {});
  audio.play(CHUNK);
  audio.play(CHUNK);
  // Both chunks are queued now, as the request hasn't been answered.
  expect(played).toBe(0);
  act(audio);
  await start;
  expect(played).toBe(playedAtStart);
});
