/*
 * Shows a bot's avatar and name with a short text about what it is doing. The activity comes from
 * a store outside React and is refined by whether a reply is being streamed. Reachability then
 * decides between that activity and a connection error, since old activity says nothing about a
 * bot that cannot be reached.
 */
import { fontWeight } from '@wemblix/client/appearance';
import { type LogoAvatarActivity, mobileLogoAvatarActivity } from '@wemblix/client/avatars';
import type { MessageKey } from '@wemblix/i18n';
import { useSyncExternalStore } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useMobileTokens, useThemedStyles } from '../../appearance/theme';
import { BotAvatar } from '../../avatars/botAvatar';
import { useServerReachable } from '../../server/reachability';

interface ActivityStripProps {
  bot: { id: string; name: string; color: string; avatarSet?: string | null };
  /** Status of the bot's run. */
  status?: string | null;
  /** True while the bot is writing its reply. */
  composing: boolean;
  /** The bot's own description of its activity. */
  line?: string;
  /** True if no model is configured. */
  needsModel?: boolean;
  /** True if a notice above already shows the error. */
  isErrorShown?: boolean;
}

/**
 * Typed as a full record, so a new activity without a label fails the type check. The texts are
 * translation keys and are translated when shown.
 */
const LABELS: Record<LogoAvatarActivity, MessageKey> = {
  idle: 'Online and active',
  reading: 'Studying and reading…',
  writing: 'Writing reply…',
  thinking: 'Investigating and thinking…',
  computer: 'Using computer…',
  working: 'Working on your task…',
  waiting: 'Waiting for your input…',
  error: 'Ready to retry',
};

/** Shows the bot's activity above the composer. */
export function ActivityStrip(props: ActivityStripProps) {
  const { bot, status, composing, line, needsModel, isErrorShown } = props;
  const { t } = useI18n();
  const tokens = useMobileTokens();
  const styles = useThemedStyles(createStyles);
  // Renders again when the store reports a change. The run's status is passed along with the bot's
  // ID, so the result also follows new properties.
  const known = useSyncExternalStore(mobileLogoAvatarActivity.subscribe, () =>
    mobileLogoAvatarActivity.getActivity(bot.id, status),
  );
  // The streamed reply is more up to date than the events.
  const isWriting = composing && (known === 'working' || known === 'idle');
  // Only 'working' and 'idle' give way to 'writing'. With `composing` set, 'working' becomes
  // 'writing', while 'thinking' or 'waiting' stays, being more specific.
  const activity = isWriting ? 'writing' : known;
  // Decides only whether the text is emphasized. The dot is shown for an idle bot and after an
  // error as well.
  const isActive = activity !== 'idle' && activity !== 'error';
  const isReachable = useServerReachable();
  // Hides dot and text for an idle bot without a model. If the bot has described its activity in
  // `line`, or is doing something, that is still shown.
  const cannotWork = needsModel && activity === 'idle' && !line;
  // The two conditions below cannot both hold. If the server is unreachable and a notice above
  // already says so, just the avatar and the name remain.
  return (
    <View accessible testID="wemblet-live-activity" style={styles.strip}>
      <View aria-hidden>
        <BotAvatar
          color={bot.color}
          avatarSet={bot.avatarSet}
          identity={bot.id}
          status={status}
          activity={activity}
          size={24}
          motion="live"
        />
      </View>
      <Text numberOfLines={1} style={styles.name}>
        {bot.name}
      </Text>
      {!isReachable && !isErrorShown && (
        // The activity is unknown while disconnected.
        <Text numberOfLines={1} style={styles.label}>
          {t('Could not reach the server')}
        </Text>
      )}
      {isReachable && !cannotWork && (
        <>
          <View
            style={[
              styles.dot,
              { backgroundColor: activity === 'error' ? tokens.destructive : tokens.workingDot },
            ]}
          />
          <Text numberOfLines={1} style={[styles.label, isActive && styles.active]}>
            {line || t(LABELS[activity])}
          </Text>
        </>
      )}
    </View>
  );
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    strip: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      marginTop: 6,
      marginBottom: 6,
      paddingHorizontal: 12,
      paddingVertical: 6,
      borderRadius: 999,
      borderWidth: 1,
      borderColor: tokens.border,
      backgroundColor: tokens.card,
    },
    // Leaves room for the activity if the name is long.
    name: {
      flexShrink: 0,
      maxWidth: '55%',
      fontSize: 13,
      fontWeight: '700',
      color: tokens.foreground,
    },
    dot: { width: 7, height: 7, borderRadius: 4 },
    label: { flexShrink: 1, fontSize: 12.5, color: tokens.mutedForeground },
    active: { fontWeight: fontWeight.medium, color: tokens.foreground },
  });
