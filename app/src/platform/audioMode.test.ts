/*
 * Checks that the audio mode is always derived from the uses still registered, by reading the
 * options of the latest `setAudioModeAsync` call.
 */
import { setAudioModeAsync } from 'expo-audio';

import { beginAudioUse } from './audioMode';

jest.mock('expo-audio', () => ({ setAudioModeAsync: jest.fn(async () => {}) }));

const mode = () => jest.mocked(setAudioModeAsync).mock.lastCall?.[0];

test('combines the modes of all current uses, and keeps the others when one ends', async () => {
  const endCall = await beginAudioUse({ background: true });
  const endOld = await beginAudioUse({ recording: true });
  const endNew = await beginAudioUse({ recording: true });
  await endOld();
  // Ending a use twice has no effect; in particular it must not end `endNew`'s recording, although
  // both were registered with equal options.
  await endOld();
  expect(mode()).toMatchObject({ allowsRecording: true, shouldPlayInBackground: true });
  await endNew();
  expect(mode()).toMatchObject({ allowsRecording: false, shouldPlayInBackground: true });
  await endCall();
  expect(mode()).toMatchObject({ playsInSilentMode: true, shouldPlayInBackground: false });
  const endRing = await beginAudioUse({ obeysSilence: true });
  expect(mode()).toMatchObject({ playsInSilentMode: false });
  await endRing();

  // Only the next call fails. The rejected use must not stay registered, which shows once an empty
  // use applies the mode again.
  jest.mocked(setAudioModeAsync).mockRejectedValueOnce(new Error('busy'));
  await expect(beginAudioUse({ recording: true })).rejects.toThrow('busy');
  await (await beginAudioUse({}))();
  expect(mode()).toMatchObject({ allowsRecording: false });
});
