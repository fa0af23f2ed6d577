/*
 * Drives the voice settings screen through a real router against a local server, while speech,
 * call sounds and alerts are mocked. A test opens the screen from Home, presses and types by
 * accessible name, then compares what is shown with the server's own state, the requests it
 * received or the value stored on the device. Changes made straight through `server.world` stand
 * for changes made elsewhere, which the screen learns of when it reads again. The query cache and
 * the device preference outlive a render, so they are reset after each test.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { setItemAsync } from 'expo-secure-store';
import { Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { readStored, writeStored } from '../platform/secureStore';
import { rpc } from '../server/procedureCall';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { holdCallAudio } from './callAudioHold';
import { playCallCue } from './callSounds';
import { speakText } from './speechEngine';
import { DEVICE_VOICE_KEY } from './speechRoute';
import { VoiceSettings } from './voiceSettingsScreen';

// With `speakText` resolving to false and no `onStop` call, a sample counts as having no voice to
// play it.
jest.mock('./speechEngine', () => ({
  speakText: jest.fn(async () => false),
  stopSpeaking: jest.fn(),
  createSpeechOwner: () => Symbol(),
}));
jest.mock('./callSounds', () => ({ playCallCue: jest.fn(async () => {}) }));
/** Presses the last button of every alert. */
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

/**
 * `other` is pushed on top of `voice`, which stays mounted but loses focus, so its typed text can
 * survive the detour.
 */
const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  voice: VoiceSettings,
  other: () => <Text>Other</Text>,
};

let server: LocalServer;
// `mockClear` forgets the recorded calls but keeps the implementation, so a test can count its own
// alerts.
beforeEach(async () => {
  jest.mocked(presentAlert).mockClear();
  server = await signedInServer();
});
afterEach(async () => {
  queryClient.clear();
  await writeStored(DEVICE_VOICE_KEY, '');
  await server.stop();
});

/**
 * Starts at Home and pushes the screen, so that `router.back()` has somewhere to go. Real timers
 * are restored before the push, because the requests and waits that follow run on the real clock.
 */
async function open(spaceId?: string) {
  await renderRouter(routes, { initialUrl: '/' });
  jest.useRealTimers();
  await act(() => router.push({ pathname: '/voice', params: { spaceId } }));
  await screen.findByText('Choir');
  await idle();
}
const button = (name: string) => screen.getByRole('button', { name });
const field = (name: string) => screen.getByLabelText(name);
const type = (name: string, text: string) => fireEvent.changeText(field(name), text);
/** Waits until everything has loaded and no request is pending. */
const idle = () => waitFor(() => expect(button('House voices')).toBeEnabled());
/**
 * Waiting for idle afterwards lets a test check the server's state right after the press.
 */
async function press(name: string) {
  await fireEvent.press(button(name));
  await idle();
}
/**
 * Returns the decoded inputs of the requests to one procedure, in the order in which the server
 * recorded them.
 */
const sent = (path: string) =>
  server.requests
    .filter((request) => request.path === path)
    .map(({ body }) => JSON.parse(body).json);
const connections = () => server.world.voices.connectionsOf().map(({ provider }) => provider);
/**
 * Counts the status reads while away and waits for a further one after returning. Waiting for idle
 * alone could succeed at once, before the new read has started, because the buttons may still be
 * enabled from before.
 */
async function leaveAndReturn() {
  await act(() => router.push('/other'));
  const reads = sent('voice/status').length;
  await act(() => router.back());
  await waitFor(() => expect(sent('voice/status').length).toBeGreaterThan(reads));
  await idle();
}

test('a provider can be connected, selected and disconnected', async () => {
  await open();
  expect(button('Choir')).toBeSelected();
  await fireEvent.press(await screen.findByText('Tenor'));
  await idle();
  await press('Fish Audio');
  // Fish Audio has no connection yet, so choosing it sends no `voice/setVoice`: the choice stays
  // on the screen and the server keeps Choir.
  expect(screen.queryByText('Tenor')).toBeNull();
  expect(server.world.voices.status().provider).toBe('choir');
  // Eight characters with the space, but seven once trimmed, which is one short of the minimum.
  await type('API key', '1234567 ');
  expect(button('Connect')).toBeDisabled();
  await type('API key', '12345678');
  await press('Connect');
  expect(field('API key')).toHaveProp('value', '');
  expect(server.world.voices.status().provider).toBe('fish-audio');

  // Choir is connected and has a stored voice, so choosing it sends that voice again, which makes
  // it the active provider.
  await press('Choir');
  expect(server.world.voices.status()).toMatchObject({ provider: 'choir', voiceId: 'tenor' });
  // Answers the next alert with its first button instead of the last, so the disconnection is not
  // confirmed and no request is sent.
  jest.mocked(presentAlert).mockResolvedValueOnce(0);
  await press('Disconnect');
  expect(sent('voice/disconnect')).toEqual([]);
  await press('Disconnect');
  expect(connections()).toEqual(['fish-audio']);
  expect(button('Choir')).toBeSelected();
});

test('a key is only sent to the provider for which it was typed', async () => {
  await open();
  await press('Fish Audio');
  await type('API key', 'key of fish');
  // The attempt made while the server is away never reaches its request list, which is why a
  // single `voice/connect` is expected below.
  await server.leave();
  await press('Connect');
  await screen.findByText('Could not reach the server');
  await server.comeBack();
  // Makes another provider active on the server. On return, a choice without typed text would give
  // way to it, but the typed key keeps Fish Audio selected.
  server.world.voices.connect({ provider: 'house' });
  await rpc('health');
  await leaveAndReturn();
  expect(button('Fish Audio')).toBeSelected();
  expect(field('API key')).toHaveProp('value', 'key of fish');
  screen.getByText('Could not reach the server');
  await press('Connect');
  expect(screen.queryByText('Could not reach the server')).toBeNull();
  expect(sent('voice/connect')).toMatchObject([{ provider: 'fish-audio', apiKey: 'key of fish' }]);

  await type('API key', 'another key of fish');
  // Choosing another provider replaces the whole choice, including the typed form, so the key
  // can't follow.
  await press('Choir');
  expect(field('API key')).toHaveProp('value', '');
});

test('a reload updates the form only if it has no edits', async () => {
  const connect = (baseUrl: string) =>
    server.world.voices.connect({ provider: 'openai-compatible', baseUrl });
  await open();
  await press('Self-hosted');
  expect(button('Connect')).toBeDisabled();
  await type('Server URL', ' http://10.0.0.1 ');
  await press('Connect');
  expect(field('Server URL')).toHaveProp('value', 'http://10.0.0.1');

  // Typing and then deleting leaves a form equal to the saved one, which counts as unedited. The
  // next read may therefore replace the address.
  await type('API key', 'k');
  await type('API key', '');
  connect('http://10.0.0.2');
  await leaveAndReturn();
  await waitFor(() => expect(field('Server URL')).toHaveProp('value', 'http://10.0.0.2'));

  await type('API key', 'key of 2');
  connect('http://10.0.0.3');
  server.world.voices.connect({ provider: 'house' });
  await leaveAndReturn();
  expect(field('Server URL')).toHaveProp('value', 'http://10.0.0.2');
});

test('unsaved edits are confirmed before the screen closes, which waits for the save', async () => {
  await open();
  await type('API key', 'wrong key');
  // Nine characters are enough to try, so leaving saves the form through the alert's last button.
  // The server refuses the key and the screen stays open.
  await act(() => router.back());
  await screen.findByText('The provider refused this key.');
  expect(field('API key')).toHaveProp('value', 'wrong key');

  await press('Fish Audio');
  await type('API key', 'key of fish');
  await press('Connect');
  // A speech model alone needs no key.
  await type('Speech model', ' s2 ');
  // The key field is empty again after connecting, so this save sends just the trimmed model
  // through `voice/setSpeechModel`, not another `voice/connect`.
  await act(() => router.back());
  await screen.findByText('Home');
  expect(presentAlert).toHaveBeenCalledTimes(2);
  expect(sent('voice/setSpeechModel')).toEqual([
    { provider: 'fish-audio', scope: 'account', speechModel: 's2' },
  ]);
});

test('after a lost response to "Connect", another provider can be selected again', async () => {
  await open();
  await press('Fish Audio');
  await type('API key', 'key of fish');
  // The server carries out the request but its response is lost, so Fish Audio is active there
  // although the screen reports a failure. The reload after the failed save reveals this; with the
  // old status, choosing Choir would look unnecessary and send nothing.
  server.failNext('voice/connect', 'cutAfter');
  await press('Connect');
  screen.getByText('Could not reach the server');
  await press('Choir');
  expect(server.world.voices.status().provider).toBe('choir');
});

test('if selecting a provider fails, the device remains selected', async () => {
  await writeStored(DEVICE_VOICE_KEY, '1');
  // With House active, choosing Choir has to send `voice/setVoice`, the request that is made to
  // fail below. The device preference is switched off only after that request succeeds, so it is
  // still on after the failure.
  server.world.voices.connect({ provider: 'house' });
  await open();
  expect(screen.queryByRole('button', { name: 'Connect' })).toBeNull();
  server.failNext('voice/setVoice', { status: 400, body: '{"json":{"message":"Not now"}}' });
  await press('Choir');
  await screen.findByText('Not now');
  expect(button('This device')).toBeSelected();
  expect(await readStored(DEVICE_VOICE_KEY)).toBe('1');
  await press('Choir');
  expect(button('Choir')).toBeSelected();
  expect(await readStored(DEVICE_VOICE_KEY)).toBe('0');
});

test('the speech model is sent only if it has changed', async () => {
  await open();
  const quick = screen.getByRole('radio', { name: 'Choir 2 Quick' });
  // The second press finds the model already stored in the connection and sends nothing.
  for (let time = 0; time < 2; time += 1) {
    await fireEvent.press(quick);
    await idle();
    expect(quick).toBeChecked();
  }
  expect(sent('voice/setSpeechModel')).toHaveLength(1);
});

test('an interrupted sample does not report a missing provider', async () => {
  await open();
  await press('Hear a sample');
  screen.getByText('Connect a voice provider first.');
  // Calls `onStop` as an interruption would. The result is still false, but a stopped sample
  // counts as played, so no error is shown.
  jest.mocked(speakText).mockImplementationOnce(async (_, options) => {
    options?.onStop?.();
    return false;
  });
  await press('Hear a sample');
  expect(screen.queryByText('Connect a voice provider first.')).toBeNull();
});

test('nothing can be changed during a call', async () => {
  await open();
  // The hold is shared by the whole module, so it is released at the end. `idle` can't be used
  // meanwhile, because it waits for a button that the call disables.
  const release = holdCallAudio();
  for (const name of ['This device', 'House voices', 'Bass', 'Hear a sample'])
    await waitFor(() => expect(button(name)).toBeDisabled());
  release();
});

test('a space has its own provider, but can’t select the device', async () => {
  await open('space-studio');
  expect(screen.queryByText('This device')).toBeNull();
  await press('House voices');
  // House needs no key, so an empty form can be connected. The account's provider and the device
  // preference must both stay as they were.
  await press('Connect');
  expect(server.world.voices.status('space-studio').provider).toBe('house');
  expect(server.world.voices.status().provider).toBe('choir');
  expect(await readStored(DEVICE_VOICE_KEY)).toBeFalsy();
});

test('a switch is reset if its value can’t be stored', async () => {
  await open();
  const callSounds = () => screen.getByRole('switch', { name: 'Call sounds' });
  // Fails the next write to the store, after which the switch must show its former value again.
  jest.mocked(setItemAsync).mockRejectedValueOnce(new Error('Disk full'));
  await fireEvent.press(callSounds());
  await screen.findByText('Could not save that preference');
  expect(callSounds()).toBeChecked();

  await fireEvent.press(callSounds());
  await waitFor(() => expect(callSounds()).not.toBeChecked());
  // Switching the sounds off plays nothing; switching them on plays the start cue as a preview.
  expect(playCallCue).not.toHaveBeenCalled();
  await fireEvent.press(callSounds());
  await waitFor(() => expect(playCallCue).toHaveBeenCalledWith('start'));
});
