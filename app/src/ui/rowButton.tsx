import { StyleSheet } from 'react-native';

import { NativeActionButton, type NativeActionButtonProps } from './actionButton';

type RowButtonProps = Pick<
  NativeActionButtonProps,
  'label' | 'accessibilityLabel' | 'prominence' | 'disabled' | 'busy' | 'onPress'
>;

/** A small button in a row of a list. */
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
  /** A mere word ends where the values of other rows do. */
  quietButton: { paddingHorizontal: 0 },
});
