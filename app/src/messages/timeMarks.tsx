/*
 * Draws the time marks of a conversation: a heading between messages, a divider before unread ones
 * and a small time below a message. Times are formatted in the locale of the interface language,
 * and colors come from the theme, except that the timestamp gets its color from its caller. Marks
 * without a time to show render nothing.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { formatMessageTime, formatTimeSeparator } from '@wemblix/client/thread';
import { dateLocaleForUi } from '@wemblix/i18n';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { useTimeZone, useToday } from '../platform/today';

/** The time above a message after a pause or on another day. */
export function TimeSeparator({ createdAt }: { createdAt?: string }) {
  const { t, locale } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Hooks must run in the same order on each render, so this one comes before the return for a
  // missing createdAt. The value decides between the labels for today and yesterday and a date.
  const today = useToday();
  if (!createdAt) return null;
  const labels = { today: t('Today'), yesterday: t('Yesterday') };
  return (
    <Text role="heading" selectable={false} style={styles.separator}>
      {formatTimeSeparator(createdAt, dateLocaleForUi(locale), labels, today)}
    </Text>
  );
}

/** Marks the first unread message. */
export function UnreadDivider({ afterSeparator }: { afterSeparator?: boolean }) {
  // The divider is one accessible element with its own label, so a screen reader says that label
  // instead of the short visible word. After a separator the top margin drops from 14 to 0, as the
  // separator already has 12 below it.
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  return (
    <View
      accessible
      aria-label={t('New messages')}
      style={[styles.divider, afterSeparator && styles.afterSeparator]}
    >
      <View style={styles.line} />
      <Text selectable={false} style={styles.new}>
        {t('New')}
      </Text>
      <View style={styles.line} />
    </View>
  );
}

interface MessageTimestampProps {
  createdAt?: string;
  color: string;
  /** Hides the time from screen readers, since the label of the message contains it. */
  isSaid?: boolean;
}

/** The time below a message. */
export function MessageTimestamp({ createdAt, color, isSaid }: MessageTimestampProps) {
  // The text depends on the time zone, which the compiler can't track.
  'use no memo';
  // Called for its effect on rendering, not for its value. If the text were memoized by createdAt
  // and locale alone, it would keep the old hour after a change of time zone.
  useTimeZone();
  const { locale } = useI18n();
  const time = formatMessageTime(createdAt, dateLocaleForUi(locale));
  return time ? (
    <Text aria-hidden={isSaid} selectable={false} style={[timestamp, { color }]}>
      {time}
    </Text>
  ) : null;
}

const timestamp = {
  ...typeScale.caption,
  fontVariant: ['tabular-nums' as const],
  alignSelf: 'flex-end' as const,
  marginTop: 3,
};

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    separator: {
      ...typeScale.caption,
      marginVertical: 12,
      textAlign: 'center',
      color: tokens.faintForeground,
    },
    divider: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      marginTop: 14,
      marginBottom: 8,
    },
    afterSeparator: { marginTop: 0 },
    line: { flex: 1, height: 1, opacity: 0.5, backgroundColor: tokens.unread },
    new: {
      ...typeScale.footnote,
      fontWeight: fontWeight.semibold,
      letterSpacing: 0.5,
      textTransform: 'uppercase',
      color: tokens.unread,
    },
  });
