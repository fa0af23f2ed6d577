import type { TextInputProps } from 'react-native';

/** What a field for a key or a token needs: hidden, and neither corrected, filled in nor learnt. */
export const secretInput = {
  secureTextEntry: true,
  autoCapitalize: 'none',
  autoCorrect: false,
  autoComplete: 'off',
  textContentType: 'none',
  importantForAutofill: 'no',
} as const satisfies TextInputProps;
