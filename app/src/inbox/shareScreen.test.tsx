import { act, fireEvent, screen } from '@testing-library/react-native';
import { router, Stack, useLocalSearchParams } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { DeviceEventEmitter, Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import {
  cancelIncomingShare,
  getIncomingShare,
  receiveIncomingShare,
} from '../attachments/incomingShare';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { ShareRoute } from './shareScreen';

jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));
jest.mock('../platform/sharedContent', () => ({
  readSharedContent: () => ({ texts: ['Look at this'], files: [] }),
  clearSharedContent() {},
}));

const routes = {
  _layout: () => <Stack screenOptions={{ headerShown: false }} />,
  index: () => <Text>Home</Text>,
  thread: () => <Text>Chat with {useLocalSearchParams().name}</Text>,
  share: ShareRoute,
};

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  receiveIncomingShare(true, true);
  await renderRouter(routes, { initialUrl: '/' });
  jest.useRealTimers();
  await act(() => router.push('/share'));
  await screen.findByText('Look at this');
});
afterEach(async () => {
  queryClient.clear();
  cancelIncomingShare();
  await server.stop();
});

test("opens the selected bot's chat with the shared content", async () => {
  await fireEvent.press(await screen.findByRole('button', { name: /^Wren/ }));
  await screen.findByText('Chat with Wren');
  expect(getIncomingShare()?.text).toBe('Look at this');
  expect(screen.queryByText('Launch')).toBeNull();
  await act(() => router.back());
  await screen.findByText('Home');
  expect(router.canGoBack()).toBe(false);
});

test('the back button discards the shared content', async () => {
  await act(() => DeviceEventEmitter.emit('hardwareBackPress'));
  await screen.findByText('Home');
  expect(getIncomingShare()).toBeNull();
});
