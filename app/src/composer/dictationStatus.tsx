import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { useSaidAloud } from '../platform/announce';
import { keepScreenAwake } from '../platform/keepAwake';

/** Then the screen may turn off, which ends dictation: the user has probably forgotten it. */
const MAX_AWAKE_MS = 5 * 60_000;

/** Shows that dictation is active, or why it failed. */
export function DictationStatus({ listening, notice }: { listening: boolean; notice?: string }) {
  const { t } = useI18n();
  const tokens = useMobileTokens();
  // Not while listening: the microphone would pick up the screen reader.
  useSaidAloud(!listening && notice);
  useEffect(() => {
    if (!listening) return;
    const release = keepScreenAwake('wemblet-dictation');
    const timer = setTimeout(release, MAX_AWAKE_MS);
    return () => {
      clearTimeout(timer);
      release();
    };
  }, [listening]);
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
