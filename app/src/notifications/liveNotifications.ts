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

/** The first Android version with separate settings for live updates. */
const LIVE_UPDATES_API_LEVEL = 36;

/** The chat that a notification belongs to, or that is open. */
interface NotificationTarget {
  botId?: string | null;
  threadId?: string | null;
  groupId?: string | null;
}

/** Whether a notification belongs to this chat. Native notifications prefix their fields. */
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

/** While the app is open, hides notifications of the open chat and of completed work. */
export function configureForegroundNotifications(): void {
  if (isConfigured) return;
  isConfigured = true;
  presentOverApp(
    (data) => Object(data).kind !== 'completion' && !notificationTargetsThread(data, openThread),
  );
}

/** The chat last confirmed by the native module; undefined if unknown. */
let confirmed: string | undefined;
let pending = 0;
let calls = 0;

/** Notifies the native module of the open chat, null for none. Rejects on error. */
export async function setOpenNotificationThread(target: NotificationTarget | null): Promise<void> {
  openThread = target;
  const ids = [target?.botId ?? null, target?.threadId ?? null] as const;
  const requested = JSON.stringify(ids);
  if (pending === 0 && confirmed === requested) return;

  calls += 1;
  const call = calls;
  pending += 1;
  try {
    await nativeNotifications()?.setOpenThread(...ids);
    if (calls === call) confirmed = requested;
  } catch (error) {
    confirmed = undefined;
    throw error;
  } finally {
    pending -= 1;
  }
}

export async function dismissThreadNotifications(target: NotificationTarget): Promise<void> {
  if (!target.botId && !target.threadId && !target.groupId) return;
  await removeNotifications((data) => notificationTargetsThread(data, target));
}

/** Custom headers of a server as JSON for the native module; empty if there are none. */
function headersJson(apiBase: string): string {
  const headers = serverHeaders(apiBase);
  return Object.keys(headers).length ? JSON.stringify(headers) : '';
}

/**
 * Starts the native notification connection. Never sends the session to a public server without
 * TLS.
 */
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

/** Rejects with a localized message if the server or the system refuses. */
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

/**
 * `dismissAll` ends the session: it also dismisses all notifications and unregisters from the push
 * service.
 */
export async function stopLiveNotifications(dismissAll = false): Promise<void> {
  if (dismissAll) leavePushService();
  const native = nativeNotifications();
  if (native) await native.stop(dismissAll);
  else if (dismissAll) await removeNotifications(() => true);
}

/** Updates the native connection after a chat was muted or unmuted. Never rejects. */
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

export function hasLiveUpdateSettings(): boolean {
  const native = nativeNotifications();
  if (!native) return false;
  return native.hasPromotedSettings?.() ?? Number(Platform.Version) >= LIVE_UPDATES_API_LEVEL;
}

export async function openPromotedNotificationSettings(): Promise<void> {
  await nativeNotifications()?.openPromotedSettings();
}
