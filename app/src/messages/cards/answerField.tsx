/*
 * Renders a text input whose `label` is both the placeholder and the accessible name, so a field
 * that already holds text can still be identified. Props from the caller are spread after the
 * defaults and can override them, while `style` comes last in the style array and so wins even
 * over the fixed height of a multiline field.
 */
import { typeScale } from '@wemblix/client/appearance';
import { StyleSheet, TextInput, type TextInputProps } from 'react-native';

import { type Theme, useThemedStyles } from '../../appearance/theme';

interface AnswerFieldProps extends Omit<TextInputProps, 'accessibilityLabel' | 'placeholder'> {
  label: string;
}

/** A text field in a card. A multiline field grows up to a height that keeps the caret visible. */
export function AnswerField({ label, multiline, style, ...input }: AnswerFieldProps) {
  const styles = useThemedStyles(createStyles);
  return (
    <TextInput
      accessibilityLabel={label}
      placeholder={label}
      placeholderTextColor={styles.placeholder.color}
      multiline={multiline}
      {...input}
      style={[styles.field, multiline && styles.multiline, style]}
    />
  );
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    field: {
      ...typeScale.body,
      alignSelf: 'stretch',
      minHeight: 42,
      paddingHorizontal: 12,
      paddingVertical: 8,
      borderWidth: 1,
      borderColor: tokens.input,
      borderRadius: 12,
      color: tokens.foreground,
    },
    multiline: { height: 200, textAlignVertical: 'top' },
    placeholder: { color: tokens.mutedForeground },
  });
