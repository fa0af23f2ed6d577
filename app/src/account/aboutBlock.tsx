/*
 * Shows the app's mark with its version below it. Screen readers get the version lines as one
 * label, joined by full stops, instead of separate texts.
 */
import { typeScale } from '@wemblix/client/appearance';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { formatUpdateLabel, getAppVersionInfo } from '../platform/appVersion';
import { AppMark } from '../ui/symbol';

export function AboutBlock() {
  const { t } = useI18n();
  const { native } = useTheme();
  const { nativeLabel, update } = getAppVersionInfo();
  // Either label may be null and then takes no line. With only a native label, the block has one
  // line and the spoken label has no separator.
  const lines = [nativeLabel, formatUpdateLabel(update, t)].filter((line) => line !== null);
  return (
    <View style={styles.block}>
      <AppMark />
      <View accessible role="img" aria-label={lines.join('. ')}>
        {lines.map((line) => (
          <Text key={line} style={[styles.line, { color: native.secondaryLabel }]}>
            {line}
          </Text>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  block: { alignItems: 'center', gap: 8 },
  line: { ...typeScale.footnote, textAlign: 'center' },
});
