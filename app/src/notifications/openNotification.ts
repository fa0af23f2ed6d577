import { type ChatRoute, notificationOpenTarget, threadRouteId } from '@wemblix/client/chats';
import { router } from 'expo-router';
import { useEffect } from 'react';

import {
  DEFAULT_ACTION,
  forgetLastNotificationResponse,
  lastNotificationResponse,
  type NotificationResponse,
  subscribeNotificationResponses,
} from '../platform/pushNotifications';
import { loadSessionToken } from '../session/sessionToken';
import { closeSettingsSheet } from '../settings/settingsSheet';

// The system reports a press on a notification up to twice: when it happens, and as the latest one to
// whoever asks, which is how a press that starts the app is learnt of. Each is followed once.

/** Presses that were followed since the app has started. */
const opened = new Set<string>();

/** Tells presses apart: a notification may be delivered anew under its old identifier. */
function occurrenceKey({ notification }: NotificationResponse): string {
  const { identifier, content } = notification.request;
  const { deliveryId } = Object(content.data);
  const delivery = typeof deliveryId === 'string' ? deliveryId.trim() : '';
  return identifier && delivery ? `${identifier}\0${delivery}` : identifier;
}

/** The chat that a press leads to; null for one on a button of the notification. */
export const notificationResponseRoute = (
  { actionIdentifier, notification }: NotificationResponse,
  defaultAction: string,
): ChatRoute | null =>
  actionIdentifier === defaultAction
    ? notificationOpenTarget(notification.request.content.data)
    : null;

/** Shows the chat of a notification. False when that was done before, or there is none to show. */
export async function openNotificationResponse(response: NotificationResponse): Promise<boolean> {
  const key = occurrenceKey(response);
  const route = notificationResponseRoute(response, DEFAULT_ACTION);
  if (!key || opened.has(key) || !route) return false;
  opened.add(key);
  try {
    const isSignedIn = (await loadSessionToken()) !== '';
    if (isSignedIn) {
      closeSettingsSheet();
      router.push(route, { dangerouslySingular: threadRouteId });
    } else {
      opened.delete(key);
    }
    const last = lastNotificationResponse();
    if (last && occurrenceKey(last) === key) forgetLastNotificationResponse();
    return isSignedIn;
  } catch {
    opened.delete(key);
    return false;
  }
}

/** Follows presses on notifications from the moment on that there are screens to show. */
export function useNotificationResponses(ready: boolean): void {
  useEffect(() => {
    if (!ready) return;
    const unsubscribe = subscribeNotificationResponses(openNotificationResponse);
    const last = lastNotificationResponse();
    if (last) void openNotificationResponse(last);
    return unsubscribe;
  }, [ready]);
}
