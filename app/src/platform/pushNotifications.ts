import Constants from 'expo-constants';
import * as Notifications from 'expo-notifications';

/** A press on a notification, or on one of its buttons. */
export type NotificationResponse = Notifications.NotificationResponse;

/** The action of a press on the notification itself. */
export const DEFAULT_ACTION = Notifications.DEFAULT_ACTION_IDENTIFIER;

/** Judges by their data which notifications are shown over the open app; none of them sounds. */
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

/** Takes away the notifications on display whose data fits. */
export async function removeNotifications(fits: (data: unknown) => boolean): Promise<void> {
  const presented = await Notifications.getPresentedNotificationsAsync();
  const ids = presented.flatMap(({ request }) =>
    fits(request.content.data) ? [request.identifier] : [],
  );
  await Promise.all(ids.map((id) => Notifications.dismissNotificationAsync(id)));
}

/** Whether the app may show notifications, which the user is asked unless it is settled. */
export async function mayNotify(): Promise<boolean> {
  const permission = await Notifications.getPermissionsAsync();
  return permission.granted || (await Notifications.requestPermissionsAsync()).granted;
}

const pushProject = (): string | undefined =>
  Constants.easConfig?.projectId || Constants.expoConfig?.extra?.eas?.projectId;

/** Whether this build belongs to a project at the push service: no other one is sent anything. */
export const hasPushService = (): boolean => Boolean(pushProject());

/** The address of this device at the push service. */
export async function readPushToken(): Promise<string | null> {
  const projectId = pushProject();
  if (!projectId) return null;
  return (await Notifications.getExpoPushTokenAsync({ projectId })).data || null;
}

/** Gives that address up: nothing that is sent there arrives any more. */
export const giveUpPushToken = (): Promise<void> => Notifications.unregisterForNotificationsAsync();

/** The number on the app's icon; false where the home screen shows none. */
export const setBadge = (count: number): Promise<boolean> =>
  Notifications.setBadgeCountAsync(count);

/** The latest press, also the one that started the app. The system keeps it until it is forgotten. */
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

/** What a button of a notification says; each opens the app. */
interface NotificationButton {
  action: string;
  title: string;
  destructive?: boolean;
}

/** Gives the notifications of a kind their buttons. */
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

/** Notifications that come while the app runs. */
export function subscribeNotificationArrivals(listener: () => void): () => void {
  const subscription = Notifications.addNotificationReceivedListener(listener);
  return () => subscription.remove();
}
