/*
 * Renders the notification settings: a hint while the system blocks notifications, a switch per
 * kind if the native module exists, and rows that open system settings. Switch values come from
 * the store passed in, which is read on mount; a press hands the changed field back to that store,
 * whose update shows up through the subscription. Whether notifications are blocked is not part of
 * the store but asked of the system each time the screen becomes visible.
 */
import { useIsFocused } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { useI18n } from '../appearance/language';
import {
  hasLiveUpdateSettings,
  openLiveNotificationSettings,
  openPromotedNotificationSettings,
} from '../notifications/liveNotifications';
import { nativeNotifications } from '../notifications/nativeNotifications';
import { useAppForeground } from '../platform/appForeground';
import {
  createNativeMobilePermissionAdapters,
  HAS_SYSTEM_SETTINGS,
} from '../platform/devicePermissions';
import { useOfflineError } from '../ui/offlineError';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { SettingsSwitch } from '../ui/switch';
import type { createNotificationSettings } from './notificationSettings';

interface NotificationGroupProps {
  /**
   * Has to be the same store on every render, as a new one is subscribed to and read again.
   */
  notifications: ReturnType<typeof createNotificationSettings>;
}

export function NotificationGroup({ notifications }: NotificationGroupProps) {
  const { t } = useI18n();
  const isBlocked = useNotificationsBlocked();
  const { settings, isRead, error } = useSyncExternalStore(
    notifications.subscribe,
    notifications.getSnapshot,
  );
  useOfflineError(error, notifications.clearError);
  // `void` makes the effect return undefined; React would otherwise take the promise for a cleanup
  // function.
  useEffect(() => void notifications.read(), [notifications]);

  // Builds the props of one switch. For example, `kind('messages')` shows `settings.messages`, and
  // its `onChange` calls `update({ messages: value })`. The switch is disabled until the read is
  // over, so that defaults can't be edited as if they were the stored values.
  const kind = (name: keyof typeof settings) => ({
    value: settings[name],
    disabled: !isRead,
    onChange: (value: boolean) => notifications.update({ [name]: value }),
  });
  return (
    <SettingsGroup label={t('Notifications')} error={error}>
      {isBlocked && (
        <SettingsRow
          title={t('Notifications')}
          detail={t('Android blocked notifications.')}
          onPress={openSettings}
        />
      )}
      {/* These settings are stored by the native module. */}
      {nativeNotifications() && [
        <SettingsSwitch key="live" label={t('Live working status')} {...kind('liveConnection')} />,
        <SettingsSwitch
          key="messages"
          label={t('Agent messages')}
          detail={t('Replies and completed work')}
          {...kind('messages')}
        />,
        <SettingsSwitch key="scheduled" label={t('Scheduled tasks')} {...kind('scheduledTasks')} />,
        <SettingsSwitch
          key="attention"
          label={t('Needs attention')}
          detail={t('Questions, approvals, takeover')}
          {...kind('needsAttention')}
        />,
      ]}
      {hasLiveUpdateSettings() && (
        <SettingsRow
          title={t('Live update settings')}
          onPress={() => void openPromotedNotificationSettings()}
        />
      )}
      {HAS_SYSTEM_SETTINGS && (
        <SettingsRow title={t('Notification settings')} onPress={openSettings} />
      )}
    </SettingsGroup>
  );
}

/**
 * Can be defined below the component, because it is read only while rendering, when the module has
 * been evaluated.
 */
const openSettings = () => void openLiveNotificationSettings();

/**
 * Whether notifications are blocked by the system. Checked again whenever the screen becomes
 * visible.
 */
function useNotificationsBlocked(): boolean {
  const [isBlocked, setBlocked] = useState(false);
  const isFocused = useIsFocused();
  const isInForeground = useAppForeground();
  // Turns false when the user leaves for the system settings and true on return, which runs the
  // check again.
  const isVisible = isFocused && isInForeground;
  useEffect(() => {
    if (!isVisible) return;
    // Belongs to one run of the effect. The cleanup sets it to false, so an answer that arrives
    // after the screen was hidden is dropped.
    let isMounted = true;
    const check = async () => {
      const { notifications } = await createNativeMobilePermissionAdapters();
      const { status } = await notifications.get();
      // Any other status, such as one not decided yet, does not count as blocked.
      if (isMounted) setBlocked(status === 'denied');
    };
    // A failed check keeps the last known result, which is false at first.
    check().catch(() => {});
    return () => {
      isMounted = false;
    };
  }, [isVisible]);
  return isBlocked;
}
