/*
 * Tests the bubble of an unsent message through its accessible name, the alert it opens and the
 * callbacks it calls. The outbox is mocked, so that a test decides with `isHeldUp` whether queued
 * messages are stuck. A test renders with `show`, presses the bubble, reads the alert with
 * `openAlert` and presses one of its buttons. `openAlert` has to come after the press, since it
 * reads the latest recorded alert.
 */
import { fireEvent, render, screen, userEvent } from '@testing-library/react-native';
import { resolveComposerSendPlan } from '@wemblix/client/composer';
import { MODEL_REQUIRED_SEND_ERROR } from '@wemblix/client/runs';
import { Alert } from 'react-native';

import { openModelSettings, outbox } from '../outbox/outboxRunner';
import type { UnsentSend } from '../outbox/unsentSend';
import { FailedSendBubble } from './failedSendBubble';

// Jest hoists this above the imports, so the component gets the mock as well. `subscribeHeldUp`
// returns an unsubscribe function but never notifies, so `isHeldUp` has to be set before
// rendering.
jest.mock('../outbox/outboxRunner', () => ({
  openModelSettings: jest.fn(),
  outbox: { isHeldUp: jest.fn(), subscribeHeldUp: () => () => {} },
}));

/**
 * Defaults to a failed text without attachments. `own` replaces whole fields, so a test that
 * changes a part of the payload has to spread the default one.
 */
const attempt = (own: Partial<UnsentSend>): UnsentSend => ({
  clientNonce: 'nonce',
  state: 'failed',
  artifactIds: new Map(),
  apiBase: '',
  spaceId: null,
  userId: '',
  cacheSession: '',
  generation: 0,
  payload: {
    originThreadKey: 'bot-mira',
    displayText: 'Hello',
    replyPreview: null,
    reroutedToGroup: false,
    plan: resolveComposerSendPlan({ text: 'Hello', mentions: [], hasAttachments: false }),
    attachments: [],
    replyQuote: null,
  },
  ...own,
});

/**
 * Records alerts without showing them. No button is pressed by itself, so a test has to answer
 * through `press`.
 */
const alert = jest.spyOn(Alert, 'alert').mockImplementation(() => {});
const onRetry = jest.fn();
const onDelete = jest.fn();

/**
 * `getByRole` throws unless there is exactly one button, so only one bubble may be mounted at a
 * time.
 */
async function show(own: Partial<UnsentSend>, needsModel?: boolean) {
  const props = { onRetry, onDelete, needsModel };
  await render(<FailedSendBubble attempt={attempt(own)} {...props} />);
  return screen.getByRole('button');
}

/** Returns the texts of the open alert, and a function to press its buttons. */
async function openAlert() {
  // Lets pending promise callbacks run first, as the alert is opened from an async function.
  await new Promise(setImmediate);
  // Without any alert, `lastCall` is undefined and `texts` becomes an empty string, which the
  // table below expects for a message on its way.
  const [title, message, buttons = []] = alert.mock.lastCall ?? [];
  const press = async (text: string) => {
    buttons.find((button) => button.text === text)?.onPress?.();
    await new Promise(setImmediate);
  };
  return { title, message, texts: buttons.map(({ text }) => text).join(', '), press };
}

// Clearing removes recorded calls but keeps return values, so `isHeldUp` is set anew after a test
// that changed it.
beforeEach(() => {
  jest.clearAllMocks();
  jest.mocked(outbox.isHeldUp).mockReturnValue(true);
});

test.each<[string, Partial<UnsentSend>, string, string]>([
  ['a failed message', {}, 'Hello. Not sent. Tap to retry', 'Try again, Delete, Cancel'],
  [
    'one that waits for the server',
    { state: 'queued' },
    'Hello. Not sent. Tap to retry',
    'Try again, Delete, Cancel',
  ],
  ['a refused one', { state: 'refused' }, 'Hello. Not sent', 'Edit, Delete, Cancel'],
  ['one on its way', { state: 'pending' }, 'Hello. Sending…', ''],
])('%s shows its status and actions', async (_, own, name, offered) => {
  const bubble = await show(own);
  expect(bubble).toHaveAccessibleName(name);
  await userEvent.press(bubble);
  // The last column doubles as a flag: a message without actions must not be sent again by a tap
  // either.
  expect(onRetry).toHaveBeenCalledTimes(offered ? 1 : 0);
  // Has to be checked before the long press, which opens an alert for most rows.
  expect(alert).not.toHaveBeenCalled();
  await userEvent.longPress(bubble);
  const actions = await openAlert();
  expect(actions.texts).toBe(offered);
  await actions.press('Cancel');
});

// Tap and long press differ in one button here: the tap offers 'Try again' where the long press
// offers 'Delete'.
test('offers to send images as files if the model does not support them', async () => {
  const bubble = await show({ imageConfirmation: true, error: 'No pictures' });
  await userEvent.press(bubble);
  const byTap = await openAlert();
  expect(byTap.texts).toBe('Send as file, Try again, Cancel');
  expect(byTap.message).toMatch(/^No pictures\n\nThe bot can use the file/);
  await byTap.press('Send as file');
  expect(onRetry).toHaveBeenCalledWith(expect.objectContaining({ imageHandling: 'file' }));

  await fireEvent(bubble, 'longPress');
  const byLongPress = await openAlert();
  expect(byLongPress.texts).toBe('Send as file, Delete, Cancel');
  await byLongPress.press('Delete');
  expect(onDelete).toHaveBeenCalledTimes(1);
});

/**
 * The attachment is what makes a pending message deletable. With text alone it offers nothing, as
 * the table above shows.
 */
const film = { id: 'film', name: 'film.mp4', mimeType: 'video/mp4', contentBase64: '' };
const attachments = [{ ...film, threadKey: 'bot-mira' }];
test.each<[string, Partial<UnsentSend>]>([
  [
    'a file that takes long to upload',
    { state: 'pending', payload: { ...attempt({}).payload, attachments } },
  ],
  ['a message behind it', { state: 'queued', error: 'Could not reach the server' }],
])('offers to delete %s', async (_, own) => {
  // Once the outbox isn't held up, a queued message counts as being sent, despite the error of its
  // last attempt.
  jest.mocked(outbox.isHeldUp).mockReturnValue(false);
  await userEvent.press(await show(own));
  const actions = await openAlert();
  expect([actions.title, actions.texts]).toEqual(['Sending…', 'Delete, Cancel']);
  await actions.press('Delete');
  expect(onDelete).toHaveBeenCalledTimes(1);
  expect(onRetry).not.toHaveBeenCalled();
});

test('offers to add a model while the account has none', async () => {
  // The text is deliberately not the known one, so the error can only be recognized by its
  // template.
  const own = { error: 'In another language', errorTemplate: MODEL_REQUIRED_SEND_ERROR };
  await fireEvent(await show(own), 'longPress');
  const without = await openAlert();
  expect([without.title, without.message]).toEqual(['Not sent. No model', undefined]);
  await without.press('Add model');
  expect(openModelSettings).toHaveBeenCalled();

  // Unmounts first, as `show` expects a single button. With `needsModel` false, the same error
  // offers a retry again.
  await screen.unmount();
  await fireEvent(await show(own, false), 'longPress');
  const withModel = await openAlert();
  expect(withModel.texts).toBe('Try again, Delete, Cancel');
  await withModel.press('Cancel');
});
