import { StyleSheet } from 'react-native';

import { NativeActionButton, type NativeActionButtonProps } from './actionButton';

type RowButtonProps = Pick<
  NativeActionButtonProps,
  'label' | 'accessibilityLabel' | 'prominence' | 'disabled' | 'busy' | 'onPress'
>;

/** A small button in a list row. */
export const RowButton = ({ prominence = 'secondary', ...button }: RowButtonProps) => (
  <NativeActionButton
    {...button}
    prominence={prominence}
    fill={false}
    size="compact"
    style={[styles.button, prominence === 'quiet' && styles.quietButton]}
  />
);

const styles = StyleSheet.create({
  button: { paddingHorizontal: 12, alignSelf: 'auto' },
  /** Aligns a text button with the values of other rows. */
  quietButton: { paddingHorizontal: 0 },
});
