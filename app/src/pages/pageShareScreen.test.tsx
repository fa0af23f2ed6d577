/*
 * Tests the share screen against a local server, from the tap on a choice to the link or error
 * that follows. Each test starts with the screen loaded for `page-1`. The tests make the server
 * fail its next answer, or hold answers back until released to check the screen during a request.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { signedInServer } from '../server/testing/realServer';
import { PageShareScreen } from './pageShareScreen';

jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
jest.mock('../platform/alertDialog', () => ({
  // The last button confirms.
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  await renderRouter({ share: PageShareScreen }, { initialUrl: '/share?pageId=page-1' });
  // Comes after `renderRouter`, which turns on fake timers. Waiting for the server's answers needs
  // real ones.
  jest.useRealTimers();
  await screen.findByText('Who can view');
});
afterEach(() => server.stop());

const choose = (name: RegExp) => fireEvent.press(screen.getByRole('radio', { name }));
/**
 * Counts the checked choices: 1 when the visibility is known, 0 when it isn't.
 */
const chosen = () => screen.queryAllByRole('radio', { checked: true }).length;
const link = () => screen.queryByText('Copy link');
const failed = () =>
  screen.findByText('Could not change who can view this page. Try again.').then(() => {});

test('shows the link once the page is shared, and hides it as soon as "Only you" is selected', async () => {
  await choose(/^Anyone/);
  await waitFor(() => expect(link()).toBeTruthy());
  expect(presentAlert).toHaveBeenCalledTimes(1);
  // Keeps the save unfinished, so the next check proves that the pending choice alone hides the
  // link.
  const release = server.holdAnswers('pages/setVisibility');
  await choose(/^Only you/);
  expect(link()).toBeNull();
  release();
  // The choice is enabled again only when the save has ended. From then on the saved visibility
  // must keep the link hidden.
  await waitFor(() => screen.getByRole('radio', { name: /^Only you/, disabled: false }));
  expect(link()).toBeNull();
});

test('shows the saved visibility after a failed change, or none if it is unknown', async () => {
  await choose(/^Anyone/);
  await waitFor(() => expect(link()).toBeTruthy());
  // Only the change fails here. The reload after it succeeds and still finds the page shared, so
  // the link returns.
  server.failNext('pages/setVisibility', { status: 403 });
  await choose(/^Only you/);
  await failed();
  expect(link()).toBeTruthy();

  server.failNext('pages/setVisibility', { status: 403 });
  // With the reload failing too, the screen can't know the visibility.
  server.failNext('pages/get', { status: 403 });
  await choose(/^Only you/);
  await failed();
  expect([chosen(), link()]).toEqual([0, null]);
  // Either choice can still be made.
  await choose(/^Anyone/);
  await waitFor(() => expect(link()).toBeTruthy());
});

test('"Try again" is disabled while the page loads: another tap would restart the request', async () => {
  server.failNext('pages/get', { status: 403 });
  await act(async () => router.setParams({ pageId: 'page-2' }));
  const retry = await screen.findByRole('button', { name: 'Try again' });
  // Holds the retry in its loading state long enough to find the button disabled.
  const release = server.holdAnswers('pages/get');
  await fireEvent.press(retry);
  await screen.findByRole('button', { name: 'Try again', disabled: true });
  release();
  await screen.findByText('Who can view');
});
