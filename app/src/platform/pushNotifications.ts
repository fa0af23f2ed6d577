import Constants from 'expo-constants';
import * as Notifications from 'expo-notifications';

/** A tap on a notification or on one of its buttons. */
export type NotificationResponse = Notifications.NotificationResponse;

/** Action identifier of a tap on the notification itself. */
export const DEFAULT_ACTION = Notifications.DEFAULT_ACTION_IDENTIFIER;

/** Decides which notifications are shown while the app is open. They never play a sound. */
export function presentOverApp(isShown: (data: unknown) => boolean): void {
  Notifications.setNotificationHandler({
    async handleNotification({ request }) {
      const shown = isShown(request.content.data);
      return {
        shouldShowBanner: shown,
        shouldShowList: shown,
        shouldPlaySound: false,
        shouldSetBadge: false,
      };
    },
  });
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

export async function readPushToken(): Promise<string | null> {
  const projectId = pushProject();
  if (!projectId) return null;
  return (await Notifications.getExpoPushTokenAsync({ projectId })).data || null;
}

/** Unregisters the push token, so that the device gets no more notifications. */
export const giveUpPushToken = (): Promise<void> => Notifications.unregisterForNotificationsAsync();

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
