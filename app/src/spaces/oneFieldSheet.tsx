import { typeScale } from '@wemblix/client/appearance';
import { captureSession } from '@wemblix/client/server';
import { useIsFocused, useNavigation } from 'expo-router';
import { useEffect, useEffectEvent, useState } from 'react';
import { Keyboard, StyleSheet, Text, type TextInputProps, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { FORM_COLUMN_WIDTH, useSideInsets } from '../appearance/insets';
import { useTheme } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { LEAVING, useBusyAction } from '../ui/busyAction';
import { useLeaveScreen } from '../ui/leaveScreen';
import { FormError, SettingsGroup, SettingsInputRow } from '../ui/settingsRows';
import { mayLeaveScreens } from '../ui/unsavedWork';
import { enterNewOrganization } from './organizationSwitching';
import { refreshOrganizations } from './organizations';

interface OneFieldSheetProps {
  /** Title of the sheet and of alerts. */
  title: string;
  /** Label of the field. */
  label: string;
  field?: Pick<TextInputProps, 'maxLength' | 'autoCapitalize' | 'autoCorrect'>;
  /** Selects a rejected text on focus, so that the next one replaces it. */
  replacesRejected?: boolean;
  /** Without `busyLabel`, a busy button shows a spinner. */
  button: { label: string; busyLabel?: string };
  /** Receives the trimmed, non-empty text. Resolves to a space of the new organization. */
  request: (text: string) => Promise<string>;
  /** Reports that this space can't be opened. */
  onNotOpened: () => void;
}

/**
 * A sheet with one text field, to create or join an organization and switch to it. If another screen is
 * open at the response, the current organization stays selected, and the sheet closes once it is visible.
 */
export function OneFieldSheet(props: OneFieldSheetProps) {
  const { title, label, field, replacesRejected = false, button, request, onNotOpened } = props;
  const { native } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const sides = useSideInsets();
  const [text, setText] = useState('');
  const trimmed = text.trim();
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const [isObsolete, setObsolete] = useState(false);
  const close = useEffectEvent(useLeaveScreen());
  useEffect(() => {
    if (isObsolete && isFocused) close();
  }, [isObsolete, isFocused]);
  const { busy, error, setError, run } = useBusyAction();

  const enter = async () => {
    const isSameSession = captureSession();
    const spaceId = await request(trimmed);
    void refreshOrganizations();
    if (!navigation.isFocused()) setObsolete(true);
    else if (isSameSession() && !(await enterNewOrganization(spaceId)) && isSameSession())
      onNotOpened();
    return LEAVING;
  };
  const submit = async () => {
    // Removes the focus, so that the next tap selects a rejected text.
    Keyboard.dismiss();
    if (trimmed && (await mayLeaveScreens())) void run(enter, undefined, title);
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
            selectTextOnFocus={replacesRejected && error !== undefined}
            {...field}
            value={text}
            onChangeText={(typed) => {
              setText(typed);
              setError(undefined);
            }}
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
  sheet: { alignItems: 'center', paddingTop: 8 },
  column: { width: '100%', maxWidth: FORM_COLUMN_WIDTH, paddingHorizontal: 16, gap: 16 },
  title: { textAlign: 'center' },
});
