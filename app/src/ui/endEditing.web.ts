import type { TextInputProps } from 'react-native';

/** Browsers never end editing: there a field that loses the focus has the text at hand. */
export const reportsEndOfEditing = (
  report: (text: string) => void,
): Pick<TextInputProps, 'onEndEditing' | 'onBlur'> => ({
  onBlur: ({ nativeEvent }) => report((nativeEvent as unknown as { text: string }).text),
});
