import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { ExpoRoot, Stack } from 'expo-router';
import { Image, Text } from 'react-native';

import { ThreadRoute } from '../threadRouteGate';

// Renders conversation screens that are connected to a local server.

// The preset's mock returns sizes in the format of iOS, which `getSize` can't read on Android.
jest.spyOn(Image, 'getSize').mockImplementation((_, measured) => measured?.(320, 240));

const routes: Record<string, object> = {
  './_layout.tsx': { default: () => <Stack screenOptions={{ headerShown: false }} /> },
  './index.tsx': { default: () => <Text>Home</Text> },
  './thread.tsx': { default: ThreadRoute },
};

/** Renders the app at a location. `more` adds routes. */
export async function openScreen(location: string, more: Record<string, object> = {}) {
  const all = { ...routes, ...more };
  const context = Object.assign((id: string) => all[id], {
    keys: () => Object.keys(all),
    resolve: (id: string) => id,
    id: 'screens',
  });
  await render(<ExpoRoot context={context} location={location} />);
}
export const openThread = (params = '') => openScreen(`/thread?botId=bot-mira&name=Mira${params}`);
export const pause = (ms: number) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
export const press = async (name: string) =>
  fireEvent.press(await screen.findByRole('button', { name }));
