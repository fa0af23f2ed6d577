/** @jest-environment node */
import { waitFor } from '@testing-library/react-native';

import { DEMO_LOGIN, type LocalServer } from '../../../localServer/src';
import { loadDeviceSpeech } from '../platform/deviceSpeech';
import { signedInServer } from '../server/testing/realServer';
import { clearSessionToken } from '../session/sessionToken';
import { getVoicePlaybackState, type VoicePlaybackState } from './playbackState';
import {
  createSpeechOwner,
  pauseVoicePlayback,
  resumeVoicePlayback,
  speakQueue,
  speakText,
  speakVoiceSample,
  stopSpeaking,
  stopVoicePlayback,
  subscribeVoicePlayback,
} from './speechEngine';
import { saveDeviceVoiceEnabled } from './speechRoute';
import { players } from './testing/soundlessPlayer';

jest.mock('../platform/audioPlayer', () => require('./testing/soundlessPlayer'));
jest.mock('../platform/audioMode', () => ({ beginAudioUse: async () => async () => {} }));
// Has no result until the tests of the device's voice provide one. The others use the server's
// voice.
jest.mock('../platform/deviceSpeech', () => ({ loadDeviceSpeech: jest.fn() }));

let server: LocalServer;
beforeAll(async () => {
  server = await signedInServer();
});
afterAll(() => server.stop());
// `splice` empties the arrays in place, since the fake player and the server keep adding to the
// same ones. The saved choice of voice would otherwise carry over from one test to the next.
beforeEach(async () => {
  players.splice(0);
  server.requests.splice(0);
  await saveDeviceVoiceEnabled(false);
});
// The current speech is state of the module, so one left by a failed test would reach into the
// next.
afterEach(stopVoicePlayback);

const requestedTexts = () =>
  server.requests.filter(({ path }) => path === 'speak').map(({ body }) => JSON.parse(body).text);
/**
 * Counts from 1. The requests to the local server take real time, so it waits until that many
 * players have been created.
 */
const clip = async (number: number) => {
  await waitFor(() => expect(players.length).toBeGreaterThanOrEqual(number));
  return players[number - 1]!;
};
const end = async (number: number) => (await clip(number)).report({ ended: true });

test('while an utterance is playing, the next one is requested', async () => {
  const speech = speakText('The room is booked. The chairs are ordered. All is well now.');
  await clip(1);
  // The second text is requested although the first clip has not ended.
  await waitFor(() => expect(requestedTexts()).toHaveLength(2));
  expect(getVoicePlaybackState()).toMatchObject({ status: 'playing', canPause: true });
  // The pause belongs to the speech and not to the clip. The second clip, created while it lasts,
  // is therefore told to pause and not to play.
  pauseVoicePlayback();
  await end(1);
  const second = await clip(2);
  await waitFor(() => expect(requestedTexts()).toHaveLength(3));
  expect([getVoicePlaybackState().status, second.calls]).toEqual(['paused', ['pause']]);
  resumeVoicePlayback();
  expect(second.calls).toContain('play');
  await end(2);
  await end(3);
  expect(await speech).toBe(true);
  expect(getVoicePlaybackState()).toEqual({ status: 'idle', canPause: false });
});

test('a new speech, the owner and the end of the session stop a speech without an error', async () => {
  const owner = createSpeechOwner();
  const first = speakText('The first of them.', { owner });
  await clip(1);
  // Keeps the second speech in its preparation, before it has any clip.
  const release = server.holdAnswers('voice/prepare');
  const second = speakText('The second of them.', { owner });
  // Resolves to true because its clips had begun. The second speech, stopped before that, resolves
  // to false.
  expect(await first).toBe(true);
  expect(players[0]!.calls.at(-1)).toBe('release');
  // Each call creates a unique symbol, so this owner matches no speech, and the second one goes
  // on.
  stopSpeaking(createSpeechOwner());
  expect(getVoicePlaybackState().status).toBe('playing');
  stopSpeaking(owner);
  release();
  expect(await second).toBe(false);

  const third = speakText('The third of them.');
  // The second speech created no player, so the third speech's clip is number 2.
  await clip(2);
  // Changes the session generation, to which the engine subscribes with its first speech.
  await clearSessionToken();
  expect([await third, getVoicePlaybackState().status]).toEqual([true, 'idle']);
  // The tests after this one share the server and need a signed-in session again.
  const { signIn } = require('../server/signInRequests');
  await signIn(DEMO_LOGIN.email, DEMO_LOGIN.password);
});

test('the playback state stays active between the texts of a queue', async () => {
  const states: VoicePlaybackState['status'][] = [];
  const unsubscribe = subscribeVoicePlayback(() => states.push(getVoicePlaybackState().status));
  const speaker = { name: 'Otto', color: '#123456' };
  const queue = speakQueue([
    { text: 'The first reply.', botId: 'bot-otto', messageId: 'm1', speaker },
    { text: 'The second reply.', botId: 'bot-otto', messageId: 'm2', speaker },
  ]);
  await end(1);
  await clip(2);
  expect(getVoicePlaybackState()).toMatchObject({ messageId: 'm2', speaker });
  await end(2);
  expect(await queue).toBe(true);
  unsubscribe();
  // The first `idle` must be the last state, so there is none between the two texts. `beginSpeech`
  // sets the idle state as well, which must not notify subscribers if nothing has changed.
  expect(states.indexOf('idle')).toBe(states.length - 1);
});

// A known code has a message of its own. An answer without one leads to the general message.
test.each([
  [402, { code: 'VOICE_OUT_OF_CREDIT' }, 'Your voice provider is out of credit.'],
  [500, 'no JSON', 'Could not speak that.'],
])('an error %d rejects with a user-facing message', async (status, body, message) => {
  server.failNext('speak', { status, body: JSON.stringify(body) });
  await expect(speakText('Hello there.')).rejects.toThrow(message);
  expect(getVoicePlaybackState().status).toBe('idle');
});

test('a voice sample resolves to false if the server has no voice', async () => {
  server.failNext('voice/prepare', {
    status: 200,
    body: JSON.stringify({ json: { ready: false, utterances: [] } }),
  });
  // A sample that was stopped would resolve to true, so false tells the caller that no voice is
  // ready.
  expect(await speakVoiceSample('Hello there.', 'alto', 'button')).toBe(false);
  expect(getVoicePlaybackState().status).toBe('idle');
});

describe('if the user has chosen the device’s voice', () => {
  // The empty list of voices matters when `speak` fails: the engine then counts as missing, and
  // the speech resolves to false instead of rejecting.
  const device = {
    voices: async () => [],
    speak: jest.fn<Promise<void>, [string]>(),
    stop: jest.fn(async () => {}),
  };
  // Runs after the outer `beforeEach`, so it overrides the choice saved there.
  beforeEach(async () => {
    jest.mocked(loadDeviceSpeech).mockResolvedValue(device);
    await saveDeviceVoiceEnabled(true);
  });

  test('the device speaks, but skips emoji', async () => {
    const said: string[] = [];
    // Does nothing at first, because the engine stops the device once before the first utterance.
    // Each utterance then puts its own `resolve` here.
    let finish = () => {};
    device.speak.mockImplementation(
      (text) =>
        new Promise((resolve) => {
          said.push(text);
          finish = resolve;
        }),
    );
    // Stopping ends the utterance that is being spoken, so that the engine's loop can go on and
    // notice the abort.
    device.stop.mockImplementation(async () => finish());
    // No utterance is left without the emoji, so nothing reaches `said`.
    expect(await speakText('👍')).toBe(false);
    const speech = speakText('The room is booked. The chairs are ordered.');
    await waitFor(() => expect(said).toHaveLength(1));
    expect(getVoicePlaybackState()).toMatchObject({ status: 'playing', canPause: false });
    finish();
    await waitFor(() => expect(said).toHaveLength(2));
    stopVoicePlayback();
    // Unlike clips from the server, a speech by the device resolves to false even if it was
    // stopped after it had begun.
    expect(await speech).toBe(false);
    expect(requestedTexts()).toEqual([]);
  });

  test('no voice is available without a speech engine', async () => {
    // The only text of the queue can't be spoken, so the queue resolves to false. After a first
    // text that was spoken, it would resolve to true.
    device.speak.mockRejectedValue(new Error());
    expect(await speakQueue([{ text: 'The room is booked.' }])).toBe(false);
    expect(getVoicePlaybackState().status).toBe('idle');
  });
});
