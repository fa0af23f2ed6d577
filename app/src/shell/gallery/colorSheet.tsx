/*
 * Draws one bordered swatch with its name for each entry of the current theme tokens, so a new
 * token turns up here by itself. The values go straight into backgroundColor, so they have to be
 * colours.
 */
import { StyleSheet, Text, View } from 'react-native';

import { useMobileTokens } from '../../appearance/theme';

export function ColorSheet() {
  const tokens = useMobileTokens();
  return (
    <View style={styles.grid}>
      {Object.entries(tokens).map(([name, backgroundColor]) => (
        <View key={name} style={styles.swatch}>
          <View style={[styles.color, { backgroundColor, borderColor: tokens.border }]} />
          <Text style={{ fontSize: 12, color: tokens.mutedForeground }}>{name}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  swatch: { width: 104, gap: 4 },
  color: { height: 40, borderWidth: 1, borderRadius: 8 },
});
