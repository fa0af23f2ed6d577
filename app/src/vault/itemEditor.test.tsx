/*
 * Drives the vault editor as a user would: finds fields by their labels, types, presses Save and
 * checks what `onSave` receives or what the sheet reports. The first test follows one sheet
 * through several failing saves, the second a card number from typing to correction. Both switch
 * to real timers once the router has rendered.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { VaultSave } from '@wemblix/client/vault';
import { renderRouter } from 'expo-router/testing-library';

import { VaultItemEditor } from './itemEditor';

const item = {
  name: 'shop',
  origin: 'https://shop.example',
  auth: { type: 'login' as const },
  createdAt: '',
  updatedAt: '',
};
/**
 * Password has to stay the second field, since `save` reads `fields[1]`.
 */
const revealed = {
  fields: [
    { label: 'Username', value: 'ada', hidden: false },
    { label: 'Password', value: 'old', hidden: true },
  ],
};
const onSave = jest.fn<Promise<unknown>, [VaultSave]>();

/** Types into the fields and saves. Returns the password of the request. */
async function save(typed: Record<string, string>) {
  for (const [label, text] of Object.entries(typed))
    await fireEvent.changeText(await screen.findByLabelText(label), text);
  // Calls add up over the saves of a test, so the helper waits for one more than before.
  const count = onSave.mock.calls.length;
  await fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  await waitFor(() => expect(onSave).toHaveBeenCalledTimes(count + 1));
  const { value, note } = onSave.mock.lastCall![0];
  // Without a `value` in the request, `password` is undefined, which `toEqual` treats like a
  // missing key.
  return { note, password: value && JSON.parse(value).fields[1].value };
}

test('sends a password only if this device has changed it', async () => {
  const editor = () => (
    <VaultItemEditor kind="login" {...{ item, revealed, onSave }} onClose={() => {}} />
  );
  await renderRouter({ index: editor }, { initialUrl: '/' });
  jest.useRealTimers();
  // A save that succeeds would close the sheet, and the next step needs it open.
  onSave.mockRejectedValue(new Error('Could not reach the server'));
  const note = 'For tea';
  expect(await save({ 'When to use': note })).toEqual({ note });
  expect(await save({ Password: 'old' })).toEqual({ note });
  expect(await save({ Password: 'new' })).toEqual({ note, password: 'new' });
  // The previous request may have been processed.
  expect(await save({ Password: 'old' })).toEqual({ note, password: 'old' });
});

test('reports a mistyped card number once the user has left the field', async () => {
  const editor = () => <VaultItemEditor kind="card" onSave={onSave} onClose={() => {}} />;
  await renderRouter({ index: editor }, { initialUrl: '/' });
  jest.useRealTimers();
  const number = await screen.findByLabelText('Card number');
  const isReported = () => screen.queryByText('Check the card number') !== null;
  // The Luhn sum of this number is 79, which is no multiple of 10. With 2 as its last digit, it is
  // 80.
  await fireEvent.changeText(number, '4242 4242 4242 4241');
  expect(isReported()).toBe(false);
  await fireEvent(number, 'endEditing', { nativeEvent: { text: '4242 4242 4242 4241' } });
  expect(isReported()).toBe(true);
  // The message has to go while the user types, without leaving the field again.
  await fireEvent.changeText(number, '4242 4242 4242 4242');
  expect(isReported()).toBe(false);
});
