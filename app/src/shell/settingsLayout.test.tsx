import { act, screen, userEvent } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import { clearQueries } from '../server/queryCache';
import { useServerRead } from '../server/serverRead';
import { SettingsLayout } from './settingsLayout';

// The router's test kit replaces the animations with a stand-in that lacks what avatars need.
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
jest.mock('../monitoring/errorReports', () => ({ reportMobileError: jest.fn() }));

const fetchName = jest.fn(async () => 'Ada');
const fetchItems = jest.fn(async () => ['Bank']);
const Account = () => <Text>{useServerRead(['name'], fetchName).data}</Text>;
const Vault = () => <Text>{useServerRead(['items'], fetchItems).data?.map((name) => name)}</Text>;
const routes = {
  _layout: () => <Stack screenOptions={{ headerShown: false }} />,
  index: () => null,
  '(settings)/_layout': SettingsLayout,
  '(settings)/account': Account,
  '(settings)/vault': Vault,
};

afterEach(clearQueries);

test('a response that can not be rendered costs one settings screen, until the next try', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  fetchItems.mockResolvedValueOnce({} as string[]);
  await renderRouter(routes, { initialUrl: '/' });
  jest.useRealTimers();
  await act(() => router.push('/account'));
  await screen.findByText('Ada');
  await act(() => router.push('/vault'));
  const tryAgain = await screen.findByRole('button', { name: 'Try again' });
  // The screen beneath shows what it has, and not only until it is fetched again.
  fetchName.mockReturnValue(new Promise(() => {}));
  await userEvent.press(tryAgain);
  await screen.findByText('Bank');
  await act(() => router.back());
  await screen.findByText('Ada');
});
