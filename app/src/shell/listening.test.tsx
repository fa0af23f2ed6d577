import { fireEvent, screen } from '@testing-library/react-native';
import { Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';

import { DEMO_LOGIN, type LocalServer, startLocalServer } from '../../../localServer/src';
import { saveApiBase } from '../session/changeServer';
import { SignIn } from '../signIn/signInScreen';
import { announced, readAloud } from '../ui/testing/talkBack';
import '../server/testing/realServer';

// The router's test kit puts a stand-in in the place of the animations, which lacks what mascots need.
jest.mock('../avatars/logoAvatar', () => ({ LogoAvatar: () => null }));

let server: LocalServer;
afterEach(() => server.stop());

test('the sign-in form with a wrong password', async () => {
  server = await startLocalServer();
  await saveApiBase(server.address);
  await renderRouter(
    { _layout: () => <Stack />, 'sign-in': SignIn },
    { initialUrl: '/sign-in?mode=in' },
  );
  jest.useRealTimers();
  await fireEvent.changeText(await screen.findByPlaceholderText('Email'), DEMO_LOGIN.email);
  await fireEvent.changeText(screen.getByPlaceholderText('Password'), 'a guess');
  await fireEvent.press(screen.getByRole('button', { name: 'Sign in' }));
  await screen.findByRole('alert');
  expect(announced()).toEqual(['Invalid email or password']);
  expect(readAloud()).toEqual([
    'Sign in to Wemblix, heading',
    'ada@wemblix.example, Email',
    'a guess, Password',
    'Show password, button',
    'Invalid email or password, alert',
    'Sign in, button',
    'Don’t have an account?',
    'Sign up, button',
    expect.stringMatching(/^Custom server 127.*, button$/),
  ]);
});
