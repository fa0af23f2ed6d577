import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import type { ActionProminence } from '../ui/actionButton';
import { RowButton } from '../ui/rowButton';

/** Buttons below the text of a row, since external names may need the entire width. */
export const RowButtons = ({ children }: { children: ReactNode }) => (
  <View style={styles.buttons}>{children}</View>
);

interface SubjectButtonProps {
  label: string;
  /** Part of the accessibility label, to distinguish it from the same button in other rows. */
  subject: string;
  prominence?: ActionProminence;
  disabled: boolean;
  onPress: () => void;
}

export const SubjectButton = ({ subject, ...button }: SubjectButtonProps) => (
  <RowButton {...button} accessibilityLabel={`${button.label}, ${subject}`} />
);

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
});
