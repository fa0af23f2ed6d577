import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { AlertText } from '../ui/alertText';

interface DiskWarningProps {
  percent: number;
  isCleaningUp: boolean;
  onDismiss: () => void;
  onCleanUp: () => void;
}

/** Warns that the disk is nearly full, and lets the bot free up space. */
export function DiskWarning({ percent, isCleaningUp, onDismiss, onCleanUp }: DiskWarningProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  return (
    <View style={styles.card}>
      <AlertText style={styles.text}>{t('Computer is {percent}% full', { percent })}</AlertText>
      <View style={styles.buttons}>
        <NativeActionButton
          label={t('Dismiss')}
          prominence="secondary"
          disabled={isCleaningUp}
          onPress={onDismiss}
        />
        <NativeActionButton
          label={t('Clean up')}
          fill={false}
          busy={isCleaningUp}
          onPress={onCleanUp}
        />
      </View>
    </View>
  );
}

const createStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    card: { padding: 16, gap: 12, borderRadius: 16, backgroundColor: native.groupedCell },
    text: { ...typeScale.body, fontWeight: fontWeight.semibold, color: tokens.warning },
    buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 8 },
  });
