import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { useSaidAloud } from '../platform/announce';

/** Shows that dictation is active, or why it failed. */
export function DictationStatus({ listening, notice }: { listening: boolean; notice?: string }) {
  const { t } = useI18n();
  const tokens = useMobileTokens();
  // Not while listening: the microphone would pick up the screen reader.
  useSaidAloud(!listening && notice);
  if (!listening && !notice) return null;
  return (
    <View style={styles.row}>
      {listening && <View style={[styles.dot, { backgroundColor: tokens.destructive }]} />}
      <Text aria-live="polite" style={[styles.text, { color: tokens.mutedForeground }]}>
        {listening ? t('Listening…') : notice}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 8, paddingTop: 8 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  text: { flex: 1, fontSize: 13 },
});
