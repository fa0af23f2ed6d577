import { t as translate } from '@wemblix/i18n';
import { Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useTheme, useThemedStyles } from '../../appearance/theme';
import { notifyConversationCleared } from '../../chats/chatActions';
import { confirmInAlert } from '../../platform/alerts';
import type { rpc } from '../../server/procedureCall';
import { useBusyAction } from '../../ui/busyAction';
import { useLeaveScreen } from '../../ui/leaveScreen';
import { NativeSymbol } from '../../ui/symbol';
import { Touchable } from '../../ui/touchable';
import type { BotEditor } from './botEdits';
import { exportBot } from './exportBot';
import { createBoxStyles } from './settingsBox';

interface LastRowsProps {
  botId: string;
  call: typeof rpc;
  tell: BotEditor['tell'];
}

/** True once the conversation is empty. */
async function clearConversation(botId: string, call: typeof rpc): Promise<boolean> {
  const isConfirmed = await confirmInAlert({
    title: translate('Clear conversation'),
    confirm: translate('Clear conversation'),
    destructive: true,
  });
  if (!isConfirmed) return false;
  await call('threads/clear', { botId });
  notifyConversationCleared(botId);
  return true;
}

/** Takes the bot out of the app, or everything out of its conversation. */
export function LastRows({ botId, call, tell }: LastRowsProps) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createBoxStyles);
  const { busy, run } = useBusyAction();
  const leave = useLeaveScreen();
  const attempt = (title: string, task: () => Promise<void>) =>
    run(() => task().catch((error: unknown) => tell(error, undefined, title)));
  return (
    <View style={[styles.box, styles.ruledBox, busy && styles.disabled]}>
      <Touchable
        role="button"
        disabled={busy}
        onPress={() => attempt(t('Export'), () => exportBot(botId, call))}
        style={styles.row}
      >
        <NativeSymbol android="download-outline" />
        <Text style={[styles.text, styles.grow]}>{t('Export')}</Text>
      </Touchable>
      <Touchable
        role="button"
        disabled={busy}
        onPress={() =>
          attempt(t('Could not clear conversation'), async () => {
            if (await clearConversation(botId, call)) leave();
          })
        }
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
