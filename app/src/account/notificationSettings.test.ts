/*
 * Tests the settings store with its real queue, replacing only the call that passes settings to
 * the device. The recorded calls show what was saved and in which order, and `flush` waits until
 * the queue is done.
 */
import { DEFAULT_LIVE_NOTIFICATION_SETTINGS } from '../notifications/liveNotifications';
import { clearSessionToken, saveSessionToken } from '../session/sessionToken';
import { createNotificationSettings } from './notificationSettings';

const device: Record<string, jest.Mock> = jest.requireMock('../notifications/liveNotifications');
jest.mock('../notifications/liveNotifications', () => ({
  ...jest.requireActual('../notifications/liveNotifications'),
  setLiveNotificationSettings: jest.fn(async () => {}),
}));
/**
 * The settings of each save, oldest first.
 */
const savedSettings = () =>
  device.setLiveNotificationSettings!.mock.calls.map(([settings]) => settings);

beforeEach(async () => {
  // Forgets recorded calls but keeps the mock's implementation.
  jest.clearAllMocks();
  await saveSessionToken('token');
});

test('combines changes made during a save into one request', async () => {
  const notifications = createNotificationSettings();
  notifications.update({ messages: false });
  notifications.update({ scheduledTasks: false });
  notifications.update({ needsAttention: false });
  await notifications.flush();
  // The first change is saved at once and alone. The other two arrive during that save and go out
  // together, so three updates make two saves.
  const first = { ...DEFAULT_LIVE_NOTIFICATION_SETTINGS, messages: false };
  expect(savedSettings()).toEqual([
    first,
    { ...first, scheduledTasks: false, needsAttention: false },
  ]);
});

test('reverts a change that the device refuses, and shows the error', async () => {
  const notifications = createNotificationSettings();
  device.setLiveNotificationSettings!.mockRejectedValueOnce(new Error('Blocked'));
  notifications.update({ liveConnection: true });
  // The change is visible before the device has answered; only the refusal takes it back.
  expect(notifications.getSnapshot().settings.liveConnection).toBe(true);
  await notifications.flush();
  expect(notifications.getSnapshot()).toMatchObject({
    settings: DEFAULT_LIVE_NOTIFICATION_SETTINGS,
    error: 'Blocked',
  });
});

test('does not save settings after the session has ended', async () => {
  const notifications = createNotificationSettings();
  // Without a token the save ends early, and `flush` still resolves.
  await clearSessionToken();
  notifications.update({ messages: false });
  await notifications.flush();
  expect(savedSettings()).toEqual([]);
});
