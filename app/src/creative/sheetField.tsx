/*
 * Renders a single-line text input for a sheet, styled by the theme and controlled by its caller.
 */
import { StyleSheet, TextInput, type TextInputProps } from 'react-native';

import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';

/**
 * Limits what callers can pass, so that they can't replace the placeholder or the style.
 */
interface SheetFieldProps
  extends Pick<
    TextInputProps,
    'value' | 'onChangeText' | 'autoCapitalize' | 'autoCorrect' | 'returnKeyType'
  > {
  label: string;
}

/** A text field whose placeholder is also its accessibility label. */
export function SheetField({ label, ...props }: SheetFieldProps) {
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  // The order of the props matters: the style comes after the spread, so passed props can't
  // override it.
  return (
    <TextInput
      accessibilityLabel={label}
      placeholder={label}
      placeholderTextColor={native.secondaryLabel}
      {...props}
      style={styles.field}
    />
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    field: {
      minHeight: 44,
      paddingHorizontal: 12,
      paddingVertical: 10,
      borderRadius: 10,
      fontSize: 16,
      color: native.label,
      backgroundColor: native.fill,
    },
  });
