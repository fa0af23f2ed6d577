/*
 * Shows a row with the number of archived items that leads to their list, or nothing if there are
 * none.
 */
import { router, useIsFocused } from 'expo-router';

import { useI18n } from '../appearance/language';
import { useArchivedCount } from '../chats/archivedLists';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

export function ArchivedGroup() {
  const { t } = useI18n();
  const isFocused = useIsFocused();
  const count = useArchivedCount(isFocused);
  // Comes after the hooks, as they must run on every render.
  if (count === 0) return null;
  return (
    <SettingsGroup>
      <SettingsRow
        title={t('Archived')}
        value={String(count)}
        chevron="right"
        onPress={() => router.navigate('/archived-bots')}
      />
    </SettingsGroup>
  );
}
