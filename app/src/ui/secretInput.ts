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

/**
 * For a key that is pasted as a whole: the next one replaces it. Don't use this for secrets that
 * are typed: after a look at another field, the next letter would replace a half-typed one.
 */
export const keyInput = { ...secretInput, selectTextOnFocus: true } as const;
