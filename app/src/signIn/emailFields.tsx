/*
 * Renders the inputs for name, email and password, depending on the mode of the sign-in form. The
 * values and the submit logic belong to the `form` that is passed in; an edit goes to `change`
 * with just the field that was edited. The return key leads from name to email to password, and
 * submits at the last input. The one state kept here is whether the password is readable.
 */
import { typeScale } from '@wemblix/client/appearance';
import { wordFor } from '@wemblix/i18n';
import { type Ref, useRef, useState } from 'react';
import { StyleSheet, Text, type TextInput, type TextInputProps } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { useSaidAloud } from '../platform/announce';
import { SettingsGroup, SettingsInputRow } from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { newPassword, passwordInput } from './passwordInput';
import type { useSignInForm } from './signInForm';

export function EmailFields({ form }: { form: ReturnType<typeof useSignInForm> }) {
  const { mode, credentials, suggestion, change, submit } = form;
  const { t, locale } = useI18n();
  // These refs let the return key of one input focus the next. `password` is empty in the mode
  // 'forgot', which has no password row, so the email input submits there instead.
  const emailField = useRef<TextInput>(null);
  const password = useRef<TextInput>(null);
  return (
    <SettingsGroup>
      {mode === 'up' && (
        <SettingsInputRow
          accessibilityLabel={wordFor('nameOfPerson', locale)}
          placeholder={wordFor('nameOfPerson', locale)}
          autoComplete="name"
          returnKeyType="next"
          submitBehavior="submit"
          value={credentials.name}
          onChangeText={(name) => change({ name })}
          onSubmitEditing={() => emailField.current?.focus()}
        />
      )}
      <SettingsInputRow
        ref={emailField}
        accessibilityLabel={t('Email')}
        placeholder={t('Email')}
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="email"
        returnKeyType={mode === 'forgot' ? 'go' : 'next'}
        submitBehavior="submit"
        value={credentials.email}
        onChangeText={(email) => change({ email })}
        onBlur={form.checkEmail}
        onSubmitEditing={() => (mode === 'forgot' ? submit() : password.current?.focus())}
      />
      {suggestion && (
        <Suggestion email={suggestion} onAccept={() => change({ email: suggestion })} />
      )}
      {mode !== 'forgot' && (
        <PasswordRow
          // Remounts when the mode changes, which hides the password again.
          key={mode}
          ref={password}
          {...(mode === 'up' ? newPassword : currentPassword)}
          selectTextOnFocus={form.isPasswordRejected}
          value={credentials.password}
          onChangeText={(text) => change({ password: text })}
          onSubmitEditing={submit}
        />
      )}
    </SettingsGroup>
  );
}

/**
 * Used in modes other than 'up', so that autofill offers a saved password here and not a new one.
 */
const currentPassword: TextInputProps = { autoComplete: 'current-password' };

/**
 * Shows a corrected address below the email input. A tap writes it to the form through `change`,
 * as if the user had typed it; nothing is submitted.
 */
function Suggestion({ email, onAccept }: { email: string; onAccept: () => void }) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const question = t('Did you mean {email}?', { email });
  useSaidAloud(question);
  return (
    <Touchable role="button" onPress={onAccept} style={styles.suggestion}>
      <Text aria-live="polite" style={[typeScale.secondary, { color: tokens.warning }]}>
        {question}
      </Text>
    </Touchable>
  );
}

/**
 * The order of the props matters: `input` is spread after the defaults, so a caller can override
 * the label or the return key, but not `trailing`, which comes last.
 */
function PasswordRow({ ref, ...input }: TextInputProps & { ref: Ref<TextInput> }) {
  const { t } = useI18n();
  const { native } = useTheme();
  // Starts hidden on each mount. The `key` in `EmailFields` relies on this: going from 'up' to
  // another mode drops this state along with the old row.
  const [isVisible, setVisible] = useState(false);
  return (
    <SettingsInputRow
      ref={ref}
      accessibilityLabel={t('Password')}
      placeholder={t('Password')}
      {...passwordInput}
      secureTextEntry={!isVisible}
      returnKeyType="go"
      {...input}
      trailing={
        <Touchable
          role="button"
          accessibilityLabel={isVisible ? t('Hide password') : t('Show password')}
          hitSlop={8}
          onPress={() => setVisible(!isVisible)}
          style={styles.eye}
        >
          <NativeSymbol
            android={isVisible ? 'eye-off-outline' : 'eye-outline'}
            size={20}
            color={native.secondaryLabel}
          />
        </Touchable>
      }
    />
  );
}

/**
 * The eye is small but easy to hit: an icon of 20 plus a padding of 6 on both sides gives 32, and
 * the `hitSlop` of 8 extends that to 48. The suggestion gets a minimum height for the same reason,
 * since its text alone would be a low target.
 */
const styles = StyleSheet.create({
  suggestion: { minHeight: 44, paddingHorizontal: 16, justifyContent: 'center' },
  eye: { padding: 6, borderRadius: 16, overflow: 'hidden' },
});
