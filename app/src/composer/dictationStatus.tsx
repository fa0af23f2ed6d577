import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { useSaidAloud } from '../platform/announce';

/** That the app listens, or why it does not. */
export function DictationStatus({ listening, notice }: { listening: boolean; notice?: string }) {
  const { t } = useI18n();
  const tokens = useMobileTokens();
  // Not that the app listens: it would hear that too.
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
