import type { TextInputProps } from 'react-native';

/** What a field for a key or a token needs: hidden, and neither corrected, filled in nor learnt. */
export const secretInput = {
  // One more than the server takes. Without a limit, Android cuts a long key without a word.
  maxLength: 16_385,
  secureTextEntry: true,
  autoCapitalize: 'none',
  autoCorrect: false,
  autoComplete: 'off',
  textContentType: 'none',
  importantForAutofill: 'no',
} as const satisfies TextInputProps;
