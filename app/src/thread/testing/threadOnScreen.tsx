import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { ExpoRoot, Stack } from 'expo-router';
import { Image, Text } from 'react-native';

import { ThreadRoute } from '../threadRouteGate';

// A conversation as the app shows it, with a real server behind it.

// The server within this process can send live events through Node's own streams only.
const { ReadableStream, TransformStream, TextEncoderStream } =
  jest.requireActual('node:stream/web');
Object.assign(globalThis, { ReadableStream, TransformStream, TextEncoderStream });
// The preset's stand-in for the phone's own function does not fit the one that calls it.
jest.spyOn(Image, 'getSize').mockImplementation((_, measured) => measured?.(320, 240));

const routes: Record<string, object> = {
  './_layout.tsx': { default: () => <Stack screenOptions={{ headerShown: false }} /> },
  './index.tsx': { default: () => <Text>Home</Text> },
  './thread.tsx': { default: ThreadRoute },
};

/** Opens a screen of the app, with the routes that it needs beside those of a conversation. */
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
/** Lets the app go on until something is so. */
export async function eventually(isSo: () => boolean, patience = 5000) {
  for (const end = Date.now() + patience; !isSo() && Date.now() < end; ) await pause(15);
  expect(isSo()).toBe(true);
}
export async function shows(text: string | RegExp, patience?: number) {
  await eventually(() => screen.queryByText(text) !== null, patience);
  return screen.getByText(text);
}
export const press = async (name: string) => {
  await eventually(() => screen.queryByRole('button', { name }) !== null);
  await fireEvent.press(screen.getByRole('button', { name }));
};
