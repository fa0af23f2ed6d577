/*
 * Draws the box with the two rows that export a bot and clear its conversation. Both actions run
 * through `runAlongside`; the export is also wrapped in `share`, and clearing in `run`, which
 * supply the flags `isDownloading` and `busy`. The export document is requested only when its row
 * is pressed, because `exportBot` is passed inside a function.
 */
import { ActivityIndicator, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useTheme, useThemedStyles } from '../../appearance/theme';
import { useShareSheet } from '../../artifacts/shareArtifact';
import { clearConversation } from '../../chats/chatActions';
import { confirmInAlert } from '../../platform/alerts';
import { useBusyAction } from '../../ui/busyAction';
import { useLeaveScreen } from '../../ui/leaveScreen';
import { NativeSymbol } from '../../ui/symbol';
import { Touchable } from '../../ui/touchable';
import type { BotForm } from './botForm';
import { exportBot } from './exportBot';
import { createBoxStyles } from './settingsBox';

/** Buttons that export the bot or clear its conversation. */
export function LastRows({ bot: { id: botId }, call, runAlongside }: BotForm) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createBoxStyles);
  const { busy, run } = useBusyAction();
  const { isDownloading, share } = useShareSheet();
  // Either flag disables both rows, so the conversation cannot be cleared from here during an
  // export, or exported while it is being cleared.
  const disabled = busy || isDownloading;
  const leave = useLeaveScreen();
  // Declining the alert ends the action without a request. The screen is left only after the
  // request has succeeded: if it throws, `leave` is skipped and the error reaches `runAlongside`.
  const clear = async () => {
    const title = t('Clear conversation');
    if (!(await confirmInAlert({ title, confirm: title, destructive: true }))) return;
    await clearConversation(botId, call);
    leave();
  };
  return (
    <View style={[styles.box, styles.ruledBox, disabled && styles.disabled]}>
      <Touchable
        role="button"
        disabled={disabled}
        onPress={() =>
          runAlongside(() => share(() => exportBot(botId, call)), undefined, t('Export'))
        }
        style={styles.row}
      >
        {isDownloading ? (
          <ActivityIndicator size={18} color={tokens.foreground} />
        ) : (
          <NativeSymbol android="download-outline" />
        )}
        <Text style={[styles.text, styles.grow]}>{t('Export')}</Text>
      </Touchable>
      <Touchable
        role="button"
        disabled={disabled}
        onPress={() => run(() => runAlongside(clear, undefined, t('Could not clear conversation')))}
        style={[styles.row, styles.ruled]}
      >
        <NativeSymbol android="trash-outline" color={tokens.destructive} />
        <Text style={[styles.text, styles.grow, styles.destructive]}>
          {t('Clear conversation')}
        </Text>
      </Touchable>
    </View>
  );
}
