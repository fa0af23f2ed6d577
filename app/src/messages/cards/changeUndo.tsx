/*
 * Offers to take back a change that a bot made to its own instructions or settings. A press sends
 * a restore request with the old values, or the version that holds them, along with the values
 * expected to be current. If the request fails, the bot is fetched and compared with its former
 * state, and a match counts as success. Other failures reach the card action, which shows them in
 * an alert.
 */
import { typeScale } from '@wemblix/client/appearance';
import type { Bot, BotSettingsValues } from '@wemblix/schema/bots';
import type { AskBlock } from '@wemblix/schema/thread';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useMobileTokens } from '../../appearance/theme';
import type { rpc } from '../../server/procedureCall';
import { rpcIn } from '../../server/spaceCall';
import { NativeActionButton } from '../../ui/actionButton';
import type { CardProps } from '../messageProps';
import { useCardAction } from './cardAction';

/** Reports that a bot has changed itself, with a button to undo that. */
export function ChangeUndo({ block, thread, actionProps }: CardProps<'ask'>) {
  const { t } = useI18n();
  const { foreground } = useMobileTokens();
  const { busy, run } = useCardAction();
  // Set after a successful restore and kept for this mount only. After a remount the button offers
  // the undo again.
  const [isRestored, setRestored] = useState(false);
  const undo = async () => {
    await restore(block, rpcIn(thread.spaceId));
    setRestored(true);
  };
  return (
    <View style={styles.line}>
      <Text {...actionProps} style={[styles.text, { color: foreground }]}>
        {t(block.instructionUpdate ? 'Instructions updated' : 'Settings updated')}
      </Text>
      <NativeActionButton
        label={t(isRestored ? 'Restored' : 'Undo')}
        prominence="plain"
        size="compact"
        disabled={isRestored}
        busy={busy}
        accessibilityActions={actionProps.accessibilityActions}
        onAccessibilityAction={actionProps.onAccessibilityAction}
        onPress={() => run(undo)}
      />
    </View>
  );
}

type Rpc = typeof rpc;

/** Also succeeds if the bot is already restored: the response to an earlier request may be lost. */
async function restore(change: AskBlock, call: Rpc) {
  try {
    await requestRestore(change, call);
  } catch (error) {
    // One of the two updates must be present; the assertion relies on it.
    const { botId } = (change.instructionUpdate ?? change.settingsUpdate)!;
    // If this lookup fails too, the error of the restore is the one thrown.
    const bot = await call('bots/get', { botId }).catch(() => undefined);
    if (!bot || !isAsBefore(bot, change)) throw error;
  }
}

async function requestRestore({ instructionUpdate, settingsUpdate }: AskBlock, call: Rpc) {
  // Instructions are restored by version. An ask without an `undoVersionId` is handled as a
  // settings change, so it needs `settingsUpdate`.
  if (instructionUpdate?.undoVersionId) {
    const { botId, undoVersionId: versionId, after: expectedInstructions } = instructionUpdate;
    return call('bots/restoreInstructions', { botId, versionId, expectedInstructions, undo: true });
  }
  const { botId, before, after: expectedSettings } = settingsUpdate!;
  return call('bots/update', { botId, ...before, expectedSettings });
}

/**
 * Must choose between instructions and settings by the same condition as `requestRestore`, or it
 * would compare the wrong values.
 */
function isAsBefore(bot: Bot, { instructionUpdate, settingsUpdate }: AskBlock): boolean {
  if (instructionUpdate?.undoVersionId) return bot.instructions === instructionUpdate.before;
  const before = Object.entries(settingsUpdate!.before) as [keyof BotSettingsValues, unknown][];
  // A missing setting equals null: a former null matches a bot without that field. Settings that
  // the change didn't touch aren't compared.
  return before.every(([name, value]) => (bot[name] ?? null) === (value ?? null));
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8 },
  text: { ...typeScale.secondary, flexShrink: 1 },
});
