/*
 * Opens one settings screen over another and lets the upper one fail while rendering. The error
 * has to stay within that screen, and its retry has to fetch again without discarding what the
 * screen beneath has loaded. Both screens read through the real query cache, and only their fetch
 * functions are mocked.
 */
import { act, screen, userEvent } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import { clearQueries } from '../server/queryCache';
import { useServerRead } from '../server/serverRead';
import { SettingsLayout } from './settingsLayout';

// expo-router's testing library mocks reanimated without the functions that avatars need.
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));
jest.mock('../monitoring/errorReports', () => ({ reportMobileError: jest.fn() }));

const fetchName = jest.fn(async () => 'Ada');
const fetchItems = jest.fn(async () => ['Bank']);
const Account = () => <Text>{useServerRead(['name'], fetchName).data}</Text>;
/**
 * `map` is called on whatever the server returned, so `{}` throws during rendering, while an array
 * is drawn.
 */
const Vault = () => <Text>{useServerRead(['items'], fetchItems).data?.map((name) => name)}</Text>;
const routes = {
  _layout: () => <Stack screenOptions={{ headerShown: false }} />,
  index: () => null,
  '(settings)/_layout': SettingsLayout,
  '(settings)/account': Account,
  '(settings)/vault': Vault,
};

afterEach(clearQueries);

test("a response that can't be rendered breaks only its settings screen, until a retry", async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  // Applies to one call only: the retry gets `['Bank']` again.
  fetchItems.mockResolvedValueOnce({} as string[]);
  await renderRouter(routes, { initialUrl: '/' });
  jest.useRealTimers();
  await act(() => router.push('/account'));
  await screen.findByText('Ada');
  await act(() => router.push('/vault'));
  const tryAgain = await screen.findByRole('button', { name: 'Try again' });
  // The screen beneath keeps its data, even during a refetch.
  fetchName.mockReturnValue(new Promise(() => {}));
  await userEvent.press(tryAgain);
  await screen.findByText('Bank');
  // `fetchName` no longer resolves, so "Ada" can only come from data that was kept through the
  // retry.
  await act(() => router.back());
  await screen.findByText('Ada');
});
