/*
 * Centers a single message in the space its parent leaves, in the theme's secondary label color,
 * so that errors and empty states look the same wherever a preview or list is replaced.
 */
import { typeScale } from '@wemblix/client/appearance';
import { StyleSheet, Text, View } from 'react-native';

import { type Theme, useThemedStyles } from '../appearance/theme';

/** Message shown instead of a preview. */
export function PreviewNote({ children }: { children: string }) {
  const styles = useThemedStyles(createStyles);
  return (
    <View style={styles.place}>
      <Text style={styles.note}>{children}</Text>
    </View>
  );
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    place: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24 },
    note: { ...typeScale.secondary, textAlign: 'center', color: native.secondaryLabel },
  });
