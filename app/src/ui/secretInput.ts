import type { TextInputProps } from 'react-native';

/** Props of a field for a key or token: hidden, without autocorrection, autofill and learning. */
export const secretInput = {
  // One above the server's limit. Without `maxLength`, Android truncates long keys silently.
  maxLength: 16_385,
  secureTextEntry: true,
  autoCapitalize: 'none',
  autoCorrect: false,
  autoComplete: 'off',
  textContentType: 'none',
  importantForAutofill: 'no',
} as const satisfies TextInputProps;
