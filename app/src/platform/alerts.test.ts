import { Alert, AppState } from 'react-native';

import { askInAlert, confirmInAlert, showAlert } from './alerts';

const shown = jest.spyOn(Alert, 'alert').mockImplementation(() => {});
beforeEach(() => shown.mockClear());

/** Lets waiting work go on until the queue has shown all that it will. */
const settle = () => new Promise((resolve) => setTimeout(resolve));
const titles = () => shown.mock.calls.map(([title]) => title);
const press = (text: string) =>
  shown.mock.lastCall![2]!.find((button) => button.text === text)!.onPress!();
const dismiss = () => shown.mock.lastCall![3]!.onDismiss!();

test('alerts wait for each other', async () => {
  const told = showAlert('Could not save');
  const asked = confirmInAlert({ title: 'Delete?', confirm: 'Delete', destructive: true });
  await settle();
  expect(titles()).toEqual(['Could not save']);

  press('OK');
  await told;
  await settle();
  expect(titles()).toEqual(['Could not save', 'Delete?']);
  press('Delete');
  expect(await asked).toBe(true);
});

test('a dismissal is a no', async () => {
  const asked = confirmInAlert({ title: 'Share?', confirm: 'Allow', cancel: 'Not now' });
  await settle();
  dismiss();
  expect(await asked).toBe(false);

  const choice = askInAlert({ title: 'Which?', buttons: [{ text: 'A', answer: 'a' }] });
  await settle();
  dismiss();
  expect(await choice).toBeNull();
});

test('an alert that must be answered comes back until it is', async () => {
  const answered = askInAlert({
    title: 'Update required',
    buttons: [{ text: 'Update', answer: 'update' }],
    dismissible: false,
  });
  await settle();
  dismiss();
  await settle();
  expect(titles()).toEqual(['Update required', 'Update required']);
  press('Update');
  expect(await answered).toBe('update');
});

test('an alert that the system has swallowed is there when the app is back', async () => {
  const states = jest.spyOn(AppState, 'addEventListener');
  const asked = confirmInAlert({ title: 'Share?', confirm: 'Allow' });
  await settle();
  const [, becomes] = states.mock.lastCall!;
  const { onDismiss } = shown.mock.lastCall![3]!;
  becomes('background');
  becomes('active');
  expect(titles()).toEqual(['Share?', 'Share?']);
  onDismiss!();
  press('Allow');
  expect(await asked).toBe(true);
});
