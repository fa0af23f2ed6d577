/*
 * These tests run `useEditor` inside a real router stack, with a small editor screen above a home
 * screen. Requests stay pending until a test calls `respond`, so it can type, navigate or go back
 * in the meantime. `Alert.alert` is replaced by a mock that records the offered buttons and
 * presses the one that the test has chosen beforehand. Most checks therefore come down to two
 * questions: whether the screen is still open, and how often the user was asked.
 */
import { act, fireEvent, screen, userEvent, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { useState } from 'react';
import { Alert, Text, TextInput } from 'react-native';

import { useEditor } from './editor';
import { connectOfflineErrors } from './offlineError';

/** Resolves or rejects the pending request. */
let respond: (error?: Error) => void;
/**
 * Each call replaces `respond`, so a test can settle only the latest request.
 */
const request = jest.fn(
  (_text: string) =>
    new Promise<void>((resolve, reject) => {
      respond = (error) => (error ? reject(error) : resolve());
    }),
);

/**
 * Each newly opened editor starts with "Garden", because both states belong to the mounted screen.
 */
function NameEditor() {
  const [saved, setSaved] = useState('Garden');
  const [draft, setDraft] = useState(saved);
  const { canSave, error, saveAndLeave, run, leave } = useEditor({
    draft,
    saved,
    canSave: draft !== '',
    // `draft` is the text at the time of the call. Text typed during the request therefore still
    // differs from `saved` afterwards, and after an error `saved` doesn't change at all.
    async save() {
      await request(draft);
      setSaved(draft);
    },
  });
  return (
    <>
      <TextInput accessibilityLabel="Name" value={draft} onChangeText={setDraft} />
      <Text onPress={() => void saveAndLeave()}>{canSave ? 'Save' : "Can't save"}</Text>
      <Text onPress={() => void run(async () => leave())}>Delete</Text>
      <Text onPress={() => void run(() => request('Test'))}>Test</Text>
      <Text>{error}</Text>
    </>
  );
}

/** The buttons of each alert so far. */
let alerts: string[][];
/** The buttons to press in the next alerts. */
let answers: string[];
beforeEach(() => {
  alerts = [];
  request.mockClear();
  // Presses the chosen button before `Alert.alert` returns. If no answer is left, the alert is
  // only recorded.
  jest.spyOn(Alert, 'alert').mockImplementation((_, __, buttons = []) => {
    alerts.push(buttons.map(({ text = '' }) => text));
    const answer = answers.shift();
    buttons.find(({ text }) => text === answer)?.onPress?.();
  });
});

const press = (name: string) => userEvent.press(screen.getByText(name));
const type = (text: string) => userEvent.type(screen.getByLabelText('Name'), text);
/**
 * The answers must be set before navigating, because the alert may appear during `router.back()`.
 */
const goBack = (...buttons: string[]) => {
  answers = buttons;
  return act(async () => router.back());
};
const isOpen = () => screen.queryByLabelText('Name') !== null;
/**
 * Starts at the home screen and pushes the editor, so that there is a screen to go back to.
 */
async function openEditor() {
  await renderRouter(
    {
      _layout: () => <Stack />,
      index: () => <Text>Home</Text>,
      editor: NameEditor,
      other: () => <Text>Other</Text>,
    },
    { initialUrl: '/' },
  );
  await act(async () => router.push('/editor'));
}

test('asks before discarding changes, and "Save" closes the screen only after a successful save', async () => {
  await openEditor();
  await type('s');
  await goBack('Cancel');
  expect(isOpen()).toBe(true);

  await goBack('Save');
  await act(async () => respond(new Error('Busy')));
  expect(isOpen()).toBe(true);
  screen.getByText('Busy');
  expect(screen.getByLabelText('Name')).toHaveProp('value', 'Gardens');

  await goBack('Save');
  await act(async () => respond());
  await waitFor(() => expect(isOpen()).toBe(false));
  // One request for each "Save"; the cancelled alert sent none.
  expect(request).toHaveBeenCalledTimes(2);
  expect(alerts).toEqual(Array(3).fill(['Cancel', "Don't save", 'Save']));
});

test('clears an "offline" error once the server responds', async () => {
  let serverReturns = () => {};
  // Keeps the callback, so that the test decides when the server is back.
  connectOfflineErrors((onReturn) => {
    serverReturns = onReturn;
    return () => {};
  });
  await openEditor();
  await press('Test');
  await act(async () => respond(new TypeError('Network request failed')));
  screen.getByText('Could not reach the server');
  await act(async () => serverReturns());
  expect(screen.queryByText('Could not reach the server')).toBeNull();
});

test('going back during a save waits for the response, and asks only after an error', async () => {
  await openEditor();
  // The first pass saves successfully and closes the screen, so the second one opens a new editor.
  // There the save fails, and the queued "Cancel" answers the alert that follows.
  for (const failure of [undefined, new Error('Busy')]) {
    if (!isOpen()) await act(async () => router.push('/editor'));
    await type('s');
    await press('Save');
    await goBack('Cancel');
    expect(alerts).toEqual([]);
    expect(isOpen()).toBe(true);
    await act(async () => respond(failure));
    await waitFor(() => expect(isOpen()).toBe(failure !== undefined));
    expect(alerts).toHaveLength(failure ? 1 : 0);
  }
  // The alert offers "Save" only if the draft is valid.
  await userEvent.clear(screen.getByLabelText('Name'));
  await goBack("Don't save");
  expect(alerts[1]).toEqual(['Cancel', "Don't save"]);
  await waitFor(() => expect(isOpen()).toBe(false));
});

test('asks about changes that were made during a request', async () => {
  await openEditor();
  // "Gardens" is saved while the draft is already "Gardens!". The second request saves nothing, so
  // the draft "Gardens!s!" is unsaved as well. Each pass asks once.
  for (const button of ['Save', 'Test']) {
    await type('s');
    await press(button);
    await type('!');
    await goBack('Cancel');
    await act(async () => respond());
    expect(isOpen()).toBe(true);
  }
  expect(alerts).toHaveLength(2);
  expect(screen.getByLabelText('Name')).toHaveProp('value', 'Gardens!s!');

  // Reverting a change while it is being saved is a new change.
  const change = (text: string) => fireEvent.changeText(screen.getByLabelText('Name'), text);
  await change('Park');
  await press('Save');
  // "Gardens" is still the saved value at this moment, so comparing the texts alone would find no
  // change. Once the response arrives, "Park" is saved and the draft differs from it.
  await change('Gardens');
  await goBack('Cancel');
  await act(async () => respond());
  expect(isOpen()).toBe(true);
  expect(alerts).toHaveLength(3);
});

test('closes without asking after a save or a deletion, unless another screen is open', async () => {
  await openEditor();
  await type('s');
  await press('Save');
  await act(async () => router.push('/other'));
  // The save succeeds, but closing now would affect the screen on top, so the editor stays open
  // below it.
  await act(async () => respond());
  screen.getByText('Other');
  await act(async () => router.back());
  await type('s');
  await press('Save');
  // The second "s" was added to "Gardens", which shows that the editor kept its state.
  expect(request).toHaveBeenLastCalledWith('Gardenss');
  await act(async () => respond(new Error('Busy')));
  // The draft "Gardenss" is unsaved after the error, yet deleting closes the screen without a
  // question.
  await press('Delete');
  await waitFor(() => expect(isOpen()).toBe(false));
  expect(alerts).toEqual([]);
});
