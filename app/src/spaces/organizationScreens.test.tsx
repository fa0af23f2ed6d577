import { act, fireEvent, screen } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { LocalServer } from '../../../localServer/src';
import { queryClient } from '../server/queryCache';
import { signedInServer } from '../server/testing/realServer';
import { JoinTeam } from './joinTeamScreen';

const routes = {
  _layout: () => <Stack />,
  index: () => <Text>Home</Text>,
  'join-team': JoinTeam,
};

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
  await renderRouter(routes, { initialUrl: '/' });
  jest.useRealTimers();
});
afterEach(async () => {
  queryClient.clear();
  await server.stop();
});

const press = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }));

test.each(['x'.repeat(42), `https://wemblet.example/join/${'x'.repeat(43)}`])(
  'rejects the invitation code %s without a request',
  async (code) => {
    await act(() => router.push('/join-team'));
    await fireEvent.changeText(screen.getByLabelText('Invitation code'), code);
    await press('Join team');
    await screen.findByText('Invalid code');
    expect(screen.getByLabelText('Invitation code').props.value).toBe(code);
    expect(server.requests.filter(({ path }) => path.startsWith('organizations/'))).toEqual([]);
  },
);
