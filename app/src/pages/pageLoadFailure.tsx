/*
 * Explains why pages could not be loaded and offers another attempt if that makes sense.
 * `pageLoadProblem` sorts the error, which selects the text and decides whether the button
 * appears.
 */
import { pageLoadProblem } from '@wemblix/client/pages';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { AlertText } from '../ui/alertText';
import { useBusyAction } from '../ui/busyAction';

interface PageLoadFailureProps {
  error: unknown;
  /**
   * Message for errors other than a lost connection. It also serves for a missing page if `gone`
   * isn't set.
   */
  fallback: string;
  /** Message for a page that no longer exists. It has no "Try again" button. */
  gone?: string;
  onRetry: () => Promise<void>;
}

/** Shown instead of pages that could not be loaded. */
export function PageLoadFailure({ error, fallback, gone, onRetry }: PageLoadFailureProps) {
  const { t } = useI18n();
  const { native } = useTheme();
  // `busy` is passed to the button, which shows that a retry is still running.
  const { busy, run } = useBusyAction();
  const problem = pageLoadProblem(error);
  // Without a `gone` text, a missing page is treated like other errors and keeps its button.
  const isGone = problem === 'gone' && gone !== undefined;
  const text = problem === 'offline' ? t('Could not reach the server') : fallback;
  return (
    <View style={styles.block}>
      <AlertText style={[styles.text, { color: native.secondaryLabel }]}>
        {isGone ? gone : text}
      </AlertText>
      {!isGone && (
        <NativeActionButton
          label={t('Try again')}
          prominence="secondary"
          busy={busy}
          onPress={() => void run(onRetry)}
          style={styles.button}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 16, padding: 24 },
  text: { fontSize: 16, textAlign: 'center' },
  button: { alignSelf: 'center' },
});
