/** @jest-environment node */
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
jest.mock('../platform/deviceSpeech', () => ({ loadDeviceSpeech: jest.fn() }));

let server: LocalServer;
beforeAll(async () => {
  server = await signedInServer();
});
afterAll(() => server.stop());
beforeEach(async () => {
  players.splice(0);
  server.requests.splice(0);
  await saveDeviceVoiceEnabled(false);
});
afterEach(stopVoicePlayback);

const made = () =>
  server.requests.filter(({ path }) => path === 'speak').map(({ body }) => JSON.parse(body).text);
const until = async (isSo: () => boolean) => {
  for (let tries = 0; !isSo() && tries < 300; tries += 1)
    await new Promise((resolve) => setTimeout(resolve, 5));
  expect(isSo()).toBe(true);
};
const clip = async (number: number) => {
  await until(() => players.length >= number);
  return players[number - 1]!;
};
const end = async (number: number) => (await clip(number)).report({ ended: true });

test('a text is heard piece by piece, each made while the one before it plays', async () => {
  const speech = speakText('The room is booked. The chairs are ordered. All is well now.');
  await clip(1);
  await until(() => made().length === 2);
  expect(getVoicePlaybackState()).toMatchObject({ status: 'playing', canPause: true });
  pauseVoicePlayback();
  await end(1);
  const second = await clip(2);
  await until(() => made().length === 3);
  expect([getVoicePlaybackState().status, second.calls]).toEqual(['paused', ['pause']]);
  resumeVoicePlayback();
  expect(second.calls).toContain('play');
  await end(2);
  await end(3);
  expect(await speech).toBe(true);
  expect(getVoicePlaybackState()).toEqual({ status: 'idle', canPause: false });
});

test('a newer speech, its owner and the end of the session stop a speech, which never fails of it', async () => {
  const owner = createSpeechOwner();
  const first = speakText('The first of them.', { owner });
  await clip(1);
  const release = server.holdAnswers('voice/prepare');
  const second = speakText('The second of them.', { owner });
  expect(await first).toBe(true);
  expect(players[0]!.calls.at(-1)).toBe('release');
  stopSpeaking(createSpeechOwner());
  expect(getVoicePlaybackState().status).toBe('playing');
  stopSpeaking(owner);
  release();
  expect(await second).toBe(false);

  const third = speakText('The third of them.');
  await clip(2);
  await clearSessionToken();
  expect([await third, getVoicePlaybackState().status]).toEqual([true, 'idle']);
  const { signIn } = require('../server/signInRequests');
  await signIn(DEMO_LOGIN.email, DEMO_LOGIN.password);
});

test('a queue keeps the bar from its first text to its last', async () => {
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
  expect(states.indexOf('idle')).toBe(states.length - 1);
});

test.each([
  [402, { code: 'VOICE_OUT_OF_CREDIT' }, 'Your voice provider is out of credit.'],
  [500, 'no JSON', 'Could not speak that.'],
])('a refusal with %d is told in words', async (status, body, message) => {
  server.failNext('speak', { status, body: JSON.stringify(body) });
  await expect(speakText('Hello there.')).rejects.toThrow(message);
  expect(getVoicePlaybackState().status).toBe('idle');
});

test('without a voice of the server there is nothing to hear', async () => {
  server.failNext('voice/prepare', {
    status: 200,
    body: JSON.stringify({ json: { ready: false, utterances: [] } }),
  });
  expect(await speakVoiceSample('Hello there.', 'alto', 'button')).toBe(false);
  expect(getVoicePlaybackState().status).toBe('idle');
});

test('the device speaks where the user has chosen so, and says nothing of an emoji', async () => {
  await saveDeviceVoiceEnabled(true);
  const said: string[] = [];
  let finish = () => {};
  jest.mocked(loadDeviceSpeech).mockResolvedValue({
    voices: async () => [],
    speak: (text) =>
      new Promise((resolve) => {
        said.push(text);
        finish = resolve;
      }),
    stop: async () => finish(),
  });
  expect(await speakText('👍')).toBe(false);
  const speech = speakText('The room is booked. The chairs are ordered.');
  await until(() => said.length === 1);
  expect(getVoicePlaybackState()).toMatchObject({ status: 'playing', canPause: false });
  finish();
  await until(() => said.length === 2);
  stopVoicePlayback();
  expect(await speech).toBe(false);
  expect(made()).toEqual([]);
});
