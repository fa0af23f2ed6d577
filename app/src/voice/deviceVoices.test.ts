/*
 * Tests how bots get their device voices and when speech defaults to the device. The speech module
 * is mocked with a changeable list of installed voices, and the server call with one queued answer
 * per load. Stored values carry over from step to step within a test, so the order of the steps
 * matters.
 */
import type { DeviceSpeech } from '../platform/deviceSpeech';
import { readStored } from '../platform/secureStore';
import { rpc } from '../server/procedureCall';
import { setVoiceForBot, voiceForBot } from './deviceVoices';
import { loadDeviceVoiceEnabled, saveDeviceVoiceEnabled } from './speechRoute';

jest.mock('../server/procedureCall', () => ({ rpc: jest.fn() }));
jest.mock('../platform/deviceSpeech', () => ({
  loadDeviceSpeech: async (): Promise<DeviceSpeech> => ({
    voices: async () =>
      mockInstalled.map((name) => ({ identifier: `en-us-x-${name}-local`, language: 'en-US' })),
    speak: async () => {},
    stop: async () => {},
  }),
}));

/**
 * The `mock` prefix lets the hoisted `jest.mock` factory refer to this variable. It is read at
 * each `voices()` call, so a test can change the installed voices midway.
 */
let mockInstalled: string[];
beforeEach(() => {
  mockInstalled = ['ada', 'bea', 'cid'];
});

test('each bot gets its own voice and keeps it while the device has it', async () => {
  const bots = ['mira', 'otto', 'juno'];
  // The concurrent calls must take turns, or several bots could read the same assignments and pick
  // the same voice.
  const voices = await Promise.all(bots.map(voiceForBot));
  expect(new Set(voices).size).toBe(3);
  expect(await Promise.all(bots.map(voiceForBot))).toEqual(voices);

  await setVoiceForBot('mira', 'en-us-x-cid-local');
  expect(await voiceForBot('mira')).toBe('en-us-x-cid-local');
  // Mira's stored voice is no longer installed, so the one that is left is returned, even if
  // another bot holds it.
  mockInstalled = ['ada'];
  expect(await voiceForBot('mira')).toBe('en-us-x-ada-local');
  mockInstalled = [];
  expect(await voiceForBot('mira')).toBeUndefined();
});

test('until the user chooses, the server speaks if it can', async () => {
  const status = (ready: boolean) => ({ ready }) as never;
  jest.mocked(rpc).mockRejectedValueOnce(new Error('offline'));
  expect(await loadDeviceVoiceEnabled()).toBe(true);
  jest.mocked(rpc).mockResolvedValueOnce(status(true));
  expect(await loadDeviceVoiceEnabled()).toBe(false);
  expect(await readStored('wemblet.device-voice-default.read')).toBe('0');

  // A choice made during the request is not overwritten.
  let respond = (_: never) => {};
  jest.mocked(rpc).mockReturnValueOnce(
    new Promise<never>((resolve) => {
      respond = resolve;
    }),
  );
  const loading = loadDeviceVoiceEnabled('call');
  // The two loads above made the first two calls, so a third shows that this request is pending.
  while (jest.mocked(rpc).mock.calls.length < 3) await new Promise(setImmediate);
  await saveDeviceVoiceEnabled(true);
  respond(status(true));
  expect(await loading).toBe(true);
  expect(await readStored('wemblet.device-voice-default.call')).toBeFalsy();
});
