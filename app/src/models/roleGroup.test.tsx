/*
 * Checks that a failed save of a model role still reaches the user after the settings component
 * has unmounted. The test renders the component against a running test server, picks a model
 * through a mocked picker, unmounts while the save is held back, and then stops the server.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import type { ModelPickerRequest } from './pickerRequests';
import { ModelRoleSettings } from './roleGroup';

jest.mock('../platform/alerts');

test('shows an alert if a model is not saved after the screen has closed', async () => {
  const server = await signedInServer();
  const { userId, spaceId } = await rpc('me');
  const openPicker = jest.fn<void, [ModelPickerRequest]>();
  const { unmount } = await render(
    <ModelRoleSettings
      userId={userId}
      spaceId={spaceId}
      scope="account"
      modelRole="main"
      credentials={await rpc('models/credentials', {})}
      title="Main model"
      defaultLabel="Choose a model"
      providers={[]}
      requests={{ openPicker } as never}
    />,
  );
  await fireEvent.press(await screen.findByText('Add fallback'));
  const [{ choices, onSelect }] = openPicker.mock.lastCall!;

  // Holding has to begin before the selection, or the save could finish before the unmount.
  server.hold('models/setRole');
  await act(async () => onSelect?.(choices[0]!));
  await unmount();
  await server.stop();
  await waitFor(() => expect(showAlert).toHaveBeenCalled());
  // Comparing the whole call list also proves that only one alert appeared.
  expect(jest.mocked(showAlert).mock.calls).toEqual([
    ['Could not save models', 'Could not reach the server'],
  ]);
});
