/*
 * Checks how choosing a device voice deals with quick repetition, failed saving and calls. Speech
 * and storage are mocked, while the hold on call audio is the real one. Each test starts with
 * voice "one" loaded as the stored voice.
 */
import { holdCallAudio } from '../../voice/callAudioHold';
import { deviceSpeech, setVoiceForBot } from '../../voice/deviceVoices';
import { createDeviceVoiceChoice } from './deviceVoiceChoice';

const mockSpeech = { speak: jest.fn(async () => {}), stop: jest.fn(async () => {}) };
jest.mock('../../voice/speechEngine', () => ({ stopVoicePlayback: jest.fn() }));
jest.mock('../../voice/deviceVoices', () => ({
  deviceSpeech: jest.fn(async () => mockSpeech),
  deviceVoices: async () => ['one', 'two', 'three'].map((identifier) => ({ identifier })),
  voiceForBot: async () => 'one',
  setVoiceForBot: jest.fn(async () => {}),
}));

let choice: ReturnType<typeof createDeviceVoiceChoice>;
beforeEach(async () => {
  jest.clearAllMocks();
  choice = createDeviceVoiceChoice('bot-mira');
  await choice.load();
});
const current = () => choice.getSnapshot().current;

test('previews only the second of two quick choices, and ignores an error of the first', async () => {
  // Only the save of "two" fails. A newer choice exists by then, so `choose` returns without an
  // error or a revert.
  jest.mocked(setVoiceForBot).mockRejectedValueOnce(new Error('full'));
  await Promise.all([choice.choose('two', 'Mira'), choice.choose('three', ' ')]);
  expect(current()).toBe('three');
  // The name " " is blank after trimming, which selects the sentence without a name.
  expect(mockSpeech.speak.mock.calls).toEqual([["Hi, this is how I'll sound.", 'three']]);
});

test('reverts to the previous voice if saving fails', async () => {
  jest.mocked(setVoiceForBot).mockRejectedValueOnce(new Error('full'));
  await expect(choice.choose('two', 'Mira')).rejects.toThrow('Could not save that voice');
  expect(current()).toBe('one');
});

test('a call stops the preview, and prevents further choices', async () => {
  const leave = choice.followCalls();
  // Speech that never ends keeps the preview active until the call begins.
  mockSpeech.speak.mockImplementationOnce(() => new Promise(() => {}));
  void choice.choose('two', 'Mira');
  // The preview starts only after several awaited steps, and `choose` itself can't be awaited
  // here.
  while (mockSpeech.speak.mock.calls.length === 0) await new Promise(setImmediate);
  const release = holdCallAudio();
  // Once before speaking, to end earlier speech, and once because of the call.
  expect(mockSpeech.stop).toHaveBeenCalledTimes(2);
  await choice.choose('three', 'Mira');
  expect(current()).toBe('two');
  // The second choice returned before it changed or requested anything.
  expect(deviceSpeech).toHaveBeenCalledTimes(1);
  release();
  leave();
});
