import type { TextInputProps } from 'react-native';

/** Properties of a field that tell which text it held when its editing ended. */
export const reportsEndOfEditing = (
  report: (text: string) => void,
): Pick<TextInputProps, 'onEndEditing' | 'onBlur'> => ({
  onEndEditing: ({ nativeEvent }) => report(nativeEvent.text),
});
