/*
 * Shows errors inside a thread as a warning card and has them read aloud. The card puts a short
 * headline beside the symbol and, if there is more to say, a body with the full text, the reset
 * date and buttons. The notice for failed fetches chooses a text and hands it to the same card as
 * a plain error, so it has no body.
 */
import { fontWeight } from '@wemblix/client/appearance';
import { resetDay } from '@wemblix/client/runs';
import { dateLocaleForUi } from '@wemblix/i18n';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTextScale } from '../appearance/systemTextScale';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { useSaidAloud } from '../platform/announce';
import { NativeSymbol } from '../ui/symbol';
import { type ErrorAction, RunErrorAction, RunErrorTextAction } from './runErrorActions';

interface ThreadErrorNoticeProps {
  error?: string | null;
  /** Short version of the error, shown first. */
  summary?: string | null;
  /** When a usage limit will be reset, in milliseconds since the epoch. */
  resetAt?: number | null;
  /**
   * Takes effect only together with a summary; without one, the button is not shown.
   */
  onDetails?: () => void;
  /** A button that helps to solve the problem. */
  action?: ErrorAction;
}

const SYMBOL_SIZE = 15;
const SYMBOL_WIDTH = 18;
/**
 * Space between symbol and headline. The body is indented by the scaled symbol width plus this
 * gap, so that its text starts below the headline: 18 + 8 = 26 at scale 1, and 36 + 8 = 44 at
 * scale 2. The gap itself does not scale, in the header or in the indent.
 */
const GAP = 8;

export function ThreadErrorNotice(props: ThreadErrorNoticeProps) {
  const { error, summary, resetAt, onDetails, action } = props;
  const { t, locale } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  const scale = useTextScale();
  const resets =
    resetAt && t('Resets {date}.', { date: resetDay(resetAt, dateLocaleForUi(locale)) });
  // A missing or empty summary makes the error itself the headline. The next two values then stay
  // undefined, so the same text is not repeated in the body and no details are offered for it.
  const headline = summary || error;
  const more = summary ? error : undefined;
  const details = summary ? onDetails : undefined;
  // Must stay above the early return, because hooks have to run in each render. The spoken text
  // has the same lines as the card, without the missing ones; button labels are not part of it.
  useSaidAloud(headline && [headline, more, resets].filter(Boolean).join('\n'));
  if (!headline) return null;
  return (
    <View role="alert" importantForAccessibility="no" style={styles.card}>
      <View style={styles.head}>
        <View style={{ width: SYMBOL_WIDTH * scale, paddingTop: 2.5 * scale }}>
          <NativeSymbol android="warning" size={SYMBOL_SIZE * scale} color={tokens.warning} />
        </View>
        <Text style={styles.headline}>{headline}</Text>
      </View>
      {(more || resets || action || details) && (
        <View style={[styles.body, { paddingStart: SYMBOL_WIDTH * scale + GAP }]}>
          {more && <Text style={styles.text}>{more}</Text>}
          {resets && <Text style={styles.text}>{resets}</Text>}
          {action && <RunErrorAction {...action} />}
          {details && <RunErrorTextAction label={t('Details')} onPress={details} />}
        </View>
      )}
    </View>
  );
}

interface ThreadFetchErrorNoticeProps {
  error?: string | null;
  showingSaved: boolean;
}

export function ThreadFetchErrorNotice({ error, showingSaved }: ThreadFetchErrorNoticeProps) {
  const { t } = useI18n();
  if (!error) return null;
  // With saved messages on screen, the fixed sentence replaces the actual error, which is then not
  // shown.
  const text = showingSaved ? t("Couldn't refresh — showing the last loaded messages.") : error;
  return (
    <View style={{ paddingBottom: 24 }}>
      <ThreadErrorNotice error={text} />
    </View>
  );
}

const createStyles = ({ tokens, native }: Theme) =>
  StyleSheet.create({
    card: { marginTop: 12, padding: 16, gap: 6, borderRadius: 18, backgroundColor: native.fill },
    head: { flexDirection: 'row', alignItems: 'flex-start', gap: GAP },
    headline: {
      flex: 1,
      fontSize: 15,
      lineHeight: 20,
      fontWeight: fontWeight.semibold,
      color: tokens.foreground,
    },
    body: { gap: 12 },
    text: { fontSize: 14, color: tokens.mutedForeground },
  });
