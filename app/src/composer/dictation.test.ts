import { composerText, withFieldText } from '@wemblix/client/composer';
import { createObservableStore } from '@wemblix/client/state';

import { type ListenOptions, speechRecognizer } from '../voice/speechRecognizer';
import { createDictation } from './dictation';

let mockTurn: ListenOptions;
let mockIsAllowed: boolean;
let mockIsInstalled: boolean;
jest.mock('../voice/speechRecognizer', () => ({
  speechRecognizer: {
    isInstalled: async () => mockIsInstalled,
    available: async () => mockIsInstalled && mockIsAllowed,
    listen: jest.fn(async (options) => {
      mockTurn = options;
    }),
    commit: jest.fn(),
    stop: jest.fn(),
  },
}));
const flushPromises = () => new Promise((resolve) => setTimeout(resolve));

function open(draft = '') {
  const composer = createObservableStore(composerText(draft));
  const dictation = createDictation(composer);
  return { composer, dictation, text: () => composer.getSnapshot().text };
}
async function listening(draft: string) {
  const opened = open(draft);
  opened.dictation.toggleDictation();
  await flushPromises();
  expect(opened.dictation.getSnapshot()).toEqual({ listening: true });
  return opened;
}

beforeEach(() => {
  mockIsAllowed = true;
  mockIsInstalled = true;
  jest.clearAllMocks();
});

test('appends the recognized text to the draft, and a second press ends dictation', async () => {
  const { dictation, composer, text } = await listening('hello ');
  expect(mockTurn.mode).toBe('manual');
  mockTurn.onInterim('see');
  expect(text()).toBe('hello see');
  expect(composer.getSnapshot().selection).toEqual({ start: 9, end: 9 });
  jest.mocked(speechRecognizer.commit).mockImplementationOnce(() => mockTurn.onFinal(' see you '));
  dictation.toggleDictation();
  expect([text(), dictation.getSnapshot().listening]).toEqual(['hello see you', false]);
});

test('keeps what is typed between the recognized words', async () => {
  const { dictation, composer, text } = await listening('');
  mockTurn.onInterim('see you');
  composer.update((current) => withFieldText(current, 'see you at 5 ', []));
  mockTurn.onInterim('see you');
  expect(text()).toBe('see you at 5 ');
  mockTurn.onInterim('see you tomorrow');
  expect(text()).toBe('see you at 5 tomorrow');
  composer.update((current) => withFieldText(current, 'See you at 5 tomorrow!', []));
  const last = () => mockTurn.onFinal('see you tomorrow');
  jest.mocked(speechRecognizer.commit).mockImplementationOnce(last);
  dictation.toggleDictation();
  expect([text(), dictation.getSnapshot().listening]).toEqual(['See you at 5 tomorrow!', false]);
  // The same words again, in another dictation.
  dictation.toggleDictation();
  await flushPromises();
  mockTurn.onInterim('see you');
  expect(text()).toBe('See you at 5 tomorrow! see you');
});

test('ignores speech recognized after sending or calling', async () => {
  const { dictation, text } = await listening('');
  mockTurn.onInterim('send this');
  dictation.cancel();
  mockTurn.onInterim('send this and that');
  mockTurn.onFinal('send this and that');
  expect([text(), dictation.getSnapshot().listening]).toEqual(['send this', false]);
  expect(speechRecognizer.stop).toHaveBeenCalledTimes(1);
});

test('starts only once for two quick presses', async () => {
  const { dictation } = open();
  dictation.toggleDictation();
  dictation.toggleDictation();
  await flushPromises();
  expect(speechRecognizer.listen).toHaveBeenCalledTimes(1);
});

test('keeps the recognized text after an error, which is shown until the next attempt', async () => {
  const { dictation, text } = await listening('');
  mockTurn.onInterim('half');
  mockTurn.onGiveUp('failed');
  expect(dictation.getSnapshot().notice).toBe("Dictation isn't available on this phone.");
  mockIsAllowed = false;
  dictation.toggleDictation();
  expect(dictation.getSnapshot().notice).toBeUndefined();
  await flushPromises();
  expect([text(), dictation.getSnapshot().notice]).toEqual([
    'half',
    'Allow speech recognition and the microphone to dictate.',
  ]);
  mockIsInstalled = false;
  dictation.toggleDictation();
  await flushPromises();
  expect(dictation.getSnapshot().notice).toBe("Dictation isn't available on this phone.");
});
