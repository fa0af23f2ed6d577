/*
 * Lists the trusted sites and lets the user remove each one through a row menu. The list comes
 * from a shared read, and this component keeps no copy of it.
 */
import { useI18n } from '../appearance/language';
import { removeTrustedLinkSite, useTrustedSitesRead } from '../server/trustedSites';
import { showFailure } from '../ui/failureAlert';
import { ActionsRow } from '../ui/menuRows';
import { SettingsGroup } from '../ui/settingsRows';

/** Sites whose links open without confirmation. */
export function TrustedSitesGroup() {
  const { t } = useI18n();
  const sites = useTrustedSitesRead();
  // Any failure goes to `showFailure`, together with a translated message. The site string itself
  // identifies the entry, both here and as the row key.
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
