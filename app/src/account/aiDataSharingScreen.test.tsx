/*
 * Checks against a test server that a permission status requested before a withdrawal can't
 * overwrite the result of that withdrawal when it arrives late.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { renderRouter } from 'expo-router/testing-library';

import { signedInServer } from '../server/testing/realServer';
import { AiDataSharingScreen } from './aiDataSharingScreen';

jest.mock('../platform/alertDialog', () => ({
  // The last button confirms.
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

test('ignores permissions from before a withdrawal', async () => {
  const server = await signedInServer();
  const sendOldPermissions = server.holdAnswers('aiConsent/status');
  await renderRouter({ index: AiDataSharingScreen }, { initialUrl: '/' });
  // The pause below needs timers that advance by themselves.
  jest.useRealTimers();
  // Withdrawing earlier could let the status request start after it, and its answer would no
  // longer be an old one.
  await waitFor(() => expect(server.requests.at(-1)?.path).toBe('aiConsent/status'));
  await fireEvent.press(screen.getByText('Withdraw all permissions'));
  const permission = { name: 'Allow Hosted models on mobile', checked: false };
  await screen.findByRole('switch', permission);
  sendOldPermissions();
  // Nothing is expected to change, so there is no event to wait for; the pause gives the late
  // answer time to arrive and render.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  screen.getByRole('switch', permission);
  await server.stop();
});
