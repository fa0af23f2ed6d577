import type { TextInputProps } from 'react-native';

/** Browsers have no `onEndEditing`. Their blur event contains the text. */
export const reportsEndOfEditing = (
  report: (text: string) => void,
): Pick<TextInputProps, 'onEndEditing' | 'onBlur'> => ({
  onBlur: ({ nativeEvent }) => report((nativeEvent as unknown as { text: string }).text),
});
