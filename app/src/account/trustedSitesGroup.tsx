import { useIsFocused } from 'expo-router';
import { useEffect } from 'react';

import { useI18n } from '../appearance/language';
import {
  loadTrustedLinkSites,
  removeTrustedLinkSite,
  useTrustedLinkSites,
} from '../server/trustedSites';
import { showFailure } from '../ui/failureAlert';
import { ActionsRow } from '../ui/menuRows';
import { SettingsGroup } from '../ui/settingsRows';

/** Sites whose links open without confirmation. */
export function TrustedSitesGroup() {
  const { t } = useI18n();
  const sites = useTrustedLinkSites();
  const isFocused = useIsFocused();
  useEffect(() => {
    // Errors are ignored: the cached list stays visible.
    if (isFocused) loadTrustedLinkSites().catch(() => {});
  }, [isFocused]);

  const remove = (site: string) =>
    showFailure(() => removeTrustedLinkSite(site), t('Could not continue'));
  return (
    <SettingsGroup label={t('Trusted sites')}>
      {sites.map((site) => (
        <ActionsRow
          key={site}
          title={site}
          actions={[{ id: 'remove', title: t('Remove'), attributes: { destructive: true } }]}
          onAction={() => void remove(site)}
        />
      ))}
    </SettingsGroup>
  );
}
