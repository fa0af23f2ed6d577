/*
 * Runs the native player and recorder against a mocked expo-audio that logs each call by name and
 * can be told to fail at one. The tests then check that whatever way a recording or player ends,
 * its native object is released, and for recordings also that the file is gone and recording mode
 * is off.
 */
import { type AudioPlayer, createAudioPlayer } from './audioPlayer';
import { startAudioRecorder } from './audioRecorder';
import { fileExists, writeText } from './deviceFiles';
import type { FilePath } from './filePath';

// Tests the native implementation against a mock of expo-audio.

const mockCalls: string[] = [];
/**
 * Names of calls that should throw, such as "stop".
 */
const mockFailures = new Set<string>();
/**
 * Not cleared between tests, since only the last entry is read.
 */
const mockModes: boolean[] = [];
const FILE: FilePath = ['cache', 'Audio', 'recording-1.m4a'];

jest.mock('expo-audio', () => {
  // Logs before throwing, so a failed call still appears in the list.
  const note = (call: string) => {
    mockCalls.push(call);
    if (mockFailures.has(call)) throw new Error(`No ${call}`);
  };
  class AudioRecorder {
    /**
     * Jest hoists this mock above the imports, so the factory loads the helper itself and spells
     * out the path instead of using `FILE`.
     */
    uri = require('./deviceFiles').fileAddress(['cache', 'Audio', 'recording-1.m4a']);
    prepareToRecordAsync = async () => note('prepare');
    record = () => note('record');
    stop = async () => note('stop');
    release = () => note('release');
    getStatus = () => ({ metering: -20 });
  }
  const listen = () => ({ remove: () => note('unfollow') });
  return {
    AudioModule: { AudioRecorder },
    RecordingPresets: { HIGH_QUALITY: { extension: '.m4a', android: {}, ios: {}, web: {} } },
    setAudioModeAsync: async ({ allowsRecording }: { allowsRecording: boolean }) =>
      void mockModes.push(allowsRecording),
    createAudioPlayer: () => ({
      addListener: listen,
      pause: () => note('pause'),
      remove: () => note('remove'),
      release: () => note('release'),
    }),
  };
});

beforeEach(() => {
  mockCalls.length = 0;
  mockFailures.clear();
});

/**
 * Writes the file only after the start, because the first start deletes recordings left in the
 * cache. An empty `failing` lets every call succeed.
 */
async function record(failing: string) {
  if (failing) mockFailures.add(failing);
  const recorder = await startAudioRecorder();
  writeText(FILE, 'sound');
  return recorder;
}

test.each<[string, () => Promise<unknown>, unknown]>([
  [
    'recording finishes',
    async () => (await record('')).finish(),
    { base64: btoa('sound'), mimeType: 'audio/m4a' },
  ],
  [
    'recording is discarded twice',
    async () => {
      const recorder = await record('');
      // The first call takes the recorder away, so the second finds none and must not release it
      // again.
      await Promise.all([recorder.discard(), recorder.discard()]);
    },
    undefined,
  ],
  ['recording can’t be stopped', async () => (await record('stop')).discard(), undefined],
  ['recording fails to start', () => record('record').catch(({ message }) => message), 'No record'],
])('releases the recorder, file and microphone when %s', async (_, happens, outcome) => {
  expect(await happens()).toEqual(outcome);
  expect(mockCalls.filter((call) => call === 'release')).toHaveLength(1);
  // A last mode of false means that the recording use has been given back.
  expect([fileExists(FILE), mockModes.at(-1)]).toEqual([false, false]);
});

test('releases the native player', async () => {
  const player: AudioPlayer = await createAudioPlayer('file:///a.wav');
  player.release();
  // Compares the whole list, so the order of the calls matters too.
  expect(mockCalls).toEqual(['unfollow', 'pause', 'remove', 'release']);
});
