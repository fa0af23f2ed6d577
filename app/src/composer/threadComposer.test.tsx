/*
 * Tests the composer through its buttons, its text field and its handle. A shared element builder
 * supplies default props and action mocks, which a test overrides where needed. Before each test
 * the recorded calls are cleared and the disk is emptied, since the tests share one draft scope.
 * Tests about saving and the keyboard use fake timers, while those about double taps set the clock
 * by mocking performance.now.
 */
import { act, fireEvent, render, screen, userEvent } from '@testing-library/react-native';
import type { ComposerMention } from '@wemblix/client/composer';
import { createRef } from 'react';
import { AppState, TextInput } from 'react-native';

import { emptyDisk } from '../platform/testing/failingDisk';
import { holdCallAudio } from '../voice/callAudioHold';
import { speechRecognizer } from '../voice/speechRecognizer';
import { readComposerDraft, writeComposerDraft } from './composerDrafts';
import { insertIntoComposer } from './insertText';
import { mentionText } from './mentionText';
import { type ComposerHandle, ThreadComposer, type ThreadComposerProps } from './threadComposer';

// Wraps the real function in a mock, so that its result stays the same while its calls can be
// counted to detect renders.
jest.mock('./mentionText', () => ({
  mentionText: jest.fn(jest.requireActual('./mentionText').mentionText),
}));
// Missing in the mocked TextInput.
const setSelection = jest.fn();
Object.assign(TextInput.prototype, { setSelection });

const scope = { apiBase: 'https://wemblix.example', userId: 'ada', threadKey: 'bot:mira' };
const ana: ComposerMention = { kind: 'bot', id: 'ana', name: 'Ana', color: '#FF0000' };
const pdf = {
  id: 'pdf',
  name: 'pdf',
  description: 'Writes one',
  source: 'user' as const,
  readOnly: false,
};

const composer = createRef<ComposerHandle>();
const actions = {
  onMentionRequested: jest.fn(),
  attachFrom: jest.fn(),
  send: jest.fn(),
  stop: jest.fn(),
  startVoiceCall: jest.fn(),
  onSlashAction: jest.fn(),
  onEmptied: jest.fn(),
};
/**
 * The overrides are spread last, so a test can replace any default, the action mocks included.
 */
const composerElement = (own: Partial<ThreadComposerProps> = {}) => (
  <ThreadComposer
    ref={composer}
    draftScope={scope}
    composerMentionTargets={[ana]}
    agentSkills={[pdf]}
    composerPrompt="Message Mira"
    attachmentIds={[]}
    botId="mira"
    working={false}
    sending={false}
    attachActions={[{ id: 'file', title: 'File' }]}
    {...actions}
    {...own}
  />
);

const field = () => screen.getByTestId('chat-composer');
const snapshot = () => composer.current!.snapshot();
const press = (name: string) => userEvent.press(screen.getByRole('button', { name }));
/** Simulates typing: the input reports the text first, then the selection. */
async function write(text: string, caret = text.length) {
  await fireEvent.changeText(field(), text);
  const selection = { start: caret, end: caret };
  await fireEvent(field(), 'selectionChange', { nativeEvent: { selection } });
}

beforeEach(() => {
  // Forgets the recorded calls but keeps implementations, which the wrapped mentionText depends
  // on.
  jest.clearAllMocks();
  emptyDisk();
});
afterEach(() => jest.useRealTimers());

test('sends the selected mention, and offers a call only while there is nothing to send', async () => {
  await render(composerElement());
  await press('Call');
  expect(actions.startVoiceCall).toHaveBeenCalled();
  expect(actions.onMentionRequested).not.toHaveBeenCalled();

  await write('Hi @a');
  expect(actions.onMentionRequested).toHaveBeenCalled();
  await press('@Ana');
  expect(screen.queryByTestId('mention-picker')).toBeNull();
  expect(snapshot()).toMatchObject({ promptText: 'Hi @Ana', mentions: [{ id: 'ana' }] });
  await press('Send');
  expect(actions.send).toHaveBeenCalledTimes(1);

  await act(() => composer.current!.reset());
  expect(snapshot()).toMatchObject({ promptText: '', mentions: [] });
  // getByRole throws when nothing matches, so a bare query like this one is an assertion.
  screen.getByRole('button', { name: 'Call' });
});

test('removes a sent text from what is typed until the field is cleared', async () => {
  jest.useFakeTimers();
  // Resets the composer during the tap on Send, as a parent would after sending. The ref is read
  // only then, when it has been set.
  await render(composerElement({ send: () => composer.current!.reset() }));
  await write('Hello');
  await press('Send');
  // The field was never reported as cleared, so it still holds the sent text. The composer has to
  // subtract "Hello": "Hellob" leaves "b", and "Hellobye" leaves "bye".
  await write('Hellob');
  await write('Hellobye');
  expect(snapshot().promptText).toBe('bye');
  await screen.unmount();
  // The saved draft must leave out the sent text too, or it would return when the conversation is
  // opened again.
  expect(readComposerDraft(scope).text).toBe('bye');
});

test('while files are being read, the user can stop the bot, but neither send nor call', async () => {
  await render(composerElement({ readingFiles: true, working: true }));
  // A bot is set and the field is empty, so only the files being read keep the call button away.
  expect(screen.queryByRole('button', { name: 'Call' })).toBeNull();
  await write('Here it is');
  // With text the message would be sendable, so Send is disabled here by the files alone.
  expect(screen.getByRole('button', { name: 'Send' })).toBeDisabled();
  expect(screen.getByRole('button', { name: 'Stop' })).toBeEnabled();
});

test('shows the selected skill before the text, and removes it with backspace', async () => {
  jest.useFakeTimers();
  await render(composerElement());
  // "wri" isn't part of the name "pdf", so the skill is found by its description, "Writes one".
  await write('/wri');
  await press('Skill pdf');
  await write('a letter');
  expect(snapshot()).toMatchObject({ promptText: '/pdf\na letter', skill: pdf });
  await write('');
  // A skill alone can be sent, so the empty field still shows Send and not Call.
  screen.getByRole('button', { name: 'Send' });
  const pressBackspace = () =>
    fireEvent(field(), 'keyPress', { nativeEvent: { key: 'Backspace' } });
  // This one has deleted the last letter, and the next one comes from holding the key.
  await pressBackspace();
  jest.advanceTimersByTime(60);
  await pressBackspace();
  screen.getByTestId('skill-chip');
  // 60 ms after the previous backspace, the key counted as held and the skill stayed. After a
  // pause of 130 ms it counts as pressed anew.
  jest.advanceTimersByTime(130);
  await pressBackspace();
  expect(screen.queryByTestId('skill-chip')).toBeNull();

  await write('/chat');
  await press('Chat Settings');
  expect(actions.onSlashAction).toHaveBeenCalledWith('chat-settings');
  // Picking an action also empties the field, so the typed command can't be sent as a message.
  expect(snapshot().promptText).toBe('');
});

test('ends dictation when the conversation loses focus, and disables it during calls', async () => {
  jest.spyOn(speechRecognizer, 'available').mockResolvedValue(true);
  jest.spyOn(speechRecognizer, 'listen').mockResolvedValue();
  const stop = jest.spyOn(speechRecognizer, 'stop');
  await render(composerElement());
  await press('Dictate');
  let release = () => {};
  await act(() => {
    release = holdCallAudio();
  });
  // When listening is no longer allowed, the effect's cleanup and its next run both cancel the
  // dictation. A single stop shows that cancelling twice doesn't reach the recognizer again.
  expect(stop).toHaveBeenCalledTimes(1);
  // Matches both "Dictate" and "Stop dictation", whatever the case of the first letter.
  expect(screen.queryByRole('button', { name: /ictat/ })).toBeNull();
  await act(() => release());

  await press('Dictate');
  screen.getByText('Listening…');
  await screen.rerender(composerElement({ inFront: false }));
  expect(screen.queryByText('Listening…')).toBeNull();
  expect(stop).toHaveBeenCalledTimes(2);
});

test('groups have no calls, and a working bot can be stopped', async () => {
  await render(composerElement({ botId: undefined, working: true }));
  // Without a bot, an empty field shows a disabled Send where Call would be.
  expect(screen.getByRole('button', { name: 'Send' })).toBeDisabled();
  await press('Stop');
  expect(actions.stop).toHaveBeenCalled();
  // The attachment makes the message sendable, so that Send can only be disabled because the bot
  // is being stopped.
  await screen.rerender(composerElement({ working: true, sending: true, attachmentIds: ['file'] }));
  expect(screen.getByRole('button', { name: 'Send' })).toBeDisabled();
  expect(screen.getByRole('button', { name: 'Stop' })).toBeDisabled();
});

test('a double tap on Send or Stop doesn’t press the button that replaces it', async () => {
  const now = jest.spyOn(performance, 'now').mockReturnValue(50);
  await render(composerElement());
  // Also within the first milliseconds after the start.
  await press('Call');
  expect(actions.startVoiceCall).toHaveBeenCalledTimes(1);
  await write('Hi');
  // Works at the same mocked time as the tap on Call, because Send is guarded against second taps
  // only after Stop was used.
  await press('Send');
  // Rendering may take longer than a double tap.
  now.mockReturnValue(900);
  // The mocked send leaves the text in place, so Call appears only now, 850 ms after the tap on
  // Send. The tap at 1300 comes 400 ms after that change and must still be ignored.
  await act(() => composer.current!.reset());
  now.mockReturnValue(1300);
  await press('Call');
  await screen.rerender(composerElement({ working: true }));
  now.mockReturnValue(1700);
  await press('Call');
  await press('Stop');
  // Covers two ignored taps on Call: the one after the reset, and the one 400 ms after Stop
  // appeared.
  expect(actions.startVoiceCall).toHaveBeenCalledTimes(1);
  expect(actions.stop).not.toHaveBeenCalled();
  // 600 ms after Stop appeared at 1300, it works. The ignored taps 200 ms earlier must not prolong
  // the wait.
  now.mockReturnValue(1900);
  await press('Stop');
  expect(actions.stop).toHaveBeenCalledTimes(1);
  // "Call" replaces "Stop".
  await screen.rerender(composerElement());
  now.mockReturnValue(2300);
  await press('Call');
  expect(actions.startVoiceCall).toHaveBeenCalledTimes(1);
  now.mockReturnValue(2500);
  await press('Call');
  expect(actions.startVoiceCall).toHaveBeenCalledTimes(2);
  // "Send" replaces "Stop".
  await write('Not yet fin');
  await screen.rerender(composerElement({ working: true }));
  now.mockReturnValue(3100);
  await press('Stop');
  await screen.rerender(composerElement());
  // Stop was used at 3100, so Send is guarded this time: 300 ms later the unfinished text must not
  // be sent, 600 ms later it may be.
  now.mockReturnValue(3400);
  await press('Send');
  expect(actions.send).toHaveBeenCalledTimes(1);
  now.mockReturnValue(3700);
  await press('Send');
  expect(actions.send).toHaveBeenCalledTimes(2);
  // Clearing mocks between tests would keep the fixed clock, so it is restored here.
  now.mockRestore();
});

test('a tap meant for Send doesn’t press a button that has just moved there', async () => {
  jest.spyOn(speechRecognizer, 'available').mockResolvedValue(true);
  const now = jest.spyOn(performance, 'now').mockReturnValue(50);
  await render(composerElement());
  await write('Hi');
  await screen.rerender(composerElement({ working: true }));
  // Stop appeared at 50 and took the place of a button the user may have been aiming at. A tap
  // after 200 ms is ignored, and one after 550 ms counts.
  now.mockReturnValue(250);
  await press('Stop');
  expect(actions.stop).not.toHaveBeenCalled();
  now.mockReturnValue(600);
  await press('Stop');
  expect(actions.stop).toHaveBeenCalledTimes(1);
  await screen.rerender(composerElement());
  // Stop has disappeared at this same mocked time, which moves the buttons back, so this tap is
  // ignored as well.
  await press('Dictate');
  expect(screen.queryByText('Listening…')).toBeNull();
  now.mockRestore();
});

test('a double tap on "Stop dictation" doesn’t start it again', async () => {
  jest.spyOn(speechRecognizer, 'available').mockResolvedValue(true);
  jest.spyOn(speechRecognizer, 'listen').mockResolvedValue();
  const now = jest.spyOn(performance, 'now').mockReturnValue(50);
  await render(composerElement());
  await press('Dictate');
  now.mockReturnValue(1000);
  await press('Stop dictation');
  // The button turned from "Stop dictation" into "Dictate" at 1000, so 300 ms later a tap is
  // ignored, and 600 ms later it starts listening.
  now.mockReturnValue(1300);
  await press('Dictate');
  expect(screen.queryByText('Listening…')).toBeNull();
  now.mockReturnValue(1600);
  await press('Dictate');
  screen.getByText('Listening…');
  now.mockRestore();
});

test('doesn’t rerender with its parent, but calls the latest callbacks', async () => {
  await render(composerElement());
  await write('Hi');
  // mentionText runs while the composer renders, so an unchanged call count means that it didn't
  // render again.
  const renderCount = jest.mocked(mentionText).mock.calls.length;
  const send = jest.fn();
  // The empty array is a new object but equal by value, so the memoized composer skips this
  // render. The new callback has to arrive through the actions object instead.
  await screen.rerender(composerElement({ send, attachmentIds: [] }));
  expect(mentionText).toHaveBeenCalledTimes(renderCount);
  await press('Send');
  expect(send).toHaveBeenCalled();
});

test('saves the draft after a pause, in the background and on unmount', async () => {
  jest.useFakeTimers();
  const enterBackground = () => {
    // Picks the listener that was registered last, to report a change of the app state by hand.
    const [, listener] = jest.mocked(AppState.addEventListener).mock.lastCall!;
    listener('background');
  };
  const draft = () => readComposerDraft(scope).text;
  const bindings = [{ start: 0, end: 4, mention: ana }];
  writeComposerDraft(scope, '@Ana', bindings);
  await render(composerElement());
  expect(snapshot()).toMatchObject({ promptText: '@Ana', mentions: [{ id: 'ana' }] });

  await write('@Ana a');
  // Typing alone doesn't save yet; that takes the pause simulated below.
  expect(draft()).toBe('@Ana');
  await act(() => jest.advanceTimersByTime(500));
  expect(draft()).toBe('@Ana a');
  await write('@Ana ab');
  await act(enterBackground);
  expect(draft()).toBe('@Ana ab');
  await write('');
  // An emptied field is saved without waiting, as no timer has advanced since.
  expect(draft()).toBe('');
  // The composer started with a draft, so mounting it didn't count as emptying it.
  expect(actions.onEmptied).toHaveBeenCalledTimes(1);
  await write('c');
  await screen.unmount();
  expect(draft()).toBe('c');
});

test('takes over what was sent on another screen of the same conversation', async () => {
  await render(composerElement());
  await write('Only once');
  await screen.rerender(composerElement({ inFront: false }));
  expect(readComposerDraft(scope).text).toBe('Only once');
  // Stands for the other screen, which sends the message and leaves an empty draft. Coming to the
  // front must load that draft, or the same text could be sent twice.
  writeComposerDraft(scope, '', []);
  await screen.rerender(composerElement());
  expect(snapshot().promptText).toBe('');
});

test('inserts text into the draft while no composer is mounted', async () => {
  writeComposerDraft(scope, 'a', []);
  // Without a handle, the text goes directly into the stored draft, on a new line.
  insertIntoComposer(null, scope, 'b');
  await render(composerElement());
  expect(snapshot().promptText).toBe('a\nb');
  await act(() => insertIntoComposer(composer.current, scope, 'c'));
  expect(snapshot().promptText).toBe('a\nb\nc');
  expect(readComposerDraft(scope).text).toBe('a\nb\nc');
});

test('sets the selection after the input has received the new text', async () => {
  jest.useFakeTimers();
  await render(composerElement());
  await write('@a, ok', 2);
  await press('@Ana');
  // The new text first moves the cursor.
  const selection = { start: 1, end: 1 };
  await fireEvent(field(), 'selectionChange', { nativeEvent: { selection } });
  await act(() => jest.advanceTimersByTime(100));
  expect(setSelection).toHaveBeenLastCalledWith(4, 4);
  expect(screen.queryByTestId('mention-picker')).toBeNull();
});

test('restarts the input of the keyboard after a picked mention, not while the user types', async () => {
  jest.useFakeTimers();
  await render(composerElement());
  await write('@a');
  // The restart shows as a changed autoCorrect value, which is therefore compared and not expected
  // to be a certain one.
  const before = field().props.autoCorrect;
  await press('@Ana');
  await act(() => jest.advanceTimersByTime(99));
  const after = field().props.autoCorrect;
  expect(after).not.toBe(before);

  setSelection.mockClear();
  await act(() => composer.current!.reset());
  // The field still shows the sent text. A new selection would look as if it had been cleared.
  await write('@Ana h');
  await write('@Ana hi');
  await act(() => jest.advanceTimersByTime(99));
  // The sent mention is subtracted from the typed text, and the unchanged autoCorrect value shows
  // that typing caused no second restart.
  expect([snapshot().promptText, field().props.autoCorrect]).toEqual(['hi', after]);
  expect(setSelection).not.toHaveBeenCalled();
});
