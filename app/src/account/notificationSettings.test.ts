import { DEFAULT_LIVE_NOTIFICATION_SETTINGS } from '../notifications/liveNotifications';
import { clearSessionToken, saveSessionToken } from '../session/sessionToken';
import { createNotificationSettings } from './notificationSettings';

const device: Record<string, jest.Mock> = jest.requireMock('../notifications/liveNotifications');
jest.mock('../notifications/liveNotifications', () => ({
  ...jest.requireActual('../notifications/liveNotifications'),
  setLiveNotificationSettings: jest.fn(async () => {}),
}));
const kept = () => device.setLiveNotificationSettings!.mock.calls.map(([settings]) => settings);

beforeEach(async () => {
  jest.clearAllMocks();
  await saveSessionToken('token');
});

test('what is switched during a save is saved together afterwards', async () => {
  const notifications = createNotificationSettings();
  notifications.update({ messages: false });
  notifications.update({ scheduledTasks: false });
  notifications.update({ needsAttention: false });
  await notifications.settled();
  const first = { ...DEFAULT_LIVE_NOTIFICATION_SETTINGS, messages: false };
  expect(kept()).toEqual([first, { ...first, scheduledTasks: false, needsAttention: false }]);
});

test('a change that the device refuses is taken back, and says why', async () => {
  const notifications = createNotificationSettings();
  device.setLiveNotificationSettings!.mockRejectedValueOnce(new Error('Blocked'));
  notifications.update({ liveConnection: true });
  expect(notifications.getSnapshot().settings.liveConnection).toBe(true);
  await notifications.settled();
  expect(notifications.getSnapshot()).toMatchObject({
    settings: DEFAULT_LIVE_NOTIFICATION_SETTINGS,
    error: 'Blocked',
  });
});

test('a session that is over never reaches the device again', async () => {
  const notifications = createNotificationSettings();
  await clearSessionToken();
  notifications.update({ messages: false });
  await notifications.settled();
  expect(kept()).toEqual([]);
});
