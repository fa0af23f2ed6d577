import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { type ActionProminence, NativeActionButton } from '../ui/actionButton';

/** The small buttons of a row, below its text: a name from outside may need the whole width. */
export const RowButtons = ({ children }: { children: ReactNode }) => (
  <View style={styles.buttons}>{children}</View>
);

interface RowButtonProps {
  label: string;
  /** What it is about: other rows have the same button. */
  subject: string;
  prominence?: ActionProminence;
  disabled: boolean;
  onPress: () => void;
}

export const RowButton = ({ subject, prominence = 'secondary', ...button }: RowButtonProps) => (
  <NativeActionButton
    {...button}
    accessibilityLabel={`${button.label}, ${subject}`}
    prominence={prominence}
    fill={false}
    size="compact"
    style={[styles.button, prominence === 'quiet' && styles.quietButton]}
  />
);

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
  button: { paddingHorizontal: 12, alignSelf: 'auto' },
  /** A mere word ends where the values of other rows do. */
  quietButton: { paddingHorizontal: 0 },
});
