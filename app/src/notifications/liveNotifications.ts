import { normalizeApiBase } from '@wemblix/client/server';
import { getActiveUiLocale, t } from '@wemblix/i18n';
import { Platform } from 'react-native';

import { openSystemSettings } from '../platform/devicePermissions';
import { mayNotify, presentOverApp, removeNotifications } from '../platform/pushNotifications';
import { serverHeaders } from '../session/serverHeaders';
import { type LiveNotificationSettings, nativeNotifications } from './nativeNotifications';
import { leavePushService } from './pushRegistration';

export type { LiveNotificationSettings };

export const DEFAULT_LIVE_NOTIFICATION_SETTINGS: LiveNotificationSettings = {
  liveConnection: false,
  messages: true,
  scheduledTasks: true,
  needsAttention: true,
};

/** The first system whose settings tell live updates apart from other notifications. */
const LIVE_UPDATES_API_LEVEL = 36;

/** What a notification, or the chat on screen, is about. */
interface NotificationTarget {
  botId?: string | null;
  threadId?: string | null;
  groupId?: string | null;
}

/** Is a notification about this chat? The device's own ones mark their fields as the app's. */
export function notificationTargetsThread(
  data: unknown,
  target: NotificationTarget | null | undefined,
): boolean {
  if (!data || !target) return false;
  const fields = data as Record<string, unknown>;
  const read = (name: string) => fields[name] ?? fields[`wemblet.${name}`];
  const threadId = read('threadId');
  const groupId = read('groupId');
  if (target.threadId && threadId) return threadId === target.threadId;
  if (target.groupId) return groupId === target.groupId;
  if (!target.botId || groupId) return false;
  return fields.botId === target.botId || fields['wemblet.botId'] === target.botId;
}

let openThread: NotificationTarget | null = null;

let isConfigured = false;

/** Over the open app, news of the chat on screen, and of work that is done, would only disturb. */
export function configureForegroundNotifications(): void {
  if (isConfigured) return;
  isConfigured = true;
  presentOverApp(
    (data) => Object(data).kind !== 'completion' && !notificationTargetsThread(data, openThread),
  );
}

/** The chat that the device has last confirmed; undefined when it may hold another one. */
let confirmed: string | undefined;
let underWay = 0;
let calls = 0;

/** Tells the device which chat is on screen, null for none. Fails when it does not listen. */
export async function setOpenNotificationThread(target: NotificationTarget | null): Promise<void> {
  openThread = target;
  const ids = [target?.botId ?? null, target?.threadId ?? null] as const;
  const asked = JSON.stringify(ids);
  if (underWay === 0 && confirmed === asked) return;

  calls += 1;
  const call = calls;
  underWay += 1;
  try {
    await nativeNotifications()?.setOpenThread(...ids);
    if (calls === call) confirmed = asked;
  } catch (error) {
    confirmed = undefined;
    throw error;
  } finally {
    underWay -= 1;
  }
}

/** Takes away what is shown about a chat. */
export async function dismissThreadNotifications(target: NotificationTarget): Promise<void> {
  if (!target.botId && !target.threadId && !target.groupId) return;
  await removeNotifications((data) => notificationTargetsThread(data, target));
}

/** The custom headers of a server, as the native side takes them. */
function headersJson(apiBase: string): string {
  const headers = serverHeaders(apiBase);
  return Object.keys(headers).length ? JSON.stringify(headers) : '';
}

/** Has the device listen for news; the session never goes to a public server in the clear. */
export async function resumeLiveNotifications(
  apiBase: string,
  token: string,
  spaceId: string,
  mutedBotId?: string,
): Promise<void> {
  if (!token) return leavePushService();
  const native = nativeNotifications();
  if (!native) return;
  const address = normalizeApiBase(apiBase);
  if (!address.ok) return;
  const { url } = address;
  const session = [url, token, spaceId, getActiveUiLocale(), headersJson(url)] as const;
  if (mutedBotId && native.resumeAfterMute) await native.resumeAfterMute(...session, mutedBotId);
  else await native.resume(...session);
}

export async function getLiveNotificationSettings(): Promise<LiveNotificationSettings> {
  return (await nativeNotifications()?.getSettings()) ?? DEFAULT_LIVE_NOTIFICATION_SETTINGS;
}

/** Fails with a text for the user when the server or the system does not allow it. */
export async function setLiveNotificationSettings(
  settings: LiveNotificationSettings,
  apiBase: string,
  token: string,
  spaceId: string,
): Promise<void> {
  const native = nativeNotifications();
  if (!native) return;
  const address = normalizeApiBase(apiBase);
  if (!address.ok) throw new Error(address.error);
  const { url } = address;
  if (settings.liveConnection && !(await mayNotify()))
    throw new Error(t('Android blocked notifications.'));
  await native.setSettings(settings, url, token, spaceId, getActiveUiLocale(), headersJson(url));
}

/** With `dismissAll` the session is over: what is on display goes, and nothing more arrives. */
export async function stopLiveNotifications(dismissAll = false): Promise<void> {
  if (dismissAll) leavePushService();
  const native = nativeNotifications();
  if (native) await native.stop(dismissAll);
  else if (dismissAll) await removeNotifications(() => true);
}

/** Follows a chat that was muted or may be heard again; never fails. */
export async function afterChatNotifyChange(
  apiBase: string,
  token: string,
  spaceId: string,
  chat: { notify: boolean; botId?: string; threadId?: string | null },
): Promise<void> {
  const { notify, botId, threadId } = chat;
  await resumeLiveNotifications(apiBase, token, spaceId, notify ? undefined : botId).catch(
    () => {},
  );
  if (!notify && threadId) await dismissThreadNotifications({ threadId }).catch(() => {});
}

export async function openLiveNotificationSettings(): Promise<void> {
  const native = nativeNotifications();
  await (native ? native.openSettings() : openSystemSettings());
}

export async function canPostPromotedNotifications(): Promise<boolean> {
  return (await nativeNotifications()?.canPostPromotedNotifications()) ?? true;
}

/** Does the system have settings for live updates? */
export function hasLiveUpdateSettings(): boolean {
  const native = nativeNotifications();
  if (!native) return false;
  return native.hasPromotedSettings?.() ?? Number(Platform.Version) >= LIVE_UPDATES_API_LEVEL;
}

export async function openPromotedNotificationSettings(): Promise<void> {
  await nativeNotifications()?.openPromotedSettings();
}
