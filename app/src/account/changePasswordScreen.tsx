/*
 * Lets the user change their password by typing the current one and the new one twice. The three
 * fields share one state object, and both the button and the keyboard lead to the same save
 * function. After success the fields are emptied and the screen is left; on failure the text stays
 * and the error appears below.
 */
import { router, useNavigation } from 'expo-router';
import { useState } from 'react';
import type { TextInputProps } from 'react-native';

import { useI18n } from '../appearance/language';
import { changePassword } from '../server/passwordChange';
import { SettingsPage } from '../settings/settingsPage';
import { newPassword, passwordInput } from '../signIn/passwordInput';
import { NativeActionButton } from '../ui/actionButton';
import { useBusyAction } from '../ui/busyAction';
import { leadsToNextField } from '../ui/formField';
import { FormError, SettingsGroup, SettingsInputRow } from '../ui/settingsRows';

const NOTHING_TYPED = { current: '', next: '', confirmation: '' };

export function ChangePassword() {
  const { t } = useI18n();
  const navigation = useNavigation();
  const { busy, error, setError, run } = useBusyAction();
  const [typed, setTyped] = useState(NOTHING_TYPED);
  const { current, next, confirmation } = typed;
  const isReady = current !== '' && next !== '' && confirmation !== '';

  const save = () => {
    // The keyboard can call this while the button is disabled.
    if (!isReady) return;
    // Compared exactly as typed, before anything is sent: "abc" and "abc " don't match.
    if (next !== confirmation) return setError(t('Passwords do not match'));
    void run(async () => {
      await changePassword(current, next);
      // Emptied before the focus check, so the passwords don't remain in the state if the screen
      // stays mounted.
      setTyped(NOTHING_TYPED);
      // The user has already left this screen.
      if (!navigation.isFocused()) return;
      // Without a screen to go back to, the account screen takes the place of this one.
      if (router.canGoBack()) router.back();
      else router.replace('/account');
    }, t('Could not change password'));
  };

  // Props common to the three fields. The rows spread this first, so whatever they add afterwards
  // wins.
  const field = (name: keyof typeof typed, label: string): TextInputProps => ({
    ...passwordInput,
    accessibilityLabel: label,
    placeholder: label,
    editable: !busy,
    value: typed[name],
    // Builds on the latest state instead of the rendered one, so that two fields filled in quick
    // succession, as by autofill, don't undo each other.
    onChangeText: (text) => setTyped((fields) => ({ ...fields, [name]: text })),
    onSubmitEditing: save,
  });
  return (
    <SettingsPage>
      <SettingsGroup>
        <SettingsInputRow
          {...field('current', t('Current password'))}
          {...leadsToNextField}
          autoComplete="current-password"
        />
        <SettingsInputRow
          {...field('next', t('New password'))}
          {...leadsToNextField}
          {...newPassword}
        />
        <SettingsInputRow {...field('confirmation', t('Confirm password'))} {...newPassword} />
      </SettingsGroup>
      {error && <FormError>{error}</FormError>}
      <NativeActionButton
        label={t('Change password')}
        busy={busy}
        disabled={!isReady}
        onPress={save}
      />
    </SettingsPage>
  );
}
