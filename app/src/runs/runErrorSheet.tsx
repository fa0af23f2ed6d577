/*
 * Explains a failed run in a sheet: a short summary, an account of what happened, an optional
 * button, and technical details that can be expanded. The raw error text controls it all. It opens
 * the sheet, is turned into the localized summary, marks which error is expanded, and is what the
 * copy button puts on the clipboard.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import {
  parseRunDiagnostic,
  runErrorHasDiagnostics,
  runErrorWhatHappened,
} from '@wemblix/client/runs';
import { dateLocaleForUi } from '@wemblix/i18n';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { copyText } from '../platform/clipboard';
import { NativeSheet, SheetCloseButton } from '../ui/sheet';
import { NativeSymbol } from '../ui/symbol';
import { useNow } from '../ui/useNow';
import { type ErrorAction, RunErrorAction, RunErrorTextAction } from './runErrorActions';
import { useRunError } from './runErrorReading';

interface RunErrorSheetProps {
  /** Error text of the run; the sheet is closed without it. */
  details: string | null | undefined;
  /** When the run has ended. */
  endedAt?: number;
  /**
   * The sheet does not close itself: the parent has to clear `details` in response.
   */
  onClose: () => void;
  /** A button that helps to solve the problem. */
  action?: ErrorAction;
}

/** Explains a run's error, with the provider's original message. */
export function RunErrorSheet({ details, endedAt, onClose, action }: RunErrorSheetProps) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  // The reset date is left out of the summary because the technical details list it in a row of
  // its own.
  const error = useRunError(details, { endedAt, withResetDate: false });
  /** The error whose details are expanded. */
  const [expanded, setExpanded] = useState<string>();
  // Stands after the hooks, so the component keeps its state while the sheet is closed.
  if (!error || !details) return null;

  // Comparing texts instead of storing a boolean makes a different error start collapsed, with no
  // reset needed. The same text opened again is still expanded if the component has stayed
  // mounted.
  const isExpanded = expanded === details;
  // Without diagnostics, only the summary and a given action are shown; the account, the toggle
  // and the details are all left out.
  const hasDiagnostics = runErrorHasDiagnostics(error);
  return (
    <NativeSheet label={error.summary} onClose={onClose}>
      <View style={styles.content}>
        <View style={styles.head}>
          <View style={styles.symbol}>
            <NativeSymbol android="warning" color={tokens.warning} />
          </View>
          <Text role="heading" style={styles.summary}>
            {error.summary}
          </Text>
          <SheetCloseButton onPress={onClose} />
        </View>
        {hasDiagnostics && <Text style={styles.account}>{runErrorWhatHappened(t, error)}</Text>}
        {action && <RunErrorAction {...action} />}
        {hasDiagnostics && (
          <RunErrorTextAction
            label={t('Technical details')}
            expanded={isExpanded}
            onPress={() => setExpanded(isExpanded ? undefined : details)}
          />
        )}
        {hasDiagnostics && isExpanded && <Diagnostic text={error.details} copied={details} />}
      </View>
    </NativeSheet>
  );
}

/**
 * The two texts differ: `text` is the normalized part that gets parsed into rows, `copied` is the
 * complete error as the sheet received it.
 */
function Diagnostic({ text, copied }: { text: string; copied: string }) {
  const { t, locale } = useI18n();
  const styles = useThemedStyles(createStyles);
  const now = useNow();
  const { status, message, limit, resets } = parseRunDiagnostic(text, dateLocaleForUi(locale), now);
  // The const assertion keeps each pair a tuple, so that label and value have separate types.
  // Labels also serve as React keys, so no two of them may be translated alike. Rows without a
  // value are skipped: with just a status and a message, two rows remain.
  const facts = [
    [t('Status'), status],
    [t('Provider message'), message],
    [t('Limit'), limit],
    [t('Resets'), resets],
  ] as const;
  return (
    <View style={styles.facts}>
      {facts.map(
        ([label, value]) =>
          value && (
            <View key={label}>
              <Text style={styles.label}>{label}</Text>
              <Text selectable style={styles.value}>
                {value}
              </Text>
            </View>
          ),
      )}
      <RunErrorTextAction label={t('Copy')} onPress={() => void copyText(copied).catch(() => {})} />
    </View>
  );
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    content: { paddingHorizontal: 20, paddingBottom: 24, gap: 16 },
    head: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
    symbol: { paddingTop: 2 },
    summary: {
      ...typeScale.cardTitle,
      flex: 1,
      fontWeight: fontWeight.semibold,
      color: tokens.foreground,
    },
    account: { ...typeScale.secondary, color: tokens.mutedForeground },
    facts: { gap: 12 },
    label: { ...typeScale.footnote, color: tokens.mutedForeground },
    value: { ...typeScale.secondary, color: tokens.foreground },
  });
