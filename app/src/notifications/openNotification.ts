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

// The system may report a tap twice: to listeners, and as the last response, which is the only way
// to get the tap that started the app. Each tap is handled once.

/** Taps handled since the start of the app. */
const opened = new Set<string>();

/** Identifies a tap: a notification may be delivered again with the same identifier. */
function occurrenceKey({ notification }: NotificationResponse): string {
  const { identifier, content } = notification.request;
  const { deliveryId } = Object(content.data);
  const delivery = typeof deliveryId === 'string' ? deliveryId.trim() : '';
  return identifier && delivery ? `${identifier}\0${delivery}` : identifier;
}

/** Returns the chat that a tap opens; null for a tap on a button of the notification. */
export const notificationResponseRoute = (
  { actionIdentifier, notification }: NotificationResponse,
  defaultAction: string,
): ChatRoute | null =>
  actionIdentifier === defaultAction
    ? notificationOpenTarget(notification.request.content.data)
    : null;

/**
 * Opens the chat of a notification. Resolves to false if that was done before or there is no chat.
 */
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

/** Handles taps on notifications once `ready` is true, when screens can be opened. */
export function useNotificationResponses(ready: boolean): void {
  useEffect(() => {
    if (!ready) return;
    const unsubscribe = subscribeNotificationResponses(openNotificationResponse);
    const last = lastNotificationResponse();
    if (last) void openNotificationResponse(last);
    return unsubscribe;
  }, [ready]);
}
