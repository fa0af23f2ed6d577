/*
 * Shows the row that starts the account deletion, with any error from it on the group.
 */
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

interface DeleteAccountGroupProps {
  busy: boolean;
  error: string | undefined;
  onPress: () => void;
}

/**
 * AccountScreen also sets busy while signing out, so the spinner doesn't necessarily mean that a
 * deletion is running.
 */
export function DeleteAccountGroup({ busy, error, onPress }: DeleteAccountGroupProps) {
  const { t } = useI18n();
  return (
    <SettingsGroup error={error}>
      <SettingsRow
        title={t('Delete account')}
        destructive
        disabled={busy}
        dimmed={busy}
        mark={busy && <ActivityIndicator size="small" />}
        onPress={onPress}
      />
    </SettingsGroup>
  );
}
