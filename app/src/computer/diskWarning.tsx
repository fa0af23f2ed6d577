/*
 * Shows a card with the disk usage and two actions, dismissing the warning or cleaning up. The
 * parent decides whether the card is shown, and this component tracks only the progress and error
 * of the cleanup.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { AlertText } from '../ui/alertText';
import { useBusyAction } from '../ui/busyAction';

interface DiskWarningProps {
  percent: number;
  onDismiss: () => void;
  onCleanUp: () => Promise<void>;
}

/** Warns that the disk is nearly full, and lets the bot free up space. */
export function DiskWarning({ percent, onDismiss, onCleanUp }: DiskWarningProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Covers the cleanup only. `onDismiss` returns nothing to wait for, so it bypasses `run`, and
  // its failure would not appear in this card.
  const { busy, error, run } = useBusyAction();
  // Dismiss is disabled during a cleanup, so the card can't be dismissed from here before the
  // result is known. A failed cleanup adds its error below the title and leaves both buttons in
  // place. A `percent` of 93 reads "Computer is 93% full" in English.
  return (
    <View style={styles.card}>
      <AlertText style={styles.text}>{t('Computer is {percent}% full', { percent })}</AlertText>
      {error !== undefined && <AlertText style={styles.error}>{error}</AlertText>}
      <View style={styles.buttons}>
        <NativeActionButton
          label={t('Dismiss')}
          prominence="secondary"
          disabled={busy}
          onPress={onDismiss}
        />
        <NativeActionButton
          label={t('Clean up')}
          fill={false}
          busy={busy}
          onPress={() => void run(onCleanUp)}
        />
      </View>
    </View>
  );
}

const createStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    card: { padding: 16, gap: 12, borderRadius: 16, backgroundColor: native.groupedCell },
    text: { ...typeScale.body, fontWeight: fontWeight.semibold, color: tokens.warning },
    error: { ...typeScale.secondary, color: tokens.destructive },
    buttons: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'flex-end', gap: 8 },
  });
