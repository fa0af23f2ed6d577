import { router, useIsFocused } from 'expo-router';

import { useI18n } from '../appearance/language';
import { useArchivedCount } from '../chats/archivedLists';
import { useHasScreen } from '../ui/hasScreen';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

export function ArchivedGroup() {
  const { t } = useI18n();
  const hasScreen = useHasScreen();
  const isOffered = hasScreen('archived-bots');
  const isFocused = useIsFocused();
  const count = useArchivedCount(isOffered && isFocused);
  if (!isOffered || count === 0) return null;
  return (
    <SettingsGroup>
      <SettingsRow
        title={t('Archived')}
        value={String(count)}
        chevron="right"
        onPress={() => router.push('/archived-bots')}
      />
    </SettingsGroup>
  );
}
