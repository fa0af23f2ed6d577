/*
 * Tests that a failed "Show more" leaves no error behind once the user opens a page and comes
 * back.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import { signedInServer } from '../server/testing/realServer';
import { PagesScreen } from './pagesScreen';

test('the next action clears the error of "Show more"', async () => {
  const server = await signedInServer();
  // Eight pages are more than the five that the screen loads at a time, so "Show more" appears.
  for (let page = 1; page <= 8; page += 1)
    server.world.pages.write({ title: `Page ${page}`, botId: 'bot-mira' });
  const routes = { _layout: () => <Stack />, pages: PagesScreen, page: () => <Text>A page</Text> };
  await renderRouter(routes, { initialUrl: '/pages?botId=bot-mira' });
  jest.useRealTimers();
  const showMore = await screen.findByRole('button', { name: 'Show more' });
  server.failNext('pages/list', { status: 400 });
  await fireEvent.press(showMore);
  await screen.findByText('Could not load pages.');
  // Opening the first listed page is the next action.
  await fireEvent.press(screen.getAllByRole('button', { name: /Page/ })[0]!);
  await screen.findByText('A page');
  // The stack kept the list mounted below the opened page, so an error that wasn't cleared would
  // still be there.
  await act(() => router.back());
  expect(screen.queryByText('Could not load pages.')).toBeNull();
  await server.stop();
});
