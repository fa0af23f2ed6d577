/*
 * Checks that an operation which the server carried out isn't shown as failed when only its
 * response got lost. Each case of the table opens a screen against a local server, makes the next
 * call of one path fail with `cutAfter`, presses a control and waits until the screen shows the
 * new state. After that, neither an alert dialog nor an element with the alert role may have
 * appeared. The last test does the same for a request without a screen.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { installPlugin } from '../integrations/pluginInstall';
import { PluginRoute } from '../integrations/pluginScreen';
import { presentAlert } from '../platform/alertDialog';
import { rpc } from '../server/procedureCall';
import { updateAccountName } from '../server/signInRequests';
import { signedInServer } from '../server/testing/realServer';
import { SpaceSettingsScreen } from '../spaces/spaceSettingsScreen';
import { WalletSettings } from '../vault/walletScreen';
import { AiDataSharingScreen } from './aiDataSharingScreen';

jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
// Resolves at once, so code that awaits the alert goes on, and records the calls for the check at
// the end of each case.
jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn(async () => 0) }));
jest.mock('../platform/externalAddress', () => ({ openExternalAddress: async () => {} }));

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(() => server.stop());

const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  consent: AiDataSharingScreen,
  space: SpaceSettingsScreen,
  wallet: WalletSettings,
  plugin: PluginRoute,
};
const SOURCE = 'https://github.com/ada/garden';
/**
 * Installs only the connector part, so that the plugin screen still offers "Add skills", which the
 * last case presses.
 */
async function installConnector() {
  const params = { source: SOURCE, installedSource: SOURCE, name: 'Garden' };
  const preview = await rpc('capabilities/pluginPreview', { source: SOURCE });
  await installPlugin(rpc, params, preview, ['connector']);
}
const CUSTOMIZE = 'Customize Approvals';
const SWITCH = 'Allow Hosted models on mobile';
// `done` throws while its element is missing, which makes `waitFor` try again until the new state
// is visible.
test.each<[path: string, route: string, press: () => Promise<unknown>, done: () => unknown]>([
  [
    'aiConsent/revoke',
    '/consent',
    async () => fireEvent.press(await screen.findByRole('switch', { name: SWITCH })),
    () => screen.getByRole('switch', { name: SWITCH, checked: false }),
  ],
  [
    'spaceSettings/setOverride',
    '/space?spaceId=space-studio',
    async () =>
      fireEvent(
        await screen.findByRole('switch', { name: CUSTOMIZE, disabled: false }),
        'valueChange',
        true,
      ),
    () => screen.getByRole('switch', { name: CUSTOMIZE, checked: true }),
  ],
  [
    'paymentWallet/connect',
    '/wallet',
    async () => fireEvent.press(await screen.findByText('Connect Purse')),
    () => screen.getByText('PURS-4821'),
  ],
  [
    'capabilities/pluginParts',
    `/plugin?name=Garden&source=${SOURCE}&installedSource=${SOURCE}`,
    async () => fireEvent.press(await screen.findByText('Add skills')),
    () => screen.getByText('Remove skills'),
  ],
])('%s reports no error if only the response was lost', async (path, route, press, done) => {
  // Has to come before `failNext`, or the requests of the installation could use up the failure
  // meant for the press.
  await installConnector();
  await renderRouter(routes, { initialUrl: '/' });
  // `renderRouter` switches to fake timers; the requests to the local server and `waitFor` need
  // real time to pass.
  jest.useRealTimers();
  await act(() => router.push(route as never));
  server.failNext(path, 'cutAfter');
  await press();
  await waitFor(done);
  expect(presentAlert).not.toHaveBeenCalled();
  expect(screen.queryByRole('alert')).toBeNull();
});

test('neither does renaming the account', async () => {
  // Needs no `expect`: a rejected promise would fail the test.
  server.failNext('update-user', 'cutAfter');
  await updateAccountName('Ada Lovelace');
});
