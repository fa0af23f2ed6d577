import { render, screen, userEvent } from '@testing-library/react-native';
import { Linking } from 'react-native';

import { saveSessionToken } from '../session/sessionToken';
import { NotificationGroup } from './notificationGroup';
import { createNotificationSettings } from './notificationSettings';

let mockModule: Record<string, jest.Mock> | null = null;
jest.mock('../platform/nativeModule', () => ({ optionalNativeModule: () => mockModule }));
jest.mock('expo-router', () => ({ useIsFocused: () => true }));
const { createNativeMobilePermissionAdapters } = jest.requireMock('../platform/devicePermissions');
jest.mock('../platform/devicePermissions', () => ({
  ...jest.requireActual('../platform/devicePermissions'),
  createNativeMobilePermissionAdapters: jest.fn(),
}));

const draw = async (status: string) => {
  createNativeMobilePermissionAdapters.mockResolvedValue({
    notifications: { get: async () => ({ status }) },
  });
  await render(<NotificationGroup notifications={createNotificationSettings()} />);
};

test('without the part that listens there is nothing to switch, only the system’s settings', async () => {
  const openSettings = jest.spyOn(Linking, 'openSettings').mockResolvedValue();
  await draw('denied');
  expect(screen.queryByRole('switch')).toBeNull();
  await userEvent.press(await screen.findByText('Android blocked notifications.'));
  await userEvent.press(screen.getByText('Notification settings'));
  expect(openSettings).toHaveBeenCalledTimes(2);
});

test('the switches show what the device keeps, and hand it what was changed', async () => {
  await saveSessionToken('token');
  const kept = {
    liveConnection: false,
    messages: true,
    scheduledTasks: false,
    needsAttention: true,
  };
  mockModule = {
    getSettings: jest.fn(async () => kept),
    setSettings: jest.fn(async () => {}),
    hasPromotedSettings: jest.fn(() => true),
  };
  await draw('granted');
  screen.getByRole('switch', { name: 'Agent messages', checked: true });
  screen.getByRole('switch', { name: 'Scheduled tasks', checked: false });
  await userEvent.press(screen.getByText('Scheduled tasks'));
  expect(mockModule.setSettings!.mock.calls[0]![0]).toEqual({ ...kept, scheduledTasks: true });
  expect(screen.getByText('Live update settings')).toBeTruthy();
});
