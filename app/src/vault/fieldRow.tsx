/*
 * Draws the labelled rows of vault forms and sheets: an editable text, and a value that is either
 * plain text or a button. Both rows take their look from one themed style sheet, so that captions
 * and texts match wherever the two are mixed. Props that the editable row doesn't use itself go
 * straight to its `TextInput`. The value row decides by `onPress` alone which of its two forms it
 * takes.
 */
import { typeScale } from '@wemblix/client/appearance';
import { type ReactNode, type Ref, useId } from 'react';
import { StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';

import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { NativeSymbol, type SymbolName } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

/**
 * Without `style`, since the row sets its own after spreading the props, and a passed one would be
 * lost.
 */
interface FieldRowProps extends Omit<TextInputProps, 'style'> {
  ref?: Ref<TextInput>;
  label: string;
  trailing?: ReactNode;
}

/** Text field below its label. */
export function FieldRow({ label, trailing, ...input }: FieldRowProps) {
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  // A generated id keeps the link to the label unique, even if two rows on a screen have the same
  // label.
  const labelId = useId();
  return (
    // `collapsable`: TalkBack would read both labels of a pair, then both fields.
    <View collapsable={false} style={[styles.row, styles.field]}>
      <Text nativeID={labelId} style={styles.label}>
        {label}
      </Text>
      <View style={styles.line}>
        <TextInput
          // Android ignores `accessibilityLabel` once the field has a text.
          aria-labelledby={labelId}
          autoCorrect={false}
          placeholderTextColor={native.tertiaryLabel}
          {...input}
          style={[styles.value, styles.input]}
        />
        {trailing}
      </View>
    </View>
  );
}

/** Two short fields in one row. */
export const FieldPair = ({ children }: { children: ReactNode }) => (
  <View style={{ flexDirection: 'row' }}>{children}</View>
);

interface ValueRowProps {
  label: string;
  value: string;
  /** Accessibility hint for `onPress`. */
  hint?: string;
  icon?: SymbolName;
  disabled?: boolean;
  onPress?: () => void;
}

/** Value below its label. */
export function ValueRow({ label, value, hint, icon, disabled, onPress }: ValueRowProps) {
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  const texts = (
    <View style={styles.texts}>
      <Text style={styles.label}>{label}</Text>
      <Text selectable={!onPress} style={styles.value}>
        {value}
      </Text>
    </View>
  );
  // `hint`, `icon` and `disabled` have no effect here: they belong to the button. The text can be
  // selected instead.
  if (!onPress) return <View style={styles.row}>{texts}</View>;
  return (
    <Touchable
      role="button"
      accessibilityHint={hint}
      disabled={disabled}
      onPress={onPress}
      style={[styles.row, styles.line, disabled && styles.disabled]}
    >
      {texts}
      {icon && <NativeSymbol android={icon} size={18} color={native.tertiaryLabel} />}
    </Touchable>
  );
}

/**
 * `flex: 1` with `minWidth: 0` lets two fields share the width of a pair evenly, however long
 * their texts are.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    row: { minHeight: 60, paddingHorizontal: 16, paddingVertical: 10, justifyContent: 'center' },
    field: { flex: 1, minWidth: 0, paddingBottom: 0 },
    line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    texts: { flex: 1, gap: 2 },
    label: { ...typeScale.caption, color: native.secondaryLabel },
    value: { fontSize: 17, color: native.label },
    input: {
      flex: 1,
      minWidth: 0,
      minHeight: 40,
      paddingHorizontal: 0,
      paddingVertical: 6,
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
    disabled: { opacity: 0.45 },
  });
