/*
 * Runs the app badge, live notification and push registration modules unmocked, and replaces only
 * what lies beneath them: the Expo library and its constants, the native module lookup and the
 * server call. Tests act through the exported functions and then read the recorded calls of those
 * mocks. The modules keep their state between tests, such as the confirmed chat, the badge
 * generation and a pending unregistration, and clearing the mocks doesn't reset it. Push tests
 * therefore save a new session token or sign out when they need a fresh start.
 */
import * as Notifications from 'expo-notifications';

import appConfig from '../../app.json';
import { optionalNativeModule } from '../platform/nativeModule';
import { rpc } from '../server/procedureCall';
import { saveSessionToken } from '../session/sessionToken';
import {
  appBadgeGeneration,
  clearAppBadge,
  forgetAppBadge,
  syncAppBadge,
  syncInboxAppBadge,
} from './appBadge';
import {
  afterChatNotifyChange,
  configureForegroundNotifications,
  resumeLiveNotifications,
  setLiveNotificationSettings,
  setOpenNotificationThread,
  stopLiveNotifications,
} from './liveNotifications';
import {
  catchUpPushRegistration,
  registerCallPushToken,
  registerPushAgain,
  registerPushToken,
} from './pushRegistration';

// The permission counts as granted, while asking for it would be refused, so a test that withdraws
// the grant can't get it back through a request.
jest.mock('expo-notifications', () => ({
  setNotificationHandler: jest.fn(),
  setNotificationChannelAsync: jest.fn(async () => ({ sound: 'default' })),
  scheduleNotificationAsync: jest.fn(),
  AndroidImportance: { HIGH: 6 },
  getPermissionsAsync: jest.fn(async () => ({ granted: true })),
  requestPermissionsAsync: jest.fn(async () => ({ granted: false })),
  getExpoPushTokenAsync: jest.fn(async () => ({ data: 'push-token' })),
  getPresentedNotificationsAsync: jest.fn(),
  dismissNotificationAsync: jest.fn(async () => {}),
  setAutoServerRegistrationEnabledAsync: jest.fn(async () => {}),
  unregisterForNotificationsAsync: jest.fn(async () => {}),
  setBadgeCountAsync: jest.fn(async () => true),
}));
jest.mock('expo-constants', () => ({ easConfig: { projectId: 'project' } }));
jest.mock('../platform/nativeModule', () => ({ optionalNativeModule: jest.fn() }));
jest.mock('../server/procedureCall', () => ({ rpc: jest.fn(async () => ({ ok: true })) }));

/**
 * Call registration only checks that `incomingState` is defined, so an empty object is enough to
 * enable it.
 */
const device = {
  stop: jest.fn(async () => {}),
  setOpenThread: jest.fn(async () => {}),
  setSettings: jest.fn(async () => {}),
  resume: jest.fn(async () => {}),
  resumeAfterMute: jest.fn(async () => {}),
  incomingState: {},
};
beforeEach(() => {
  // Clears recorded calls but keeps implementations, including ones that a test has set with
  // `mockResolvedValue`.
  jest.clearAllMocks();
  jest
    .mocked(optionalNativeModule)
    .mockImplementation((name) => (name === 'WembletNotifications' ? device : null) as never);
});

const SERVER = 'https://server.example';

describe('while the app is open', () => {
  // Must run while tests are collected: `beforeEach` would clear the recorded handler, and a
  // second call wouldn't set it again because the module configures itself once.
  configureForegroundNotifications();
  const [[handler]] = jest.mocked(Notifications.setNotificationHandler).mock.calls as [
    [Notifications.NotificationHandler],
  ];

  // The open chat is b1 with thread t1. A thread id decides before the bot does, so t2 is shown
  // although its bot is b1. A group notification is shown despite the same bot, and one without a
  // thread is matched by bot alone. Completed work is hidden even for b2.
  test.each([
    [{ botId: 'b2' }, true],
    [{ 'wemblet.threadId': 't2', botId: 'b1' }, true],
    [{ groupId: 'g1', botId: 'b1' }, true],
    [undefined, true],
    [{ threadId: 't1' }, false],
    [{ 'wemblet.threadId': 't1' }, false],
    [{ botId: 'b1' }, false],
    [{ kind: 'completion', botId: 'b2' }, false],
  ])('while the chat of b1 is open, %j is shown: %s', async (data, isShown) => {
    await setOpenNotificationThread({ botId: 'b1', threadId: 't1' });
    const notification = {
      request: { content: { data } },
    } as unknown as Notifications.Notification;
    expect(await handler.handleNotification(notification)).toEqual({
      shouldShowBanner: isShown,
      shouldShowList: isShown,
      shouldPlaySound: false,
      shouldSetBadge: false,
    });
  });

  test('moves notifications to a channel without sound, since silent ones have no banner', async () => {
    // Only the next channel setup reports a missing sound; later ones get the default answer
    // again.
    jest
      .mocked(Notifications.setNotificationChannelAsync)
      .mockResolvedValueOnce({ sound: null } as Notifications.NotificationChannel);
    const handle = (request: object) =>
      handler.handleNotification({ request } as Notifications.Notification);
    const pushed = { identifier: 'n1', content: { title: 'Otto', data: { botId: 'b2' } } };
    // The silent original stays hidden, otherwise the user would see it in addition to its
    // replacement.
    expect(await handle(pushed)).toMatchObject({ shouldShowBanner: false, shouldShowList: false });
    const [[moved]] = jest.mocked(Notifications.scheduleNotificationAsync).mock.calls as [[object]];
    expect(moved).toMatchObject(pushed);
    // Passes the rescheduled request back to the handler, which must now show it instead of moving
    // it once more.
    expect(await handle(moved)).toMatchObject({ shouldShowBanner: true, shouldPlaySound: true });
  });
});

test('reports each change of the open chat to the device, and retries after an error', async () => {
  const [one, other] = [{ botId: 'b1' }, { botId: 'b2' }];
  await setOpenNotificationThread(null);
  await setOpenNotificationThread(one);
  await setOpenNotificationThread(one);
  expect(device.setOpenThread).toHaveBeenLastCalledWith('b1', null);
  // Counting starts here, after the repeated call for b1 was skipped because the module had
  // already confirmed that chat.
  const before = device.setOpenThread.mock.calls.length;
  // The second call asks for b1, which is still the confirmed chat, but must not be skipped: the
  // call for b2 is pending and would otherwise be the last one the device receives.
  await Promise.all([other, one].map(setOpenNotificationThread));
  expect(device.setOpenThread).toHaveBeenCalledTimes(before + 2);

  // An error makes the confirmed chat unknown, so the same target is sent again: one failed call
  // and one retry give `before + 4`.
  device.setOpenThread.mockRejectedValueOnce(new Error('Gone'));
  await expect(setOpenNotificationThread(other)).rejects.toThrow('Gone');
  await setOpenNotificationThread(other);
  expect(device.setOpenThread).toHaveBeenCalledTimes(before + 4);
});

test('passes a session only to servers that may receive it', async () => {
  await resumeLiveNotifications(SERVER, '', 's1');
  // An address that `normalizeApiBase` refuses ends the call quietly here, whereas saving settings
  // rejects with its error.
  await resumeLiveNotifications('http://server.example', 'token', 's1');
  expect(device.resume).not.toHaveBeenCalled();
  // The device receives the normalized address, so the path `/app` is gone.
  await resumeLiveNotifications(`${SERVER}/app`, 'token', 's1');
  expect(device.resume).toHaveBeenCalledWith(SERVER, 'token', 's1', 'en', '');
});

test('a live connection requires the notification permission', async () => {
  const settings = {
    liveConnection: true,
    messages: true,
    scheduledTasks: true,
    needsAttention: true,
  };
  jest.mocked(Notifications.getPermissionsAsync).mockResolvedValue({ granted: false } as never);
  const save = (liveConnection: boolean) =>
    setLiveNotificationSettings({ ...settings, liveConnection }, SERVER, 'token', 's1');
  await expect(save(true)).rejects.toThrow('Android blocked notifications.');
  expect(device.setSettings).not.toHaveBeenCalled();
  // Without a live connection the permission isn't checked, so the other settings can be saved
  // while notifications are blocked.
  await save(false);
  expect(device.setSettings).toHaveBeenCalledTimes(1);
  // Restores the grant for later tests, since `registerPushToken` returns early without it.
  jest.mocked(Notifications.getPermissionsAsync).mockResolvedValue({ granted: true } as never);
});

test('muting a chat dismisses its notifications', async () => {
  const presented = ['t1', 't2'].map((threadId) => ({
    request: { identifier: `n-${threadId}`, content: { data: { threadId, botId: 'b1' } } },
  }));
  jest.mocked(Notifications.getPresentedNotificationsAsync).mockResolvedValue(presented as never);
  // The failed native call must neither reject nor prevent the dismissal that follows it.
  device.resumeAfterMute.mockRejectedValueOnce(new Error('Gone'));
  await afterChatNotifyChange(SERVER, 'token', 's1', {
    notify: false,
    botId: 'b1',
    threadId: 't1',
  });
  expect(device.resumeAfterMute).toHaveBeenCalledWith(SERVER, 'token', 's1', 'en', '', 'b1');
  // Both notifications belong to b1, but only the thread id is used for the dismissal, so t2
  // remains.
  expect(jest.mocked(Notifications.dismissNotificationAsync).mock.calls).toEqual([['n-t1']]);
});

test('sets the badge once for each count, and ignores stale counts', async () => {
  const setBadge = jest.mocked(Notifications.setBadgeCountAsync);
  const numbers = () => setBadge.mock.calls.map(([count]) => count);
  const loading = appBadgeGeneration();
  await syncInboxAppBadge(3, loading);
  await syncAppBadge(3);
  expect(numbers()).toEqual([3]);

  await clearAppBadge();
  // `clearAppBadge` has advanced the generation, so the count loaded before it is dropped and
  // can't bring back the 3.
  await syncInboxAppBadge(3, loading);
  expect(numbers()).toEqual([3, 0]);

  forgetAppBadge();
  // A badge that wasn't set is forgotten, so the second call with 0 tries again, which adds two
  // zeros to the list.
  setBadge.mockResolvedValueOnce(false);
  await syncAppBadge(0);
  await syncAppBadge(0);
  expect(numbers()).toEqual([3, 0, 0, 0]);
});

describe('push registration', () => {
  const sent = () =>
    jest.mocked(rpc).mock.calls.map(([procedure, input]) => ({ procedure, ...Object(input) }));
  // The id is created at random and then stored, so only its form can be checked.
  const calls = (fields: object) => ({
    procedure: 'notifications/registerCallPush',
    deviceId: expect.stringMatching(/^[\da-f-]{36}$/),
    platform: 'android',
    ...fields,
  });

  test('registers each set of tokens once', async () => {
    await saveSessionToken('first');
    await registerCallPushToken({ expoToken: 'x' });
    // Tokens accumulate within a session: this call sends x along with y, and the identical third
    // call sends nothing.
    await registerCallPushToken({ voipToken: 'y' });
    await registerCallPushToken({ voipToken: 'y' });
    expect(sent()).toEqual([calls({ expoToken: 'x' }), calls({ expoToken: 'x', voipToken: 'y' })]);

    // A new session starts without the old fields, so y is no longer sent. The refused request
    // isn't recorded as accepted, hence the second attempt.
    await saveSessionToken('second');
    jest.mocked(rpc).mockRejectedValueOnce(new Error('Refused'));
    await expect(registerCallPushToken({ expoToken: 'x' })).rejects.toThrow('Refused');
    await registerCallPushToken({ expoToken: 'x' });
    expect(sent().slice(2)).toEqual([calls({ expoToken: 'x' }), calls({ expoToken: 'x' })]);
  });

  test('creates the channel for notifications in the background first, so that they pop up', async () => {
    const { getExpoPushTokenAsync, setNotificationChannelAsync } = jest.mocked(Notifications);
    setNotificationChannelAsync.mockRejectedValueOnce(new Error('Not created'));
    await registerPushToken();
    expect(getExpoPushTokenAsync).not.toHaveBeenCalled();

    await registerPushToken();
    expect(getExpoPushTokenAsync).toHaveBeenCalledTimes(1);
    const [id, channel] = setNotificationChannelAsync.mock.lastCall!;
    expect(channel).toEqual({ name: 'New messages', importance: 6, enableVibrate: true });
    // The app configuration must name the channel that the code creates, because the system uses
    // it for notifications that arrive in the background.
    expect(appConfig.expo.plugins).toContainEqual([
      'expo-notifications',
      expect.objectContaining({ defaultChannel: id }),
    ]);
  });

  test('unregisters without a session, even if the server was not notified', async () => {
    const { unregisterForNotificationsAsync: unregister } = jest.mocked(Notifications);
    let isGone = () => {};
    // Keeps the unregistration pending until `isGone` is called. Signing out doesn't wait for it,
    // but the next registration must.
    unregister.mockReturnValueOnce(
      new Promise((resolve) => {
        isGone = resolve;
      }),
    );
    await stopLiveNotifications(true);
    const registration = registerPushToken();
    await new Promise((resolve) => setTimeout(resolve));
    expect(Notifications.getExpoPushTokenAsync).not.toHaveBeenCalled();
    isGone();
    await registration;
    expect(Notifications.getExpoPushTokenAsync).toHaveBeenCalledTimes(1);

    await resumeLiveNotifications(SERVER, 'token', '');
    expect(unregister).toHaveBeenCalledTimes(1);
    // Called at every start.
    await resumeLiveNotifications(SERVER, '', '');
    await new Promise((resolve) => setTimeout(resolve));
    expect(unregister).toHaveBeenCalledTimes(2);
  });

  test('gets a new token after signing out, because the old one may still be in use', async () => {
    const device = async () => {
      await registerPushToken();
      return jest.mocked(Notifications.getExpoPushTokenAsync).mock.lastCall?.[0]?.deviceId;
    };
    const first = await device();
    expect(await device()).toBe(first);
    await stopLiveNotifications(true);
    expect(await device()).not.toBe(first);
    // The library would renew the old token at the next start.
    expect(Notifications.setAutoServerRegistrationEnabledAsync).toHaveBeenLastCalledWith(false);
  });

  test('retries a failed unregistration before registering again', async () => {
    const { unregisterForNotificationsAsync: unregister } = jest.mocked(Notifications);
    const offline = new Error('Offline');
    // The first failure hits the sign-out and the second the retry in `registerPushToken`, which
    // then gives up before contacting the server.
    unregister.mockRejectedValueOnce(offline).mockRejectedValueOnce(offline);
    await stopLiveNotifications(true);
    await registerPushToken();
    expect(sent()).toEqual([]);
    // Both registrations share one retry: the second chains onto the promise of the first, so a
    // third unregistration that succeeds is enough for both.
    await Promise.all([registerPushToken(), registerPushToken()]);
    expect(unregister).toHaveBeenCalledTimes(3);
    expect(sent()).toContainEqual({ procedure: 'notifications/registerPush', token: 'push-token' });
  });

  test('catches up on a registration without requesting the permission', async () => {
    const { getPermissionsAsync, requestPermissionsAsync } = jest.mocked(Notifications);
    const attempts = async (run: () => unknown) => {
      // Drops earlier calls but keeps a queued rejection, so a failure set up before `attempts`
      // still takes effect.
      jest.mocked(rpc).mockClear();
      await run();
      // `catchUpPushRegistration` returns before its work is done, so this leaves it time to
      // finish.
      await new Promise((resolve) => setTimeout(resolve, 20));
      return sent().filter(({ procedure }) => procedure === 'notifications/registerPush').length;
    };
    await saveSessionToken('refused');
    getPermissionsAsync.mockResolvedValueOnce({ granted: false } as never);
    expect(await attempts(catchUpPushRegistration)).toBe(0);
    expect(requestPermissionsAsync).not.toHaveBeenCalled();

    jest.mocked(rpc).mockRejectedValueOnce(new Error('Offline'));
    expect(await attempts(catchUpPushRegistration)).toBe(1);
    expect(await attempts(catchUpPushRegistration)).toBe(1);
    expect(await attempts(catchUpPushRegistration)).toBe(0);

    await saveSessionToken('new password');
    expect(await attempts(catchUpPushRegistration)).toBe(1);
    // The session stays the same, but leaving the push service forgets that it was registered.
    await stopLiveNotifications(true);
    expect(await attempts(catchUpPushRegistration)).toBe(1);
  });

  test('registers again after a failed deletion of the account', async () => {
    await saveSessionToken('third');
    await registerPushToken();
    const registered = sent();
    expect(registered).toEqual([
      { procedure: 'notifications/registerPush', token: 'push-token' },
      calls({ expoToken: 'push-token' }),
    ]);
    await registerPushToken();
    // The push token is sent again each time, while the unchanged call tokens are skipped: 2 + 1
    // requests.
    expect(sent()).toHaveLength(3);

    jest.mocked(rpc).mockClear();
    // Forgets the accepted call tokens too, so both requests are repeated within the same session.
    registerPushAgain();
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(sent()).toEqual(registered);
  });
});
