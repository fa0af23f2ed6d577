import { fontWeight } from '@wemblix/client/appearance';
import { StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useMobileTokens, useThemedStyles } from '../appearance/theme';
import { DialogFrame } from './dialogFrame';
import { Touchable } from './touchable';

export interface TextFieldDialogProps {
  title: string;
  /** What the field asks for. */
  label: string;
  submitLabel: string;
  value: string;
  error?: string | null;
  saving: boolean;
  /** Further settings of the field. */
  input?: Omit<TextInputProps, 'value' | 'onChangeText' | 'onSubmitEditing' | 'style'>;
  extraAction?: { label: string; onPress: () => void };
  onChange: (text: string) => void;
  onSubmit: (text: string) => void;
  onClose: () => void;
}

/** Asks for one text. Open while it is drawn. */
export function TextFieldDialog(props: TextFieldDialogProps) {
  const { title, label, submitLabel, value, error, saving, extraAction } = props;
  const { onChange, onSubmit, onClose } = props;
  const { t } = useI18n();
  const tokens = useMobileTokens();
  const styles = useThemedStyles(createStyles);
  const canSubmit = !saving && value.trim() !== '';
  return (
    <DialogFrame
      label={title}
      backdrop={tokens.overlay}
      radius={28}
      contentStyle={styles.content}
      onClose={onClose}
      closesOutside
    >
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <View style={[styles.field, error ? { borderColor: tokens.destructive } : null]}>
        <Text style={styles.label}>{label}</Text>
        <TextInput
          accessibilityLabel={label}
          autoFocus
          editable={!saving}
          returnKeyType="done"
          blurOnSubmit={false}
          {...props.input}
          value={value}
          onChangeText={onChange}
          onSubmitEditing={() => {
            if (canSubmit) onSubmit(value);
          }}
          style={styles.input}
        />
      </View>
      {error && (
        <Text role="alert" aria-live="assertive" style={styles.error}>
          {error}
        </Text>
      )}
      <View style={styles.actions}>
        <DialogAction label={t('Cancel')} disabled={saving} onPress={onClose} />
        {extraAction && <DialogAction {...extraAction} disabled={saving} />}
        <DialogAction label={submitLabel} disabled={!canSubmit} onPress={() => onSubmit(value)} />
      </View>
    </DialogFrame>
  );
}

function DialogAction(props: { label: string; disabled: boolean; onPress: () => void }) {
  const { label, disabled, onPress } = props;
  const styles = useThemedStyles(createStyles);
  return (
    <Touchable role="button" disabled={disabled} onPress={() => onPress()} style={styles.action}>
      <Text style={[styles.actionLabel, disabled && styles.disabled]}>{label}</Text>
    </Touchable>
  );
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    content: { padding: 24, gap: 16 },
    title: { fontSize: 24, lineHeight: 32, color: tokens.foreground },
    field: {
      borderWidth: 1,
      borderRadius: 4,
      borderColor: tokens.mutedForeground,
      paddingHorizontal: 16,
      paddingTop: 8,
    },
    label: { fontSize: 12, color: tokens.mutedForeground },
    input: {
      minHeight: 40,
      paddingHorizontal: 0,
      paddingVertical: 8,
      fontSize: 16,
      color: tokens.foreground,
      outlineStyle: 'solid',
      outlineWidth: 0,
    },
    error: { fontSize: 12, color: tokens.destructive },
    actions: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 8 },
    action: {
      minHeight: 48,
      paddingHorizontal: 12,
      borderRadius: 24,
      overflow: 'hidden',
      justifyContent: 'center',
    },
    actionLabel: { fontSize: 14, fontWeight: fontWeight.semibold, color: tokens.primary },
    disabled: { opacity: 0.38 },
  });
