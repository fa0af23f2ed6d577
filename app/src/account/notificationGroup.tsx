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
  notifications: ReturnType<typeof createNotificationSettings>;
}

/** Which notifications arrive. */
export function NotificationGroup({ notifications }: NotificationGroupProps) {
  const { t } = useI18n();
  const isBlocked = useNotificationsBlocked();
  const { settings, isRead, error } = useSyncExternalStore(
    notifications.subscribe,
    notifications.getSnapshot,
  );
  useOfflineError(error, notifications.clearError);
  useEffect(() => void notifications.read(), [notifications]);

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
      {/* Without the module nothing would keep what is chosen. */}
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

const openSettings = () => void openLiveNotificationSettings();

/** Whether the system keeps the app from notifying; asked again whenever the user may have changed it. */
function useNotificationsBlocked(): boolean {
  const [isBlocked, setBlocked] = useState(false);
  const isFocused = useIsFocused();
  const isInForeground = useAppForeground();
  const isInFront = isFocused && isInForeground;
  useEffect(() => {
    if (!isInFront) return;
    let isWanted = true;
    const ask = async () => {
      const { notifications } = await createNativeMobilePermissionAdapters();
      const { status } = await notifications.get();
      if (isWanted) setBlocked(status === 'denied');
    };
    ask().catch(() => {});
    return () => {
      isWanted = false;
    };
  }, [isInFront]);
  return isBlocked;
}
