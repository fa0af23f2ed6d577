/*
 * Mounts a small editor with useKeptText, imitates Android ending the app, and checks which text
 * the next mount shows. shownText mounts the editor, so it has to run before `type`, `close` or
 * `endApp`. The tests share the captured AppState listeners and one stored record, both reset
 * before each test.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { AppState, type AppStateStatus, TextInput } from 'react-native';

import { deleteStored, readStoredNow, writeStoredNow } from '../platform/secureStore';
import { useKeptText } from './keptText';
import { clearSessionToken } from './sessionToken';

const RECORD = 'wemblet.return';

/**
 * A restored text goes through setEdited like a typed one, so it counts as unsaved and can be kept
 * again.
 */
function Editor({ id, saved }: { id: string; saved?: string }) {
  const [edited, setEdited] = useState<string>();
  const text = edited ?? saved ?? '';
  useKeptText(id, { text, saved, restore: setEdited });
  return <TextInput accessibilityLabel="Text" value={text} onChangeText={setEdited} />;
}

let listeners: Set<(state: AppStateStatus) => void>;
beforeEach(async () => {
  await deleteStored(RECORD);
  listeners = new Set();
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_, listener) => {
    listeners.add(listener as (state: AppStateStatus) => void);
    return { remove: () => listeners.delete(listener as never) } as never;
  });
});

/**
 * Loading and saving the record aren't awaited by the hook, so the tests give them time to finish.
 */
const settle = () => act(() => new Promise((resolve) => setTimeout(resolve, 20)));
const type = (text: string) => fireEvent.changeText(screen.getByLabelText('Text'), text);
async function shownText(id: string, saved: string) {
  // The first render has no saved text, like a screen that is still loading. The hook looks for a
  // kept text only once `saved` is defined.
  await render(<Editor id={id} />);
  await screen.rerender(<Editor id={id} saved={saved} />);
  await settle();
  return screen.getByLabelText('Text').props.value;
}
async function close() {
  await screen.unmount();
  await settle();
}
/** Android ends the app in the background, without unmounting anything. */
async function endApp() {
  await act(async () => {
    for (const listener of listeners) listener('background');
  });
  await settle();
  // Unmounting runs the effect cleanups, which may forget the record. A real end of the app skips
  // them, so the record is put back afterwards.
  const record = readStoredNow(RECORD) ?? '';
  await close();
  writeStoredNow(RECORD, record);
}

test('restores a text until it is saved or discarded, whatever else is edited', async () => {
  await shownText('bot', 'Old');
  await type('New');
  await endApp();
  await shownText('skill', 'Old');
  await type('Other');
  await close();
  // The text was kept for 'Old', so it isn't offered for a different saved text. The record stays,
  // as the loop below shows.
  expect(await shownText('bot', 'Changed since')).toBe('Changed since');
  await close();

  for (let start = 0; start < 2; start += 1) {
    expect(await shownText('bot', 'Old')).toBe('New');
    await endApp();
  }
  expect(await shownText('bot', 'Old')).toBe('New');
  await close();
  expect(await shownText('bot', 'Old')).toBe('Old');

  await type('New');
  await endApp();
  await shownText('bot', 'Old');
  // Now the edited text equals the saved one, so the hook forgets the record and has nothing to
  // keep when the app ends.
  await screen.rerender(<Editor id="bot" saved="New" />);
  await endApp();
  expect(await shownText('bot', 'Old')).toBe('Old');
});

test('forgets a text that was saved in the background', async () => {
  await shownText('bot', 'Old');
  await type('New');
  await endApp();
  await shownText('bot', 'New');
  // If the record had survived, its `saved` would match 'Old' again and 'New' would come back.
  await screen.rerender(<Editor id="bot" saved="Old" />);
  await settle();
  expect(screen.getByLabelText('Text').props.value).toBe('Old');
});

test('never shows the text to the next user', async () => {
  await shownText('bot', 'Old');
  await type('New');
  await endApp();
  await clearSessionToken();
  expect(await shownText('bot', 'Old')).toBe('Old');
});
