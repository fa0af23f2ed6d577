/*
 * Checks the attachment player against a fake native sound and a recorded set of audio uses. The
 * fake `createAudioPlayer` captures the status callback in `report`, so a test can play the part
 * of the platform, while `onState` keeps the newest state for the assertions. The tests follow one
 * player through load, pause, end, failure and disposal, then let calls and other recordings
 * interrupt it. Call holds and the rule that one recording plays at a time go through the real
 * modules, whose state outlives a single test.
 */
import { type AudioPlayer, type AudioStatus, createAudioPlayer } from '../../platform/audioPlayer';
import { holdCallAudio } from '../../voice/callAudioHold';
import { type AttachmentAudioState, createAttachmentAudioPlayer } from './attachmentPlayer';

jest.mock('../../platform/audioPlayer', () => ({ createAudioPlayer: jest.fn() }));
/**
 * Audio uses that have begun and not ended. Jest hoists the mock factories above this line and
 * lets them refer to outer variables whose names start with `mock`; the set is first touched when
 * a use begins, after it was initialized.
 */
const mockUses = new Set<object>();
jest.mock('../../platform/audioMode', () => ({
  async beginAudioUse(use: object) {
    mockUses.add(use);
    return async () => mockUses.delete(use);
  },
}));

const sound = {
  play: jest.fn(),
  pause: jest.fn(),
  seekTo: jest.fn(),
  release: jest.fn(),
};
/**
 * Sends a status to the player created last. Omitted fields describe normal playback, so
 * `report({})` means playing at 0 of 9 seconds.
 */
let report: (status: Partial<AudioStatus>) => void;
let state: AttachmentAudioState;
const onState = jest.fn((next: AttachmentAudioState) => {
  state = next;
});
const resolveUri = jest.fn(async () => 'file:///clip');

beforeEach(() => {
  // Clears recorded calls but keeps implementations, so `resolveUri` and `onState` go on working.
  // `createAudioPlayer` is set again below because one test replaces it.
  jest.clearAllMocks();
  jest.mocked(createAudioPlayer).mockImplementation(async (_uri, onStatus) => {
    report = (status) =>
      onStatus?.({
        playing: true,
        currentTime: 0,
        duration: 9,
        ended: false,
        failed: false,
        ...status,
      });
    return sound as Partial<AudioPlayer> as AudioPlayer;
  });
});

test('loads a recording once, pauses it, and restarts after its end', async () => {
  const player = createAttachmentAudioPlayer(resolveUri, onState);
  const first = player.toggle();
  // Ignored, since the first start is still in progress. Without that check, this press would
  // start a second run.
  await player.toggle();
  await first;
  expect(state).toMatchObject({ loading: false, playing: true });
  expect(mockUses).toEqual(new Set([{ background: true, exclusive: true }]));
  await player.toggle();
  expect([state.playing, mockUses.size]).toEqual([false, 0]);
  await player.toggle();
  expect(sound.seekTo).not.toHaveBeenCalled();
  // The status still says `playing: true`, but `ended` wins, so the state becomes paused at 9 and
  // the next press seeks to 0 first.
  report({ ended: true, currentTime: 9 });
  report({ playing: false, currentTime: 9 });
  expect(state).toMatchObject({ playing: false, currentTime: 9 });
  await player.toggle();
  expect(sound.seekTo).toHaveBeenCalledWith(0);
  // One load serves all presses: three starts and one pause.
  expect([resolveUri, sound.pause, sound.play].map(({ mock }) => mock.calls.length)).toEqual([
    1, 1, 3,
  ]);
});

test('reports an error, and retries from the start', async () => {
  const player = createAttachmentAudioPlayer(resolveUri, onState);
  resolveUri.mockRejectedValueOnce(new Error('offline'));
  await player.toggle();
  expect(state).toMatchObject({ loading: false, playing: false, error: true });
  await player.toggle();
  expect(state).toMatchObject({ playing: true, error: false });
  report({ failed: true });
  expect(state).toMatchObject({ playing: false, error: true });
  // The failed fetch had no sound to release, so the single release belongs to the playback
  // failure. It also drops the player, which is why the next press fetches a third time.
  expect(sound.release).toHaveBeenCalledTimes(1);
  await player.toggle();
  expect(resolveUri).toHaveBeenCalledTimes(3);
});

test('does not play after it was disposed', async () => {
  const gone = createAttachmentAudioPlayer(resolveUri, onState);
  const fetching = gone.toggle();
  gone.dispose();
  await fetching;
  // Disposal during the fetch is noticed before a native player is created.
  expect(createAudioPlayer).not.toHaveBeenCalled();

  const playing = createAttachmentAudioPlayer(resolveUri, onState);
  await playing.toggle();
  playing.dispose();
  expect(sound.release).toHaveBeenCalledTimes(1);
  onState.mockClear();
  report({});
  expect(onState).not.toHaveBeenCalled();
});

test('pauses for calls and other recordings', async () => {
  const player = createAttachmentAudioPlayer(resolveUri, onState);
  await player.toggle();
  const release = holdCallAudio();
  expect(state.playing).toBe(false);
  release();
  // The end of a call doesn't resume the recording, so this press starts it again.
  await player.toggle();
  expect(state.playing).toBe(true);
  const other = createAttachmentAudioPlayer(resolveUri, () => {});
  await other.toggle();
  expect(state.playing).toBe(false);
  for (const each of [player, other]) each.dispose();
});

test('only the last of several recordings plays that were tapped while they were loading', async () => {
  // Resolvers of the pending loads, which keep both files loading until the test finishes them.
  const loaded: (() => void)[] = [];
  const loads = ['0', '1'].map((uri) =>
    jest.fn(() => new Promise<string>((resolve) => loaded.push(() => resolve(uri)))),
  );
  const sounds = loads.map(() => ({ ...sound, play: jest.fn(), release: jest.fn() }));
  jest
    .mocked(createAudioPlayer)
    .mockImplementation(async (uri) => sounds[Number(uri)] as Partial<AudioPlayer> as AudioPlayer);
  const states: AttachmentAudioState[] = [];
  const [a, b] = loads.map((load, index) =>
    createAttachmentAudioPlayer(load, (next) => {
      states[index] = next;
    }),
  );
  const taps = [a!.toggle(), b!.toggle()];
  expect(states.map(({ loading }) => loading)).toEqual([false, true]);
  // Cancels the start of `b` and joins the load of `a` that is still running, hence one load each
  // at the end.
  taps.push(a!.toggle());
  expect(states.map(({ loading }) => loading)).toEqual([true, false]);
  for (const finish of loaded) finish();
  await Promise.all(taps);
  expect(states.map(({ loading, playing }) => loading || playing)).toEqual([true, false]);
  expect(sounds.map(({ play }) => play.mock.calls.length)).toEqual([1, 0]);
  expect(loads.map(({ mock }) => mock.calls.length)).toEqual([1, 1]);

  for (const player of [a, b]) player!.dispose();
  // The cancelled recording kept its loaded sound too, so both need a release.
  expect(sounds.map(({ release }) => release.mock.calls.length)).toEqual([1, 1]);
});

test('a call cancels the start of a recording', async () => {
  const player = createAttachmentAudioPlayer(resolveUri, onState);
  const tap = player.toggle();
  // Takes and releases the hold at once: even a brief call cancels the pending start, without
  // reporting an error.
  holdCallAudio()();
  await tap;
  expect(sound.play).not.toHaveBeenCalled();
  expect(state).toMatchObject({ loading: false, playing: false, error: false });
  await player.toggle();
  expect(state.playing).toBe(true);
  player.dispose();
});
