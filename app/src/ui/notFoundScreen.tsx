/*
 * Renders a centered message and a single button that leads back to the inbox. Colors come from
 * the theme on each render, while the layout is static. The screen takes no props, so it can't say
 * which link failed, and it relies on `returnHome` alone to leave.
 */
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { NativeActionButton } from './actionButton';
import { returnHome } from './leaveScreen';

/** Shown for links to unknown screens and deleted content. */
export function NotFoundScreen() {
  const { t } = useI18n();
  const { background, foreground } = useMobileTokens();
  return (
    <View style={[styles.page, { backgroundColor: background }]}>
      <Text role="heading" style={[styles.title, { color: foreground }]}>
        {t("This page isn't available")}
      </Text>
      <NativeActionButton
        label={t('Return to inbox')}
        prominence="secondary"
        size="compact"
        style={styles.button}
        onPress={() => returnHome()}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 12, padding: 24 },
  button: { alignSelf: 'center' },
  title: { fontSize: 16, textAlign: 'center' },
});
