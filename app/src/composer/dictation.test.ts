/*
 * Drives dictation with a fake recognizer and fake timers. The mocked `listen` keeps its options
 * in `mockTurn`, and the tests call `onInterim`, `onFinal` and `onGiveUp` on it to play the
 * recognizer's part. Results then pass through the dictation into the composer store, whose text
 * is compared. Starting is asynchronous, so time has to pass after a press before `mockTurn`
 * belongs to the new attempt.
 */
import { composerText, withFieldText } from '@wemblix/client/composer';
import { createObservableStore } from '@wemblix/client/state';

import { dictating } from '../voice/dictating';
import { type ListenOptions, speechRecognizer } from '../voice/speechRecognizer';
import { createDictation, type Dictation } from './dictation';

/**
 * The prefix "mock" lets the hoisted `jest.mock` factory refer to these variables.
 */
let mockTurn: ListenOptions;
let mockIsAllowed: boolean;
let mockIsInstalled: boolean;
jest.mock('../voice/speechRecognizer', () => ({
  speechRecognizer: {
    // Both functions read the flags when called, so a test can change them between two attempts.
    isInstalled: async () => mockIsInstalled,
    available: async () => mockIsInstalled && mockIsAllowed,
    listen: jest.fn(async (options) => {
      mockTurn = options;
    }),
    commit: jest.fn(),
    stop: jest.fn(),
  },
}));
/**
 * Even with 0 ms this lets pending promises continue, which takes `start` past its awaits.
 */
const pass = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

function open(draft = '') {
  const composer = createObservableStore(composerText(draft));
  const dictation = createDictation(composer);
  return { composer, dictation, text: () => composer.getSnapshot().text };
}
async function listening(draft: string) {
  const opened = open(draft);
  opened.dictation.toggleDictation();
  await pass();
  expect(opened.dictation.getSnapshot()).toEqual({ listening: true });
  return opened;
}

beforeEach(() => {
  jest.useFakeTimers();
  mockIsAllowed = true;
  mockIsInstalled = true;
  jest.clearAllMocks();
});

test('appends the recognized text to the draft, and a second press ends dictation after the last word', async () => {
  const { dictation, composer, text } = await listening('hello ');
  expect(mockTurn.mode).toBe('manual');
  mockTurn.onInterim('see');
  expect(text()).toBe('hello see');
  expect(composer.getSnapshot().selection).toEqual({ start: 9, end: 9 });
  dictation.toggleDictation();
  expect(dictation.getSnapshot().listening).toBe(false);
  // 600 ms is within the 700 ms left for the last word, so a result still counts although
  // `listening` is already false.
  await pass(600);
  mockTurn.onInterim('see you');
  expect([text(), dictating.getSnapshot()]).toEqual(['hello see you', true]);
  jest
    .mocked(speechRecognizer.commit)
    .mockImplementationOnce(() => mockTurn.onFinal('see you all '));
  // This reaches 700 ms. The commit delivers the final result synchronously, and that ends the
  // dictation.
  await pass(100);
  expect([text(), dictating.getSnapshot()]).toEqual(['hello see you all', false]);
});

// `ends` is the expected number of commits. Cancelling clears the timer without committing, while
// starting again commits the first dictation at once.
test.each<[string, (dictation: Dictation) => void, ends: number]>([
  ['sending', ({ cancel }) => cancel(), 0],
  ['starting again', ({ toggleDictation }) => toggleDictation(), 1],
])('ignores the last word after %s', async (_, act, ends) => {
  const { dictation, text } = await listening('');
  // Taken from the first attempt, because a second `listen` replaces `mockTurn`.
  const { onInterim } = mockTurn;
  onInterim('see');
  dictation.toggleDictation();
  act(dictation);
  await pass();
  onInterim('see you');
  await pass(1000);
  expect(text()).toBe('see');
  // The end of the first dictation doesn't end the second one.
  expect(speechRecognizer.commit).toHaveBeenCalledTimes(ends);
});

test('keeps what is typed between the recognized words', async () => {
  const { dictation, composer, text } = await listening('');
  mockTurn.onInterim('see you');
  composer.update((current) => withFieldText(current, 'see you at 5 ', []));
  // The text differs from what was last shown, so it becomes the new base, and the 7 characters
  // heard so far count as contained in it. Nothing is left to append.
  mockTurn.onInterim('see you');
  expect(text()).toBe('see you at 5 ');
  // Only what follows the first 7 characters, " tomorrow", is added to the typed text.
  mockTurn.onInterim('see you tomorrow');
  expect(text()).toBe('see you at 5 tomorrow');
  // The edit makes this the base with all 16 heard characters included, so the repeated final
  // result adds nothing.
  composer.update((current) => withFieldText(current, 'See you at 5 tomorrow!', []));
  const last = () => mockTurn.onFinal('see you tomorrow');
  jest.mocked(speechRecognizer.commit).mockImplementationOnce(last);
  // The final result arrives only with the next press, which commits before it begins a new
  // attempt.
  dictation.toggleDictation();
  expect([text(), dictation.getSnapshot().listening]).toEqual(['See you at 5 tomorrow!', false]);
  // The same words again, in another dictation.
  dictation.toggleDictation();
  await pass();
  // The new attempt counts heard characters from 0 again, so the same words are appended instead
  // of being skipped as a repetition.
  mockTurn.onInterim('see you');
  expect(text()).toBe('See you at 5 tomorrow! see you');
});

test('ignores speech recognized after sending or calling', async () => {
  const { dictation, text } = await listening('');
  mockTurn.onInterim('send this');
  dictation.cancel();
  // Cancelling has raised the attempt number, so both late callbacks are ignored.
  mockTurn.onInterim('send this and that');
  mockTurn.onFinal('send this and that');
  expect([text(), dictation.getSnapshot().listening]).toEqual(['send this', false]);
  expect(speechRecognizer.stop).toHaveBeenCalledTimes(1);
});

test('starts only once for two quick presses', async () => {
  const { dictation } = open();
  dictation.toggleDictation();
  // `listening` is still false while availability is checked, so this press starts a second
  // attempt. The first one then finds that it isn't the newest and returns before `listen`.
  dictation.toggleDictation();
  await pass();
  expect(speechRecognizer.listen).toHaveBeenCalledTimes(1);
});

test('keeps the recognized text after an error, which is shown until the next attempt', async () => {
  const { dictation, text } = await listening('');
  mockTurn.onInterim('half');
  mockTurn.onGiveUp('failed');
  expect(dictation.getSnapshot().notice).toBe("Dictation isn't available on this phone.");
  // Installed but not allowed leads to the request for permission. The old notice disappears
  // before the first await.
  mockIsAllowed = false;
  dictation.toggleDictation();
  expect(dictation.getSnapshot().notice).toBeUndefined();
  await pass();
  expect([text(), dictation.getSnapshot().notice]).toEqual([
    'half',
    'Allow speech recognition and the microphone to dictate.',
  ]);
  // Without a recognizer, permission wouldn't help, so the general message returns.
  mockIsInstalled = false;
  dictation.toggleDictation();
  await pass();
  expect(dictation.getSnapshot().notice).toBe("Dictation isn't available on this phone.");
});
