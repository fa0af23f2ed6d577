/*
 * Presses the share button of the image screen and counts how often the share sheet or an error
 * alert would open. Downloads go to a local server that can hold or fail its answers, while the
 * sheet and the alert are mocks. Each test starts on a home screen with the image pushed on top.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { AppState, Image, Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { shareFile } from '../platform/shareFile';
import { signedInServer } from '../server/testing/realServer';
import { ImageScreen } from './imageViewer';

jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn(async () => 0) }));
jest.mock('../platform/shareFile', () => ({
  canShareFiles: async () => true,
  shareFile: jest.fn(async () => {}),
}));
jest.mock('./zoomableImage', () => ({ ZoomableImage: () => null }));

jest.spyOn(Image, 'getSize').mockImplementation((_, measured) => measured?.(320, 240));

const pause = (ms: number) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));

let server: LocalServer;
beforeEach(async () => {
  // Clears recorded calls but keeps the mock implementations, so the call counts start at zero.
  jest.clearAllMocks();
  server = await signedInServer();
  const { id } = server.world.artifacts.add({
    spaceId: 'space-home',
    botId: 'bot-mira',
    name: 'Harbour.png',
    mimeType: 'image/png',
    contentBase64: btoa('picture'),
  });
  await renderRouter({ index: () => <Text>Home</Text>, image: ImageScreen }, { initialUrl: '/' });
  // `pause` waits on `setTimeout`, which would not fire by itself under fake timers.
  jest.useRealTimers();
  const params = { botId: 'bot-mira', artifactId: id, name: 'Harbour.png', mimeType: 'image/png' };
  // Pushed over the home screen, so that `router.back()` has somewhere to go.
  await act(() => router.push({ pathname: '/image', params }));
});
afterEach(async () => {
  // One case sets this to "background", which would keep the sheet closed in later tests.
  AppState.currentState = 'active';
  await server.stop();
});

const shareButton = () => screen.getByRole('button', { name: 'Share Harbour.png' });

test.each([
  ['two taps open one share sheet', () => {}, 1],
  ['nothing opens after the user has left the screen', () => router.back(), 0],
  [
    'nothing opens while another app is in front',
    () => {
      AppState.currentState = 'background';
    },
    0,
  ],
])('%s', async (_, look, sheets) => {
  // Keeps the download pending, so the second tap and `look` happen before it finishes.
  const release = server.holdAnswers('artifacts/get');
  await fireEvent.press(shareButton());
  await fireEvent.press(shareButton());
  await act(look);
  release();
  // An expected count of 0 would pass at once, so a wrongly opened sheet gets time to appear
  // first.
  await pause(200);
  await waitFor(() => expect(shareFile).toHaveBeenCalledTimes(sheets));
});

test('a failed download shows its error, and can be tried again', async () => {
  server.failNext('artifacts/get', { status: 500 }, { status: 500 });
  await fireEvent.press(shareButton());
  const title = 'Could not share image';
  await waitFor(() =>
    expect(presentAlert).toHaveBeenCalledWith(expect.objectContaining({ title })),
  );
  await fireEvent.press(shareButton());
  await waitFor(() => expect(shareFile).toHaveBeenCalledTimes(1));
});
