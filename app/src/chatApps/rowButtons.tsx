import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import type { ActionProminence } from '../ui/actionButton';
import { RowButton } from '../ui/rowButton';

/** The small buttons of a row, below its text: a name from outside may need the whole width. */
export const RowButtons = ({ children }: { children: ReactNode }) => (
  <View style={styles.buttons}>{children}</View>
);

interface SubjectButtonProps {
  label: string;
  /** What it is about: other rows have the same button. */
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
