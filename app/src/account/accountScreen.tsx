/*
 * Puts together the account screen from independent groups and holds the state that several of
 * them share. The server reads are started here and handed down, so groups that show the same data
 * stay in step. The usage and profile groups come first without waiting; the others appear
 * together once the account, security and organization reads have settled or the maximum delay has
 * passed. Deleting the account, linking a single sign-on and signing out lead to one busy flag
 * that disables the related rows.
 */
import { UI_LOCALE_LABELS } from '@wemblix/i18n';
import { router, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { fetchAccountSecurity } from '../server/signInRequests';
import { useSelectedSpaceId } from '../session/selectedSpace';
import { SettingsPage } from '../settings/settingsPage';
import { continueWithSso } from '../signIn/singleSignOn';
import { activeOrganization, useOrganizationsRead } from '../spaces/organizations';
import { useBusyAction } from '../ui/busyAction';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { useSettled } from '../ui/settled';
import { AboutBlock } from './aboutBlock';
import { useAccountDeletion } from './accountDeletion';
import { AppearanceSection } from './appearanceSection';
import { ArchivedGroup } from './archivedGroup';
import { BotStyleGroup, PersonalComputerGroup } from './botPreferences';
import { DeleteAccountGroup } from './deleteAccountGroup';
import { DeviceGroup } from './deviceGroup';
import { LinksGroup } from './linksGroup';
import { NotificationGroup } from './notificationGroup';
import { createNotificationSettings } from './notificationSettings';
import { PasskeyGroup } from './passkeyGroup';
import { ProfileGroup } from './profileGroup';
import { SignInGroup } from './signInGroup';
import { SignOutSection } from './signOutSection';
import { TrustedSitesGroup } from './trustedSitesGroup';
import { ModelUsageGroup, UsageRow } from './usageRows';

/** Maximum delay before the first rows are shown, while others are loading. */
const MAX_DELAY_MS = 1000;

export function AccountScreen() {
  const { locale, t } = useI18n();
  // Opening the screen with focus=usage moves the usage row to the top, in a group of its own,
  // followed by the model usage if the account manages its own models.
  const startsWithUsage = useLocalSearchParams<{ focus?: string }>().focus === 'usage';

  // The reads are separate, so one that fails leaves the data of the others usable.
  const account = useServerRead(['me'], () => rpc('me'));
  const usage = useServerRead(['usage/summary'], () => rpc('usage/summary'));
  const security = useServerRead(['accountSecurity'], fetchAccountSecurity);
  const organizations = useOrganizationsRead();
  const spaceId = useSelectedSpaceId();
  const { data: me } = account;

  // Passing the function itself makes React call it for the first render and keep the result.
  // NotificationGroup and SignOutSection must get the same object, since signing out uses its
  // flush.
  const [notifications] = useState(createNotificationSettings);
  const signingOut = useBusyAction();
  // The deletion flow can put newer security data straight into the read above through
  // security.show, and SignInGroup then shows it as well.
  const deletion = useAccountDeletion({ onSecurity: security.show });
  const busy = deletion.pending || signingOut.busy;

  // Uses the runner of the deletion flow instead of a separate one, so linking and deleting share
  // their pending state and error.
  const linkSso = () =>
    deletion.run(async () => {
      // The security data is fetched again only after a link that went through; a falsy result
      // leaves the shown data as it is.
      if (await continueWithSso('link')) security.show(await fetchAccountSecurity());
    });
  // One element for two possible places. The conditions on startsWithUsage below exclude each
  // other, so the row is shown once.
  const usageRow = <UsageRow usage={usage.data} />;

  // Rows inserted later would move the others while the user is tapping.
  const isSettled = useSettled(
    [account, security, organizations].every(
      ({ data, error }) => data !== undefined || error !== undefined,
    ),
    { patienceMs: MAX_DELAY_MS },
  );

  // A read that ended in an error counts as settled, so a failure doesn't hold back the rows. The
  // usage read isn't waited for, because its row stands above the held-back part. The deletion
  // dialog is outside that part too and doesn't depend on it.
  return (
    <SettingsPage>
      {startsWithUsage && <SettingsGroup>{usageRow}</SettingsGroup>}
      {startsWithUsage && me && !me.modelsManaged && <ModelUsageGroup usage={usage.data} />}
      <ProfileGroup account={account}>{!startsWithUsage && usageRow}</ProfileGroup>
      {isSettled && (
        <>
          <SettingsGroup>
            {organizations.data && (
              <SettingsRow
                title={t('Organization')}
                value={activeOrganization(organizations.data, spaceId)?.name}
                chevron="right"
                onPress={() => router.navigate('/organization')}
              />
            )}
          </SettingsGroup>
          <SettingsGroup>
            {me?.isOperator && (
              <SettingsRow
                title={t('Super admin')}
                chevron="right"
                onPress={() => router.navigate('/operator')}
              />
            )}
          </SettingsGroup>
          <SignInGroup security={security.data} busy={busy} onLinkSso={linkSso} />
          <PasskeyGroup />
          <TrustedSitesGroup />
          <AppearanceSection />
          <BotStyleGroup account={account} />
          <PersonalComputerGroup account={account} />
          <SettingsGroup>
            <SettingsRow
              title={t('Language')}
              accessibilityLabel={t('Language')}
              value={UI_LOCALE_LABELS[locale]}
              aria-valuetext={UI_LOCALE_LABELS[locale]}
              chevron="right"
              onPress={() => router.navigate('/language')}
            />
          </SettingsGroup>
          <NotificationGroup notifications={notifications} />
          <LinksGroup me={me} busy={busy} />
          <DeviceGroup />
          <SignOutSection action={signingOut} disabled={busy} flush={notifications.flush} />
          <ArchivedGroup />
          <AboutBlock />
          <DeleteAccountGroup busy={busy} error={deletion.error} onPress={deletion.request} />
        </>
      )}
      {deletion.dialog}
    </SettingsPage>
  );
}
