/** @jest-environment node */
import { ACCOUNT_SETTINGS, type SettingsTarget } from '@wemblix/client/spaces';

import type { LocalServer } from '../../../localServer/src';
import { readStored, writeStored } from '../platform/secureStore';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { holdCallAudio } from './callAudioHold';
import { speakText } from './speechEngine';
import { DEVICE_VOICE_KEY } from './speechRoute';
import { createVoiceSettings } from './voiceSettings';
import { canConnect } from './voiceSettingsState';

// By default `speakText` resolves to false, as if nothing could speak. Tests that need another
// outcome override it for one call.
jest.mock('./speechEngine', () => ({
  speakText: jest.fn(async () => false),
  stopSpeaking: jest.fn(),
  // Each owner is a new symbol, so no two are equal.
  createSpeechOwner: () => Symbol(),
}));
jest.mock('./callSounds', () => ({ playCallCue: jest.fn(async () => {}) }));

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(async () => {
  // The query cache and the stored choice outlive the server, so they are reset here to keep one
  // test from affecting the next.
  queryClient.clear();
  await writeStored(DEVICE_VOICE_KEY, '');
  await server.stop();
});

async function open(target: SettingsTarget = ACCOUNT_SETTINGS) {
  const settings = createVoiceSettings(target);
  await settings.show();
  // `state` is the function itself and not its result, so each `state()` reads the snapshot of
  // that moment.
  return { settings, state: settings.getSnapshot };
}

test('a provider is connected, chosen and left', async () => {
  const { settings, state } = await open();
  expect(state()).toMatchObject({ provider: 'choir', byDevice: false, voiceId: 'alto' });
  await settings.chooseVoice('tenor');
  await settings.chooseProvider('fish-audio');
  // Choosing a provider that isn't connected only opens its form. The server's status keeps
  // "choir" until `connect` succeeds.
  expect([state().provider, state().voices, state().status?.provider]).toEqual([
    'fish-audio',
    [],
    'choir',
  ]);
  // Seven characters and a space: the space doesn't count, so the key is still too short. The
  // eighth character below makes it acceptable.
  settings.type('apiKey', '1234567 ');
  expect(canConnect(state())).toBe(false);
  settings.type('apiKey', '12345678');
  await settings.connect();
  expect(state()).toMatchObject({ status: { provider: 'fish-audio' }, form: { apiKey: '' } });

  await settings.chooseProvider('choir');
  // The voice chosen before the switch is back, and the connected provider is active again without
  // another `connect`.
  expect(state()).toMatchObject({ status: { provider: 'choir' }, voiceId: 'tenor' });
  await settings.disconnect('choir');
  expect(state().connections.map(({ provider }) => provider)).toEqual(['fish-audio']);
});

test('what was typed outlives a return to the screen, until it is saved', async () => {
  const { settings, state } = await open();
  await settings.chooseProvider('openai-compatible');
  // Without a server address nothing is connected, so the number of connections stays at one.
  await settings.connect();
  expect(state().connections).toHaveLength(1);
  settings.type('baseUrl', ' http://10.0.0.2:8880/v1 ');
  await settings.connect();
  settings.type('ttsModel', 'kokoro');
  // Showing the screen again loads the settings but must keep the unsaved model. The address
  // returns as it was saved, without its spaces.
  await settings.show();
  expect(state().form).toMatchObject({ baseUrl: 'http://10.0.0.2:8880/v1', ttsModel: 'kokoro' });
  // Leaving for another provider, unlike returning to the screen, discards the unsaved model.
  await settings.chooseProvider('choir');
  await settings.chooseProvider('openai-compatible');
  expect(state().form.ttsModel).toBe('');
});

test('a provider that can’t be chosen leaves the device speaking', async () => {
  await writeStored(DEVICE_VOICE_KEY, '1');
  const { settings, state } = await open();
  // Changes the server directly, so the settings learn of it only through the next `show`.
  server.world.voices.connect({ provider: 'house' });
  await settings.show();
  // Fails only the next request of this kind. The device must remain the speaker both in the state
  // and in storage, since the switch to "choir" did not succeed.
  server.failNext('voice/setVoice', { status: 500 });
  await settings.chooseProvider('choir');
  expect(state()).toMatchObject({ byDevice: true, provider: 'house' });
  expect(state().actionError).toBeTruthy();
  expect(await readStored(DEVICE_VOICE_KEY)).toBe('1');
});

test('the speech model is sent once, and only when it differs', async () => {
  const { settings, state } = await open();
  // Forgets the requests made while opening, so that only those of the two saves are counted.
  server.requests.splice(0);
  await settings.saveSpeechModel(' choir-2-quick ');
  // Equals the first value once its spaces are trimmed, so no second request is sent.
  await settings.saveSpeechModel('choir-2-quick');
  const sent = server.requests.filter(({ path }) => path === 'voice/setSpeechModel');
  expect([sent.length, state().form.speechModel]).toEqual([1, 'choir-2-quick']);
});

test('a sample that was cut off is no missing provider', async () => {
  const { settings, state } = await open();
  await settings.hearSample();
  expect(state().actionError).toBe('Connect a voice provider first.');
  // Calls `onStop` before it resolves to false. That is what distinguishes an interrupted sample
  // from a missing provider, and the earlier error must be gone as well.
  jest.mocked(speakText).mockImplementationOnce(async (_, options) => {
    options?.onStop?.();
    return false;
  });
  await settings.hearSample();
  expect(state().actionError).toBeUndefined();
});

test('during a call nothing is chosen', async () => {
  const { settings, state } = await open();
  const release = holdCallAudio();
  const before = state();
  await Promise.all([
    settings.toggleDevice(),
    settings.chooseProvider('house'),
    settings.chooseVoice('bass'),
    settings.hearSample(),
  ]);
  release();
  // Compares identity and not content: the blocked actions may not even publish an equal new
  // snapshot.
  expect(state()).toBe(before);
});

test('a space has its own provider, and no say in the device', async () => {
  const { settings, state } = await open({ scope: 'space', spaceId: 'space-studio' });
  expect(state()).toMatchObject({ byDevice: false, connections: [] });
  await settings.chooseProvider('house');
  await settings.connect();
  expect(state().status?.provider).toBe('house');
  // A fresh look at the account shows that connecting the space left its provider unchanged.
  expect((await open()).state().status?.provider).toBe('choir');
  expect(await readStored(DEVICE_VOICE_KEY)).toBeFalsy();
});
