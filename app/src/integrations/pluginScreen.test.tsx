/*
 * Tests removing a plugin through the real route and a local server, including the cases where the
 * screen is left or the installation vanishes meanwhile. Plugins are installed by direct requests
 * first, then the router is rendered and the buttons are pressed. The confirmation dialog is
 * mocked to answer at once, and failure alerts go through the same mock, so both count as its
 * calls.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { rpc } from '../server/procedureCall';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { PluginRoute } from './pluginScreen';

/** Presses the last button. */
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }: { buttons: unknown[] }) => buttons.length - 1),
}));

let server: LocalServer;
beforeEach(async () => {
  jest.mocked(presentAlert).mockClear();
  server = await signedInServer();
});
// The query client outlives a test, so its cached answers must not reach the next one.
afterEach(async () => {
  queryClient.clear();
  await server.stop();
});

const routes = { _layout: () => <Stack />, index: () => <Text>Home</Text>, plugin: PluginRoute };

/**
 * Installs a marketplace plugin by name. The installation needs the digest of a preview, and the
 * returned `params` are those the route requires.
 */
async function installed(wanted: string) {
  const { entries } = server.world.plugins;
  const { source, installedSource, name } = entries.find((entry) => entry.name === wanted)!;
  const { digest: pluginDigest } = await rpc('capabilities/pluginPreview', { source });
  const install = await rpc('capabilities/install', { kind: 'plugin', name, source, pluginDigest });
  return { install, params: { source, installedSource, name } };
}

test('removes a plugin whose record is from another version, and reports a failure after leaving', async () => {
  const { installs } = server.world.plugins;
  const { install, params } = await installed('brew');
  installs.set(install.id, { ...install, config: { ...install.config, format: 'newer' } });

  await renderRouter(routes, { initialUrl: '/' });
  // Must follow `renderRouter`, which turns on fake timers; the waiting for server answers below
  // needs real ones.
  jest.useRealTimers();
  const remove = async () => {
    await act(() => router.push({ pathname: '/plugin', params }));
    await waitFor(() => expect(screen.getByRole('button', { name: 'Remove' })).toBeEnabled());
    await fireEvent.press(screen.getByRole('button', { name: 'Remove' }));
  };
  server.failNext('capabilities/pluginParts', { status: 400 });
  // Leaves the screen while the dialog is open, then confirms with button 1. The removal thus
  // fails when its screen is gone, and the second dialog is the failure alert.
  jest.mocked(presentAlert).mockImplementationOnce(async () => {
    router.back();
    return 1;
  });
  await remove();
  await waitFor(() => expect(presentAlert).toHaveBeenCalledTimes(2));
  expect(presentAlert).toHaveBeenLastCalledWith(
    expect.objectContaining({ title: 'Could not remove plugin' }),
  );

  // Neither the failure nor the special dialog answer is queued any more, so this removal
  // succeeds.
  await remove();
  await screen.findByRole('button', { name: 'Connect' });
  expect(installs.size).toBe(0);
});

test('a plugin that another device has removed can be installed again', async () => {
  const { params } = await installed('shelf');
  await renderRouter(routes, { initialUrl: `/plugin?${new URLSearchParams(params)}` });
  jest.useRealTimers();
  const removal = await screen.findByRole('button', { name: 'Remove skills' });
  // Changes the server alone: the screen still shows the plugin as installed when the button is
  // pressed.
  server.world.plugins.installs.clear();
  await fireEvent.press(removal);
  await screen.findByText('This plugin is gone');
  await waitFor(() => expect(screen.getByRole('button', { name: 'Connect' })).toBeEnabled());
});
