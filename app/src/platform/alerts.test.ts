/*
 * Checks how alerts are queued, answered and shown again, with React Native's `Alert.alert`
 * replaced by a mock that displays nothing. An alert therefore stays open until a test calls the
 * button or dismiss callback that the code passed to the mock. The tests alternate between
 * flushing promises, so that the queue can present the next alert, and answering the latest one.
 */
import { Alert, AppState } from 'react-native';

import { askInAlert, confirmInAlert, showAlert } from './alerts';

const shown = jest.spyOn(Alert, 'alert').mockImplementation(() => {});
beforeEach(() => shown.mockClear());

/**
 * A timer runs only after the pending promise callbacks, so the queue has moved on by then.
 */
const flushPromises = () => new Promise((resolve) => setTimeout(resolve));
const titles = () => shown.mock.calls.map(([title]) => title);
/**
 * Reaches only the most recently shown alert; a text that matches no button throws.
 */
const press = (text: string) =>
  shown.mock.lastCall![2]!.find((button) => button.text === text)!.onPress!();
const dismiss = () => shown.mock.lastCall![3]!.onDismiss!();

test('shows alerts one after another', async () => {
  const closed = showAlert('Could not save');
  const confirmed = confirmInAlert({ title: 'Delete?', confirm: 'Delete', destructive: true });
  await flushPromises();
  expect(titles()).toEqual(['Could not save']);

  press('OK');
  await closed;
  await flushPromises();
  expect(titles()).toEqual(['Could not save', 'Delete?']);
  press('Delete');
  expect(await confirmed).toBe(true);
});

test('treats a dismissal as the cancel button', async () => {
  const confirmed = confirmInAlert({ title: 'Share?', confirm: 'Allow', cancel: 'Not now' });
  await flushPromises();
  dismiss();
  expect(await confirmed).toBe(false);

  // No button has the cancel style here, so a dismissal has no answer to fall back on.
  const choice = askInAlert({ title: 'Which?', buttons: [{ text: 'A', answer: 'a' }] });
  await flushPromises();
  dismiss();
  expect(await choice).toBeNull();
});

test('shows a non-dismissible alert again until a button is pressed', async () => {
  const answered = askInAlert({
    title: 'Update required',
    buttons: [{ text: 'Update', answer: 'update' }],
    dismissible: false,
  });
  await flushPromises();
  dismiss();
  await flushPromises();
  expect(titles()).toEqual(['Update required', 'Update required']);
  press('Update');
  expect(await answered).toBe('update');
});

test('shows an alert that the system dropped again once the app is active', async () => {
  const states = jest.spyOn(AppState, 'addEventListener');
  const confirmed = confirmInAlert({ title: 'Share?', confirm: 'Allow' });
  await flushPromises();
  // The listener is the second argument, after the event name.
  const [, becomes] = states.mock.lastCall!;
  // Kept now, because showing the alert again changes `lastCall`.
  const { onDismiss } = shown.mock.lastCall![3]!;
  becomes('background');
  becomes('active');
  expect(titles()).toEqual(['Share?', 'Share?']);
  // A late dismissal of the dropped alert must not settle the question: the second alert is still
  // open and gives the answer.
  onDismiss!();
  press('Allow');
  expect(await confirmed).toBe(true);
});
