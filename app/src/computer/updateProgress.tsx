/*
 * Shows computer updates as pills over the current screen, and the details of one of them in a
 * sheet. The list and the id of the open update both live in the computerUpdates store: a tap
 * writes the id there, and the new snapshot brings up the sheet. Watching is tied to the outer
 * component, which stops it on the sign-in screen. The details show the stages while all goes
 * well, and otherwise a note with the actions that are still possible.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import {
  type ComputerUpdateStage,
  computerUpdateNeedsAttention,
  computerUpdateStages,
} from '@wemblix/client/computer';
import type { Translate } from '@wemblix/i18n';
import type { ComputerUpdate } from '@wemblix/schema/computer';
import { usePathname } from 'expo-router';
import { useEffect, useSyncExternalStore } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { currentReadySessionGeneration, subscribeSessionGeneration } from '../session/sessionToken';
import { NativeActionButton } from '../ui/actionButton';
import { AlertText } from '../ui/alertText';
import { useBusyAction } from '../ui/busyAction';
import { NativeSheet } from '../ui/sheet';
import { useCloseSheet } from '../ui/sheetClosing';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { computerUpdates } from './computerUpdates';

/**
 * The check for attention comes first, so a failed update has the same title in either mode. For
 * action 'recover' in mode 'team' the title is 'Recovering Team Computer', and 'Recovery failed'
 * once it needs attention.
 */
function titleOf(update: ComputerUpdate, t: Translate): string {
  const { name, mode } = update;
  const isRecovery = update.action === 'recover';
  if (computerUpdateNeedsAttention(update))
    return isRecovery ? t('Recovery failed') : t('Update failed');
  if (mode === 'team')
    return isRecovery ? t('Recovering Team Computer') : t('Updating Team Computer');
  return isRecovery
    ? t('Recovering {name}’s Computer', { name })
    : t('Updating {name}’s Computer', { name });
}

/**
 * The Record type demands a label for each stage, so a stage added to ComputerUpdateStage fails
 * the type check until it has one here.
 */
const stageLabels = (t: Translate): Record<ComputerUpdateStage, string> => ({
  preparing: t('Getting ready'),
  saving: t('Saving your workspace'),
  recreating: t('Recreating the computer'),
  restoring: t('Restoring your workspace'),
  reconnecting: t('Reconnecting'),
});

/** Shows a pill for each computer being updated, on all screens except sign-in. */
export function ComputerUpdateProgress() {
  const isHidden = usePathname() === '/sign-in';
  // The value is used only as a dependency of the effect below. A change runs the cleanup that
  // watch returned and calls watch again, unless the progress is hidden.
  const session = useSyncExternalStore(subscribeSessionGeneration, currentReadySessionGeneration);
  // biome-ignore lint/correctness/useExhaustiveDependencies: polling stops when the old token is rejected
  useEffect(() => (isHidden ? undefined : computerUpdates.watch()), [isHidden, session]);
  return isHidden ? null : <UpdatesInProgress />;
}

/**
 * Kept apart from ComputerUpdateProgress so that the store subscription and the sheet exist only
 * while the progress is visible.
 */
function UpdatesInProgress() {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  const { top } = useSafeAreaInsets();
  const { updates, openId } = useSyncExternalStore(
    computerUpdates.subscribe,
    computerUpdates.getSnapshot,
  );
  // When the open update leaves the list, for instance after it was dismissed, nothing is found
  // and the sheet is no longer rendered, even if openId still has the old id.
  const open = updates.find(({ id }) => id === openId);
  // The pills start 8 points below the safe area, so a top inset of 47 places them at 55. The key
  // on the details gives another update fresh state, so an error from one doesn't appear under the
  // next.
  return (
    <>
      <View style={[styles.pills, { top: top + 8 }]}>
        {updates.map((update) => (
          <Touchable
            key={update.id}
            role="button"
            onPress={() => computerUpdates.open(update.id)}
            style={styles.pill}
          >
            {!computerUpdateNeedsAttention(update) && (
              <ActivityIndicator size="small" color={tokens.mutedForeground} />
            )}
            <View style={styles.pillTexts}>
              <Text style={styles.pillTitle}>{titleOf(update, t)}</Text>
              <Text style={styles.pillStage}>{stageLabels(t)[update.stage]}</Text>
            </View>
          </Touchable>
        ))}
      </View>
      {open && (
        <NativeSheet label={titleOf(open, t)} onClose={() => computerUpdates.open(null)}>
          <UpdateDetails key={open.id} update={open} />
        </NativeSheet>
      )}
    </>
  );
}

function UpdateDetails({ update }: { update: ComputerUpdate }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { busy, error, run } = useBusyAction();
  const { id, botId, status } = update;
  // Narrower than computerUpdateNeedsAttention. An update that needs attention but hasn't failed
  // gets the note that recovery is unavailable, no recover button, and a second button that only
  // closes the sheet.
  const hasFailed = status === 'failed';
  // Closing only clears the open id; the update itself continues and its pill stays.
  const close = useCloseSheet(() => computerUpdates.open(null));
  // Serves as the text for run and as the text on screen, so the user sees this sentence whatever
  // error contains.
  const failure = t('Could not complete action');
  // Recovery is started for the bot, while dismissal refers to this one update by its id. Both go
  // through the same run, so they share one error line.
  return (
    <View style={styles.details}>
      <Text role="heading" style={styles.title}>
        {titleOf(update, t)}
      </Text>
      {computerUpdateNeedsAttention(update) ? (
        <Text style={styles.note}>
          {hasFailed
            ? t('Recovery restores the last saved workspace. Unsaved work may be lost.')
            : t('Recovery is unavailable until the previous operation has stopped.')}
        </Text>
      ) : (
        <Stages update={update} />
      )}
      {error !== undefined && <AlertText style={styles.error}>{failure}</AlertText>}
      {hasFailed && (
        <NativeActionButton
          label={t('Recover computer')}
          busy={busy}
          onPress={() => run(() => computerUpdates.start(botId, 'recover'), failure)}
        />
      )}
      <NativeActionButton
        label={hasFailed ? t('Dismiss') : t('Continue in Background')}
        prominence="secondary"
        fill
        onPress={() => (hasFailed ? run(() => computerUpdates.dismiss(id), failure) : close())}
      />
    </View>
  );
}

function Stages({ update }: { update: ComputerUpdate }) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  // The list depends on the action, so positions must be compared within this list and not across
  // actions.
  const stages = computerUpdateStages(update.action);
  // Stages before this index get a check mark, the one at it a spinner, and later ones an empty
  // circle. With index 1 of four stages, that is one check mark, one spinner and two circles. A
  // stage that isn't in the list gives -1, and all of them appear as still to come.
  const current = stages.indexOf(update.stage);
  return stages.map((stage, index) => (
    <View
      key={stage}
      // Android only announces changes of native views.
      collapsable={false}
      aria-live={index === current ? 'polite' : undefined}
      style={styles.stage}
    >
      {index === current ? (
        <ActivityIndicator size="small" color={tokens.foreground} style={styles.stageIcon} />
      ) : (
        <NativeSymbol
          android={index < current ? 'checkmark-circle' : 'ellipse-outline'}
          size={20}
          color={tokens.mutedForeground}
        />
      )}
      <Text style={[styles.stageLabel, index === current && styles.currentStage]}>
        {stageLabels(t)[stage]}
      </Text>
    </View>
  ));
}

/**
 * The container of the pills spans the width of the screen, so it uses 'box-none' to let touches
 * beside the pills reach the screen below. The icon style matches the symbol size of 20, which
 * keeps the labels aligned when a spinner turns into a check mark.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    pills: {
      position: 'absolute',
      left: 16,
      right: 16,
      alignItems: 'center',
      gap: 8,
      pointerEvents: 'box-none',
    },
    pill: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      maxWidth: '100%',
      paddingVertical: 8,
      paddingHorizontal: 16,
      borderRadius: 24,
      borderWidth: StyleSheet.hairlineWidth,
      borderColor: tokens.border,
      backgroundColor: tokens.card,
      boxShadow: '0 2px 8px rgba(0, 0, 0, 0.16)',
      overflow: 'hidden',
    },
    pillTexts: { flexShrink: 1 },
    pillTitle: {
      ...typeScale.secondary,
      fontWeight: fontWeight.semibold,
      color: tokens.foreground,
    },
    pillStage: { ...typeScale.footnote, color: tokens.mutedForeground },
    details: { padding: 20, gap: 16 },
    title: { ...typeScale.headline, color: tokens.foreground },
    note: { ...typeScale.secondary, color: tokens.mutedForeground },
    error: { ...typeScale.secondary, color: tokens.destructive },
    stage: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    stageIcon: { width: 20, height: 20 },
    stageLabel: { ...typeScale.body, color: tokens.mutedForeground },
    currentStage: { color: tokens.foreground },
  });
