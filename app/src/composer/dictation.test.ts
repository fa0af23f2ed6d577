import { composerText } from '@wemblix/client/composer';
import { createObservableStore } from '@wemblix/client/state';

import { type ListenOptions, speechRecognizer } from '../voice/speechRecognizer';
import { createDictation } from './dictation';

let mockTurn: ListenOptions;
let mockIsAllowed: boolean;
jest.mock('../voice/speechRecognizer', () => ({
  speechRecognizer: {
    available: async () => mockIsAllowed,
    listen: jest.fn(async (options) => {
      mockTurn = options;
    }),
    commit: jest.fn(),
    stop: jest.fn(),
  },
}));
const settled = () => new Promise((resolve) => setTimeout(resolve));

function open(draft = '') {
  const composer = createObservableStore(composerText(draft));
  const dictation = createDictation(composer);
  return { composer, dictation, text: () => composer.getSnapshot().text };
}
async function listening(draft: string) {
  const opened = open(draft);
  opened.dictation.toggleDictation();
  await settled();
  expect(opened.dictation.getSnapshot()).toEqual({ listening: true });
  return opened;
}

beforeEach(() => {
  mockIsAllowed = true;
  jest.clearAllMocks();
});

test('words follow the draft, and a second press keeps the last of them', async () => {
  const { dictation, composer, text } = await listening('hello ');
  expect(mockTurn.mode).toBe('manual');
  mockTurn.onInterim('see');
  expect(text()).toBe('hello see');
  expect(composer.getSnapshot().selection).toEqual({ start: 9, end: 9 });
  jest.mocked(speechRecognizer.commit).mockImplementationOnce(() => mockTurn.onFinal(' see you '));
  dictation.toggleDictation();
  expect([text(), dictation.getSnapshot().listening]).toEqual(['hello see you', false]);
});

test('what is heard after a send or a call no longer counts', async () => {
  const { dictation, text } = await listening('');
  mockTurn.onInterim('send this');
  dictation.cancel();
  mockTurn.onInterim('send this and that');
  mockTurn.onFinal('send this and that');
  expect([text(), dictation.getSnapshot().listening]).toEqual(['send this', false]);
  expect(speechRecognizer.stop).toHaveBeenCalledTimes(1);
});

test('two quick presses start it once', async () => {
  const { dictation } = open();
  dictation.toggleDictation();
  dictation.toggleDictation();
  await settled();
  expect(speechRecognizer.listen).toHaveBeenCalledTimes(1);
});

test('why it does not work stays until the next attempt, and what was heard stays too', async () => {
  const { dictation, text } = await listening('');
  mockTurn.onInterim('half');
  mockTurn.onGiveUp('failed');
  expect(dictation.getSnapshot().notice).toBe("Dictation isn't available on this phone.");
  mockIsAllowed = false;
  dictation.toggleDictation();
  expect(dictation.getSnapshot().notice).toBeUndefined();
  await settled();
  expect([text(), dictation.getSnapshot().notice]).toEqual([
    'half',
    'Allow speech recognition and the microphone to dictate.',
  ]);
});
