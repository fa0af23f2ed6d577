/*
 * Checks the audio hold and the call sounds with fake timers and a mocked player that records its
 * calls in `players`. `pass` advances the clock and lets pending promises continue, so even
 * `pass()` with 0 ms has an effect. The sounds keep their state in the module, so each test starts
 * with an empty player list and ends with a release.
 */
import { writeStored } from '../platform/secureStore';
import { holdCallAudio, isCallAudioBusy, subscribeCallAudio } from './callAudioHold';
import {
  CALL_SOUNDS_KEY,
  nextWaitUnit,
  playCallCue,
  preloadWaitSound,
  releaseWaitSound,
  saveCallSoundsEnabled,
  startWaitSound,
  stopWaitSound,
} from './callSounds';
import * as soundless from './testing/soundlessPlayer';

jest.mock('../platform/audioPlayer', () => require('./testing/soundlessPlayer'));
jest.useFakeTimers();
const { players } = soundless;
const createPlayer = jest.spyOn(soundless, 'createAudioPlayer');
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);
/**
 * A player that was neither played nor paused compares -1 with -1 and doesn't count.
 */
const playing = () =>
  players.filter(
    ({ calls }) =>
      calls.lastIndexOf('play') > calls.lastIndexOf('pause') && !calls.includes('release'),
  );

beforeEach(() => void players.splice(0));
afterEach(releaseWaitSound);

test('the audio is reserved for calls until the last hold is released', () => {
  const changes: boolean[] = [];
  const unsubscribe = subscribeCallAudio(() => changes.push(isCallAudioBusy()));
  const [first, second] = [holdCallAudio(), holdCallAudio()];
  first();
  // Releasing the same hold twice must not free the second hold.
  first();
  expect(isCallAudioBusy()).toBe(true);
  second();
  unsubscribe();
  // Two holds and three releases notify just twice, since setting an unchanged value isn't a
  // change.
  expect(changes).toEqual([true, false]);
});

// The first number selects the tone and the second the pattern, which must differ from the
// previous one: after 1, the number 0 gives 2. A previous 0 means that no pattern has played yet.
test.each([
  [5, [0.2, 0.5], { tone: 'wood', pattern: 6 }],
  [1, [0.7, 0], { tone: 'hollow', pattern: 2 }],
  [0, [0.7, 0.99], { tone: 'hollow', pattern: 10 }],
])('after pattern %d, the random numbers %j select %j', (previous, numbers, unit) => {
  const left = [...numbers];
  expect(nextWaitUnit(previous, () => left.shift()!)).toEqual(unit);
});

test('a cue plays for at most 1.6 seconds, and not at all if call sounds are off', async () => {
  const cue = playCallCue('start');
  await pass(1599);
  expect(players[0]!.calls).toEqual(['play']);
  await pass(1);
  await cue;
  expect(players[0]!.calls).toEqual(['play', 'release']);

  await writeStored(CALL_SOUNDS_KEY, '0');
  await playCallCue('end');
  expect(players).toHaveLength(1);
  await saveCallSoundsEnabled(true);
  void playCallCue('end');
  await pass();
  expect(players).toHaveLength(2);
});

test('a cue that never loads ends after 1.6 seconds, too', async () => {
  const player = await soundless.createAudioPlayer(1);
  // This `play` never settles, so only the time limit can end the cue.
  createPlayer.mockResolvedValueOnce({ ...player, play: () => new Promise(() => {}) });
  const cue = playCallCue('start');
  await pass(1600);
  await cue;
});

test('creating a player is retried after a failure', async () => {
  createPlayer.mockRejectedValueOnce(new Error('Too many players'));
  await expect(preloadWaitSound()).rejects.toThrow('Too many players');
  await preloadWaitSound();
  // Two tones with ten patterns each. A cached failure would make the second preload reject again.
  expect(players).toHaveLength(20);
});

test('plays different units in a row until a stop fades out the last one', async () => {
  void startWaitSound();
  await pass();
  const heard: (typeof players)[number][] = [];
  for (let unit = 0; unit < 12; unit += 1) {
    const [player] = playing();
    expect(player).not.toBe(heard.at(-1));
    heard.push(player!);
    // Makes `playing` skip this unit before the reported end wakes the loop for the next one.
    player!.calls.push('pause');
    player!.report({ ended: true });
    await pass();
  }
  const [last] = playing();
  last!.calls.length = 0;
  last!.calls.push('play');
  stopWaitSound();
  // Five of six steps of 25 ms: 1 - 5/6 is 0.17. The sixth reaches 0, pauses and restores the
  // volume for the next use.
  await pass(125);
  expect(last!.calls.at(-1)).toBe('volume 0.17');
  await pass(25);
  expect(last!.calls.slice(-3)).toEqual(['volume 0.00', 'pause', 'volume 1.00']);
  await pass(5000);
  expect(playing()).toEqual([]);
});

test.each([
  ['a cue', () => playCallCue('start')],
  ['the waiting sound', startWaitSound],
  ['the preloading', preloadWaitSound],
])('the end of a call stops %s, even before it has started', async (_, begin) => {
  void begin();
  // Comes while the preference is still loading, so the raised epoch has to stop the sound
  // afterwards.
  releaseWaitSound();
  await pass(2000);
  expect(playing()).toEqual([]);
  void begin();
  await pass();
  releaseWaitSound();
  await pass();
  expect(players.filter(({ calls }) => !calls.includes('release'))).toEqual([]);
});
