import { errorText } from '@wemblix/client/server';
import { useIsFocused } from 'expo-router';
import { useEffect } from 'react';

import { useI18n } from '../appearance/language';
import { showAlert } from '../platform/alerts';
import {
  loadTrustedLinkSites,
  removeTrustedLinkSite,
  useTrustedLinkSites,
} from '../server/trustedSites';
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
    removeTrustedLinkSite(site).catch((error) =>
      showAlert(t('Could not continue'), errorText(error, t('Try again.'))),
    );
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
