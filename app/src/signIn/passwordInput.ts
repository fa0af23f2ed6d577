import { MAX_PASSWORD_LENGTH } from '@wemblix/client/server';
import { PASSWORD_RULES } from '@wemblix/client/signIn';
import type { TextInputProps } from 'react-native';

/** What a field for a password needs. */
export const passwordInput = {
  secureTextEntry: true,
  autoCapitalize: 'none',
  autoCorrect: false,
  // One more than is allowed: a password that is too long must be refused, not cut.
  maxLength: MAX_PASSWORD_LENGTH + 1,
} as const satisfies TextInputProps;

/** What it needs besides where the password is a new one. */
export const newPassword: TextInputProps = {
  autoComplete: 'new-password',
  passwordRules: PASSWORD_RULES,
};
