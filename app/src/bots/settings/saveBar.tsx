import { StyleSheet, View } from 'react-native';
import { KeyboardStickyView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { readableColumn, useSideInsets } from '../../appearance/insets';
import { useI18n } from '../../appearance/language';
import { useTheme } from '../../appearance/theme';
import { NativeActionButton } from '../../ui/actionButton';

/** Without the safe area. */
export const SAVE_BAR_HEIGHT = 72;

interface SaveBarProps {
  busy: boolean;
  disabled: boolean;
  onSave: () => void;
}

/**
 * Button bar over the end of a scrollable form, which leaves room for it. If it made the form lower,
 * Android would scroll the focused field. Stays above the keyboard.
 */
export function SaveBar({ busy, disabled, onSave }: SaveBarProps) {
  const { t } = useI18n();
  const { native, tokens } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const colors = { backgroundColor: native.page, borderTopColor: tokens.border };
  return (
    <KeyboardStickyView
      offset={{ opened: bottom }}
      style={[styles.bar, colors, useSideInsets(), { paddingBottom: bottom }]}
    >
      <View style={styles.column}>
        <NativeActionButton
          label={busy ? t('Saving…') : t('Save')}
          disabled={disabled}
          onPress={onSave}
        />
      </View>
    </KeyboardStickyView>
  );
}

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    start: 0,
    end: 0,
    bottom: 0,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  column: {
    ...readableColumn,
    paddingHorizontal: 24,
    paddingVertical: 12,
  },
});
