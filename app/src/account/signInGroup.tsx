/*
 * Offers the ways to sign in that the account can still set up or change: linking SSO and changing
 * the password. Nothing is rendered until the security data has arrived.
 */
import type { AccountSecurity } from '@wemblix/schema/account';
import { router } from 'expo-router';

import { useI18n } from '../appearance/language';
import { HAS_EXTERNAL_SIGN_IN } from '../signIn/externalSignIn';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';

interface SignInGroupProps {
  security: AccountSecurity | undefined;
  busy: boolean;
  onLinkSso: () => void;
}

export function SignInGroup({ security, busy, onLinkSso }: SignInGroupProps) {
  const { t } = useI18n();
  if (!security) return null;
  // The SSO row needs a server that offers it, an account not yet linked and a build that supports
  // it. For the password row, a missing `passwordChangeEnabled` counts as allowed; only an
  // explicit false hides it.
  const { sso, ssoLinked, hasPassword, passwordChangeEnabled } = security;
  return (
    <SettingsGroup>
      {sso && !ssoLinked && HAS_EXTERNAL_SIGN_IN && (
        <SettingsRow
          title={t('Link SSO')}
          chevron="right"
          disabled={busy}
          dimmed={busy}
          onPress={onLinkSso}
        />
      )}
      {hasPassword && passwordChangeEnabled !== false && (
        <SettingsRow
          title={t('Change password')}
          chevron="right"
          onPress={() => router.navigate('/change-password')}
        />
      )}
    </SettingsGroup>
  );
}
