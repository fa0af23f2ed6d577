/*
 * Gives the sheets one spacing for samples: a gap of 12 between neighbours and between wrapped
 * rows.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** A row of controls that wraps. */
export const Line = ({ children }: { children: ReactNode }) => (
  <View style={styles.line}>{children}</View>
);

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
});
