import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** Controls side by side, on as many lines as they need. */
export const Line = ({ children }: { children: ReactNode }) => (
  <View style={styles.line}>{children}</View>
);

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
});
