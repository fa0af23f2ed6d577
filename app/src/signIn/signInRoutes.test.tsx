/*
 * Fills the history with screens of two navigators, then checks that replacing them leaves sign-in
 * as the only screen.
 */
import { act } from '@testing-library/react-native';
import { router, Stack } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';

import { initialAuthMode, replaceWithSignIn } from './signInRoutes';

const Empty = () => null;

test('going back from sign-in never leads into the previous session', async () => {
  const app = renderRouter({
    _layout: () => <Stack />,
    index: Empty,
    thread: Empty,
    'sign-in': Empty,
    '(settings)/_layout': () => <Stack />,
    '(settings)/account': Empty,
    '(settings)/language': Empty,
  });
  await app;
  // The last two routes lie in the nested stack, so dismissing only the screens of that stack
  // would leave `/thread` reachable.
  for (const route of ['/thread', '/account', '/language'] as const)
    await act(() => router.push(route));
  await act(() => replaceWithSignIn());
  expect(app.getPathname()).toBe('/sign-in');
  expect(initialAuthMode(app.getSearchParams().mode)).toBe('in');
  expect(router.canGoBack()).toBe(false);
});
