/*
 * Runs the whole creation flow against a local server: picking bots, going over the limit, losing
 * a picked bot to archiving, and naming the group. The steps build on each other, because the
 * selection left by one step is the starting point of the next. The final check reads the requests
 * the server received, so it covers both the member list and the number of groups created.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { AccessibilityInfo, Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { selectSpace } from '../session/spaceSelection';
import { NewGroup } from './newGroupScreen';

// Avatars need functions that the mock of `react-native-reanimated` in expo-router lacks.
jest.mock('../avatars/botAvatar', () => ({ BotAvatar: () => null }));

const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  'new-group': NewGroup,
  'group-thread': () => <Text>The chat</Text>,
};

let server: LocalServer;
afterEach(() => server.stop());

const press = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }));

test('a group has two to ten active bots, and a double tap creates only one group', async () => {
  server = await signedInServer();
  server.addBots(12, 1);
  await selectSpace('space-1');
  const announce = jest.spyOn(AccessibilityInfo, 'announceForAccessibility');
  await renderRouter(routes, { initialUrl: '/new-group' });
  jest.useRealTimers();

  await press('Bot 1');
  // The cached list doesn't contain this bot.
  await act(() => rpc('bots/create', { name: 'Newcomer' }));
  await fireEvent.changeText(screen.getByLabelText('Search bots'), 'new');
  await press('Newcomer');
  await press('Remove Newcomer');
  // With Newcomer removed again, one bot is left, which is below the minimum of two.
  expect(screen.getByRole('button', { name: 'Next' })).toBeDisabled();
  for (let bot = 2; bot <= 10; bot += 1) await press(`Bot ${bot}`);
  await press('Bot 11');
  expect(announce).toHaveBeenCalledWith('Pick 2–10');
  const backspace = { nativeEvent: { key: 'Backspace' } };
  // Ten bots are selected here. The loop sends eight backspaces, for 10 down to 3, which leaves
  // Bot 1 and Bot 2.
  for (let bot = 10; bot > 2; bot -= 1)
    await fireEvent(screen.getByLabelText('Search bots'), 'keyPress', backspace);

  // This bot is archived on another device.
  await press('Bot 3');
  // Bot 3 is already picked at this point, so its id stays in the selection and has to drop out
  // when the list is reloaded.
  server.world.bots.get('bot-3')!.archivedAt = new Date().toISOString();
  await act(() => rpc('bots/list'));

  await press('Next');
  const skip = screen.getByRole('button', { name: 'Skip' });
  // The second press comes before a rerender.
  await act(async () => {
    await fireEvent.press(skip);
    await fireEvent.press(skip);
  });
  await screen.findByText('The chat');
  const made = server.requests.filter(({ path }) => path === 'groups/create');
  expect(made.map(({ body }) => JSON.parse(body).json)).toEqual([
    { name: 'Bot 1, Bot 2', botIds: ['bot-1', 'bot-2'] },
  ]);
});
