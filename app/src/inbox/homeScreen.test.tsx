import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Dimensions, Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { signedInServer } from '../server/testing/realServer';
import { HomeRoute } from './homeScreen';

/** The bots whose rows have been drawn, a name each time. */
const mockDrawn: string[] = [];
jest.mock('../avatars/botAvatar', () => ({
  BotAvatar({ identity }: { identity: string }) {
    mockDrawn.push(identity);
    return null;
  },
}));

// A browser has none either.
jest.mock('../platform/pushNotifications', () => require('../platform/pushNotifications.web'));

const aScreen = (name: string) => () => <Text>{name}</Text>;
const routes = {
  _layout: () => <Stack screenOptions={{ headerShown: false }} />,
  index: HomeRoute,
  thread: aScreen('Thread'),
  'group-thread': aScreen('Group'),
};

let server: LocalServer;
beforeEach(async () => {
  Dimensions.set({ window: { width: 412, height: 915, scale: 2, fontScale: 1 } });
  server = await signedInServer();
  await renderRouter(routes, { initialUrl: '/' });
  jest.useRealTimers();
  await screen.findByText(/^Otto/);
});
afterEach(() => server.stop());

const row = (name: RegExp) => screen.getByRole('button', { name });

test('opens', async () => {
  expect(row(/^Otto/)).toBeTruthy();
  console.warn(mockDrawn);
});
