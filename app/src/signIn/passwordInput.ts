import { MAX_PASSWORD_LENGTH } from '@wemblix/client/server';
import { PASSWORD_RULES } from '@wemblix/client/signIn';
import type { TextInputProps } from 'react-native';

export const passwordInput = {
  secureTextEntry: true,
  autoCapitalize: 'none',
  autoCorrect: false,
  // Allows one character more than the limit, so that a longer password is rejected, not truncated.
  maxLength: MAX_PASSWORD_LENGTH + 1,
} as const satisfies TextInputProps;

export const newPassword: TextInputProps = {
  autoComplete: 'new-password',
  passwordRules: PASSWORD_RULES,
};
