import { act, render, waitFor } from '@testing-library/react-native';
import type { NotificationResponse } from 'expo-notifications';
import { ExpoRoot } from 'expo-router';
import { store } from 'expo-router/build/global-state/router-store';
import type { SharePayload } from 'expo-sharing';
import { hideAsync } from 'expo-splash-screen';
import type { ComponentProps, ComponentType } from 'react';
import { Linking, Text } from 'react-native';

import { cancelIncomingShare, getIncomingShare } from '../../attachments/incomingShare';
import { clearQueries } from '../../server/queryCache';
import { Layout, unstable_settings } from '../rootLayout';
import type { InboxPaneProps } from '../splitFrame';
import { Start } from '../start';
import { redirectSystemPath } from '../systemLinks';

// Simulates a phone that launches the app by its icon, a link, a notification or a share. The
// screens are empty, since the tests only check which of them are open.

type Listener<Event> = (event: Event) => void;

const mockTaps = new Set<Listener<NotificationResponse>>();
const mockPhone: { tapped: NotificationResponse | null; shared: SharePayload[] } = {
  tapped: null,
  shared: [],
};

jest.mock('expo-notifications', () => ({
  DEFAULT_ACTION_IDENTIFIER: 'default',
  setNotificationHandler: jest.fn(),
  setBadgeCountAsync: jest.fn(async () => true),
  getPresentedNotificationsAsync: jest.fn(async () => []),
  dismissNotificationAsync: jest.fn(async () => {}),
  getLastNotificationResponse: () => mockPhone.tapped,
  clearLastNotificationResponse: () => {
    mockPhone.tapped = null;
  },
  addNotificationResponseReceivedListener(listener: Listener<NotificationResponse>) {
    mockTaps.add(listener);
    return { remove: () => mockTaps.delete(listener) };
  },
  addNotificationReceivedListener: () => ({ remove() {} }),
  setNotificationCategoryAsync: async () => {},
}));
jest.mock('expo-sharing', () => ({
  getSharedPayloads: () => mockPhone.shared,
  clearSharedPayloads: () => {
    mockPhone.shared = [];
  },
}));
jest.mock('expo-splash-screen', () => ({
  preventAutoHideAsync: jest.fn(async () => {}),
  hideAsync: jest.fn(async () => {}),
}));
jest.mock('expo-router/build/qualified-entry', () => ({ App: mockApp }));
let screensOfApp: ComponentProps<typeof ExpoRoot>['context'];
function mockApp() {
  return <ExpoRoot context={screensOfApp} />;
}
jest.mock('../../inbox/homeScreen', () => ({ InboxPane: mockInbox }));
/** The inbox pane, with one space to select. */
function mockInbox({ onSelectSpace }: InboxPaneProps) {
  return <Text onPress={() => onSelectSpace('studio')}>Studio</Text>;
}

/** Requests that the app has sent. All of them fail. */
export const requests: { procedure: string; input: unknown }[] = [];
globalThis.fetch = async (address, init) => {
  const procedure = String(address).split('/rpc/')[1] ?? '';
  requests.push({ procedure, input: JSON.parse(String(init?.body ?? '{}')).json });
  return new Response('{}', { status: 404 });
};

let follow: Listener<{ url: string }> = () => {};
jest.mocked(Linking.addEventListener).mockImplementation((_, listener) => {
  follow = listener;
  return { remove() {} } as ReturnType<typeof Linking.addEventListener>;
});

const SCREENS = [
  ...['index', 'account', 'artifact', 'artifacts', 'group-thread', 'server', 'share', 'sign-in'],
  'thread',
  '+not-found',
];

/** Launches the app by a link, by default that of its icon, and waits for the first screen. */
export async function openApp({
  link = 'wemblet:///',
  screens = {} as Record<string, ComponentType>,
} = {}): Promise<void> {
  jest.mocked(Linking.getInitialURL).mockResolvedValue(link);
  const routes: Record<string, object> = {
    './_layout.tsx': { default: Layout, unstable_settings },
    './+native-intent.ts': { redirectSystemPath },
  };
  for (const name of new Set([...SCREENS, ...Object.keys(screens)]))
    routes[`./${name}.tsx`] = { default: screens[name] ?? (() => <Text>{name}</Text>) };
  screensOfApp = Object.assign((id: string) => routes[id], {
    keys: () => Object.keys(routes),
    resolve: (id: string) => id,
    id: 'screens',
  });
  jest.mocked(hideAsync).mockClear();
  await render(<Start />);
  await waitFor(() => expect(hideAsync).toHaveBeenCalled());
  await letAppFollow();
}

afterEach(() => {
  // Cancels timers that would outlive the test.
  clearQueries();
  cancelIncomingShare();
});

/** Triggers an event and waits for its effects. */
export const letAppFollow = (event = async () => {}): Promise<void> =>
  act(async () => {
    await event();
    await new Promise((resolve) => setTimeout(resolve, 20));
  });

/** Names of the screens in the stack, the focused one last. Chats include their id. */
export function openScreens(): string[] {
  const routes = store.state?.routes[0]?.state?.routes ?? [];
  return routes.map(({ name, params }) => {
    const { botId, groupId } = Object(params);
    return [name, groupId ?? botId].filter(Boolean).join(' ');
  });
}

export const followLink = (url: string): Promise<void> => letAppFollow(async () => follow({ url }));

/** Taps a notification, which is delivered at launch if the app is closed. */
export async function press(
  identifier: string,
  data: Record<string, unknown>,
  actionIdentifier = 'default',
): Promise<void> {
  const request = { identifier, content: { data } };
  const response = { actionIdentifier, notification: { date: 0, request } } as NotificationResponse;
  mockPhone.tapped = response;
  await letAppFollow(async () => {
    for (const listener of mockTaps) listener(response);
  });
}

/** Shares data from another app, which then opens this app by `SHARE`. */
export function share(...payloads: SharePayload[]): void {
  mockPhone.shared = payloads;
}
export const SHARE = 'wemblet://expo-sharing';
export const sharedText = (): string | undefined => getIncomingShare()?.text;
