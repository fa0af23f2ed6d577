/*
 * Renders the notification group on top of a real settings store, with the permission status and
 * the native module mocked. The first test covers a device without the module, where only rows
 * leading to the system settings remain; the second covers stored settings that are shown and
 * changed by switches.
 */
import { render, screen, userEvent } from '@testing-library/react-native';
import { Linking } from 'react-native';

import { saveSessionToken } from '../session/sessionToken';
import { NotificationGroup } from './notificationGroup';
import { createNotificationSettings } from './notificationSettings';

/**
 * Jest moves `jest.mock` calls to the top and lets their factories use outer variables only if the
 * name starts with `mock`. It is read at each call, so a test can set it before rendering. The
 * first test relies on the initial null and has to run before the second.
 */
let mockModule: Record<string, jest.Mock> | null = null;
jest.mock('../platform/nativeModule', () => ({ optionalNativeModule: () => mockModule }));
jest.mock('expo-router', () => ({ useIsFocused: () => true }));
const { createNativeMobilePermissionAdapters } = jest.requireMock('../platform/devicePermissions');
jest.mock('../platform/devicePermissions', () => ({
  ...jest.requireActual('../platform/devicePermissions'),
  createNativeMobilePermissionAdapters: jest.fn(),
}));

const renderGroup = async (status: string) => {
  // `get` of the notification permission is all that the group asks of the adapters.
  createNativeMobilePermissionAdapters.mockResolvedValue({
    notifications: { get: async () => ({ status }) },
  });
  await render(<NotificationGroup notifications={createNotificationSettings()} />);
};

test('without the native module, only links to the system settings', async () => {
  const openSettings = jest.spyOn(Linking, 'openSettings').mockResolvedValue();
  await renderGroup('denied');
  expect(screen.queryByRole('switch')).toBeNull();
  await userEvent.press(await screen.findByText('Android blocked notifications.'));
  await userEvent.press(screen.getByText('Notification settings'));
  // One press was on the row about blocked notifications, one on the settings row; both open the
  // same place.
  expect(openSettings).toHaveBeenCalledTimes(2);
});

test('switches show the native settings and update them', async () => {
  // Settings are saved only while there is a session token.
  await saveSessionToken('token');
  const settings = {
    liveConnection: false,
    messages: true,
    scheduledTasks: false,
    needsAttention: true,
  };
  mockModule = {
    getSettings: jest.fn(async () => settings),
    setSettings: jest.fn(async () => {}),
    hasPromotedSettings: jest.fn(() => true),
  };
  await renderGroup('granted');
  screen.getByRole('switch', { name: 'Agent messages', checked: true });
  screen.getByRole('switch', { name: 'Scheduled tasks', checked: false });
  await userEvent.press(screen.getByText('Scheduled tasks'));
  // The whole settings are sent, not just the changed field: `scheduledTasks` turns true and the
  // other three stay as they were read.
  expect(mockModule.setSettings!.mock.calls[0]![0]).toEqual({ ...settings, scheduledTasks: true });
  expect(screen.getByText('Live update settings')).toBeTruthy();
});
