/*
 * Shows a bar with the paused label and, if the caller passes a resume action, a button that runs
 * it. The press goes through the busy state first and the failure alert second, so the button
 * reflects the whole attempt and an error gets a message of its own.
 */
import { typeScale } from '@wemblix/client/appearance';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useMobileTokens, useThemedStyles } from '../../appearance/theme';
import { NativeActionButton } from '../../ui/actionButton';
import { useBusyAction } from '../../ui/busyAction';
import { showFailure } from '../../ui/failureAlert';
import { createThreadHeaderStyles } from '../../ui/glass';

/**
 * The bar keeps no paused state; the parent decides when to replace it with the composer.
 */
interface PausedBarProps {
  /** Omitted if the user isn't allowed to resume the bot. */
  onResume?: () => Promise<unknown>;
}

/** Replaces the composer while the bot is paused. */
export function PausedBar({ onResume }: PausedBarProps) {
  const { t } = useI18n();
  const { mutedForeground } = useMobileTokens();
  const { composerFill } = useThemedStyles(createThreadHeaderStyles);
  const { busy, run } = useBusyAction();
  return (
    <View style={[composerFill, styles.bar]}>
      <Text style={[typeScale.body, styles.text, { color: mutedForeground }]}>{t('Paused')}</Text>
      {onResume && (
        <NativeActionButton
          label={t('Resume')}
          prominence="secondary"
          size="compact"
          fill={false}
          busy={busy}
          onPress={() => void run(() => showFailure(onResume, t('Could not update chat')))}
        />
      )}
    </View>
  );
}

/**
 * The label takes the free width and pushes the button to the end. The radius is half the minimum
 * height, which gives fully round ends at 44.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 44,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderRadius: 22,
  },
  text: { flex: 1 },
});
