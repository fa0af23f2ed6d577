import { newClientId } from '@wemblix/client/text';
import { t } from '@wemblix/i18n';
import Constants from 'expo-constants';
import * as Notifications from 'expo-notifications';

import { readStored, writeStored } from './secureStore';

/** A tap on a notification or on one of its buttons. */
export type NotificationResponse = Notifications.NotificationResponse;

/** Action identifier of a tap on the notification itself. */
export const DEFAULT_ACTION = Notifications.DEFAULT_ACTION_IDENTIFIER;

/** Channel of notifications that arrive in the background: `defaultChannel` in `app.json`. */
const MESSAGE_CHANNEL = 'messages';
const QUIET_CHANNEL = 'quiet';

/** Decides which notifications are shown while the app is open. They never play a sound. */
export function presentOverApp(isShown: (data: unknown) => boolean): void {
  Notifications.setNotificationHandler({
    async handleNotification({ request }) {
      const isQuiet = Object(request.trigger).channelId === QUIET_CHANNEL;
      const isVisible = isShown(request.content.data) && (isQuiet || !(await moveToQuiet(request)));
      return {
        shouldShowBanner: isVisible,
        shouldShowList: isVisible,
        shouldPlaySound: isQuiet,
        shouldSetBadge: false,
      };
    },
  });
}

/**
 * Shows a notification in a channel that has no sound: Android shows no banner if a notification
 * itself is silent. Resolves to false if the user has given the channel a sound.
 */
async function moveToQuiet({
  identifier,
  content: { title, subtitle, body, data, categoryIdentifier },
}: Notifications.NotificationRequest): Promise<boolean> {
  try {
    const channel = await Notifications.setNotificationChannelAsync(QUIET_CHANNEL, {
      name: t('Notifications'),
      importance: Notifications.AndroidImportance.HIGH,
      sound: null,
    });
    if (channel?.sound !== null) return false;
    await Notifications.scheduleNotificationAsync({
      identifier,
      content: { title, subtitle, body, data, categoryIdentifier: categoryIdentifier ?? undefined },
      trigger: { channelId: QUIET_CHANNEL },
    });
    return true;
  } catch {
    return false;
  }
}

/** Dismisses the presented notifications whose data matches. */
export async function removeNotifications(fits: (data: unknown) => boolean): Promise<void> {
  const presented = await Notifications.getPresentedNotificationsAsync();
  const ids = presented.flatMap(({ request }) =>
    fits(request.content.data) ? [request.identifier] : [],
  );
  await Promise.all(ids.map((id) => Notifications.dismissNotificationAsync(id)));
}

/**
 * Whether the app may show notifications. Requests the permission if the user hasn't decided yet,
 * unless `asks` is false.
 */
export async function mayNotify({ asks = true } = {}): Promise<boolean> {
  const permission = await Notifications.getPermissionsAsync();
  return permission.granted || (asks && (await Notifications.requestPermissionsAsync()).granted);
}

const pushProject = (): string | undefined =>
  Constants.easConfig?.projectId || Constants.expoConfig?.extra?.eas?.projectId;

/** Whether the build has a project at the push service. Without one it gets no notifications. */
export const hasPushService = (): boolean => Boolean(pushProject());

/**
 * Without this channel, Android would show notifications without a banner. It ignores later changes,
 * except of the name.
 */
const createMessageChannel = () =>
  Notifications.setNotificationChannelAsync(MESSAGE_CHANNEL, {
    name: t('New messages'),
    importance: Notifications.AndroidImportance.HIGH,
    enableVibrate: true,
  });

/** This device at the push service. Without a record, it is the installation. */
const PUSH_DEVICE_RECORD = 'wemblet.push-device';

export async function readPushToken(): Promise<string | null> {
  const projectId = pushProject();
  if (!projectId) return null;
  await createMessageChannel();
  const deviceId = (await readStored(PUSH_DEVICE_RECORD)) ?? undefined;
  try {
    return (await Notifications.getExpoPushTokenAsync({ projectId, deviceId })).data || null;
  } finally {
    // The library would renew the token of the installation at each start, which may be an old one.
    await Notifications.setAutoServerRegistrationEnabledAsync(false);
  }
}

/**
 * Unregisters the push token, so that the device gets no more notifications. The next token is a
 * different one: a server that was not notified still sends to the old one.
 */
export async function giveUpPushToken(): Promise<void> {
  await Notifications.setAutoServerRegistrationEnabledAsync(false);
  await writeStored(PUSH_DEVICE_RECORD, newClientId());
  await Notifications.unregisterForNotificationsAsync();
}

/** Sets the badge of the app icon. Resolves to false if the launcher doesn't support badges. */
export const setBadge = (count: number): Promise<boolean> =>
  Notifications.setBadgeCountAsync(count);

/**
 * The latest response, including the one that started the app. The system stores it until cleared.
 */
export const lastNotificationResponse = (): NotificationResponse | null =>
  Notifications.getLastNotificationResponse();

export const forgetLastNotificationResponse = (): void =>
  Notifications.clearLastNotificationResponse();

export function subscribeNotificationResponses(
  listener: (response: NotificationResponse) => void,
): () => void {
  const subscription = Notifications.addNotificationResponseReceivedListener(listener);
  return () => subscription.remove();
}

interface NotificationButton {
  action: string;
  title: string;
  destructive?: boolean;
}

/** Sets the buttons for a category of notifications. Each of them opens the app. */
export async function setNotificationButtons(
  category: string,
  buttons: readonly NotificationButton[],
): Promise<void> {
  await Notifications.setNotificationCategoryAsync(
    category,
    buttons.map(({ action, title, destructive = false }) => ({
      identifier: action,
      buttonTitle: title,
      options: { opensAppToForeground: true, isDestructive: destructive },
    })),
  );
}

/** Called for notifications that arrive while the app is running. */
export function subscribeNotificationArrivals(listener: () => void): () => void {
  const subscription = Notifications.addNotificationReceivedListener(listener);
  return () => subscription.remove();
}
