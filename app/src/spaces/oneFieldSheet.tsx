import { typeScale } from '@wemblix/client/appearance';
import { useState } from 'react';
import { StyleSheet, Text, type TextInputProps, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { FORM_COLUMN_WIDTH, useSideInsets } from '../appearance/insets';
import { useTheme } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { FormError, SettingsGroup, SettingsInputRow } from '../ui/settingsRows';
import { mayLeaveScreens } from '../ui/unsavedWork';

interface OneFieldSheetProps {
  title: string;
  /** Label of the field. */
  label: string;
  field?: Pick<TextInputProps, 'maxLength' | 'autoCapitalize' | 'autoCorrect'>;
  /** Without `busyLabel`, a busy button shows a spinner. */
  button: { label: string; busyLabel?: string };
  busy: boolean;
  error?: string;
  /** Receives the trimmed, non-empty text. */
  onSubmit: (text: string) => void;
}

/** A sheet with one text field for an action that switches the organization. */
export function OneFieldSheet(props: OneFieldSheetProps) {
  const { title, label, field, button, busy, error, onSubmit } = props;
  const { native } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const sides = useSideInsets();
  const [text, setText] = useState('');
  const trimmed = text.trim();
  const submit = async () => {
    if (trimmed && (await mayLeaveScreens())) onSubmit(trimmed);
  };
  return (
    <View style={[styles.sheet, sides, { paddingBottom: 24 + bottom }]}>
      <View style={styles.column}>
        <Text role="heading" style={[typeScale.title, styles.title, { color: native.label }]}>
          {title}
        </Text>
        <SettingsGroup>
          <SettingsInputRow
            accessibilityLabel={label}
            placeholder={label}
            autoFocus
            returnKeyType="done"
            readOnly={busy}
            {...field}
            value={text}
            onChangeText={setText}
            onSubmitEditing={submit}
          />
        </SettingsGroup>
        {error && <FormError>{error}</FormError>}
        <NativeActionButton
          label={(busy && button.busyLabel) || button.label}
          busy={busy && !button.busyLabel}
          disabled={busy || !trimmed}
          onPress={submit}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  sheet: { alignItems: 'center', paddingTop: 28 },
  column: { width: '100%', maxWidth: FORM_COLUMN_WIDTH, paddingHorizontal: 16, gap: 16 },
  title: { textAlign: 'center' },
});
