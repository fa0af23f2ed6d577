/*
 * Lets the user choose a computer mode for a bot in a segmented control. The control is built
 * first, then returned bare or placed in a card under a heading. No selection is stored here: the
 * parent supplies value and must update it when onChange reports a choice.
 */
import { BOT_COMPUTER_MODES, type ComputerMode } from '@wemblix/schema/bots';
import { StyleSheet, Text, View } from 'react-native';
import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { NativeSegmentedControl } from '../ui/segmentedControl';

interface ComputerModePickerProps {
  /** Undefined while loading. */
  value?: ComputerMode;
  onChange: (mode: ComputerMode) => void;
  disabled?: boolean;
  /** Omits the card and the heading. */
  plain?: boolean;
}

/** Selects whether a bot uses the shared computer of its space or its own. */
export function ComputerModePicker({ value, onChange, disabled, plain }: ComputerModePickerProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // The control accepts a wider type than ComputerMode because value is undefined while loading.
  // Its handler forwards only truthy values, which keeps the type passed to onChange a real mode.
  const control = (
    <NativeSegmentedControl<ComputerMode | ''>
      accessibilityLabel={t('Computer')}
      value={value ?? ''}
      options={BOT_COMPUTER_MODES.map((mode) => ({
        value: mode,
        label: mode === 'team' ? t('Team') : t('Private'),
      }))}
      onChange={(mode) => mode && onChange(mode)}
      disabled={disabled}
    />
  );
  if (plain) return control;
  return (
    <View style={styles.card}>
      <Text role="heading" style={styles.heading}>
        {t('Computer')}
      </Text>
      {control}
    </View>
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    card: {
      marginTop: 16,
      padding: 16,
      gap: 12,
      borderRadius: 16,
      backgroundColor: native.groupedCell,
    },
    heading: { fontSize: 17, color: native.label },
  });
