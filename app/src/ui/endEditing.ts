import type { TextInputProps } from 'react-native';

/** Props of a field that report its text when editing ends. */
export const reportsEndOfEditing = (
  report: (text: string) => void,
): Pick<TextInputProps, 'onEndEditing' | 'onBlur'> => ({
  onEndEditing: ({ nativeEvent }) => report(nativeEvent.text),
});
