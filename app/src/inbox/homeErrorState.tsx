/*
 * Fills the place of the chat list when nothing could be loaded, with an icon, a title, an
 * optional detail and either a spinner or one button. The kind of failure drives all of it: it
 * selects the entry in the table, decides whether the message is shown, and picks the callback of
 * the button. No state is kept here: the caller supplies `loading` and does the retry or sign-in.
 */
import type { LoadFailureKind } from '@wemblix/client/server';
import type { MessageKey } from '@wemblix/i18n';
import { ActivityIndicator, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme, useThemedStyles } from '../appearance/theme';
import { useSaidAloud } from '../platform/announce';
import { NativeActionButton } from '../ui/actionButton';
import { NativeSymbol, type SymbolName } from '../ui/symbol';
import { createHomeStyles } from './homeStyles';

interface HomeErrorStateProps {
  kind: LoadFailureKind;
  message: string;
  /** A retry is pending. */
  loading: boolean;
  onRetry: () => void;
  onSignIn: () => void;
}

/**
 * Typed as a full `Record`, so a new failure kind doesn't compile without an entry. Titles are
 * message keys, which are translated when the component renders.
 */
const FAILURES: Record<LoadFailureKind, { title: MessageKey; icon: SymbolName }> = {
  offline: { title: 'Could not reach the server', icon: 'cloud-offline-outline' },
  session: { title: 'Your session expired', icon: 'person-circle-outline' },
  server: { title: 'The server had a problem', icon: 'cloud-outline' },
  other: { title: 'Could not load chats', icon: 'alert-circle-outline' },
};

/** Replaces the list if no chats could be loaded. */
export function HomeErrorState(props: HomeErrorStateProps) {
  const { kind, message, loading, onRetry, onSignIn } = props;
  const { t } = useI18n();
  const { appearance, native } = useTheme();
  const styles = useThemedStyles(createHomeStyles);
  const title = t(FAILURES[kind].title);
  // The titles of the other kinds already name the cause, so only 'other' shows the message. A
  // message equal to the translated title is dropped, to avoid the same sentence twice.
  const detail = kind === 'other' && message !== title ? message : undefined;
  useSaidAloud([title, detail].filter(Boolean).join('\n'));
  return (
    <View role="alert" importantForAccessibility="no" style={styles.errorState}>
      <View style={styles.errorIcon}>
        <NativeSymbol
          android={FAILURES[kind].icon}
          size={40}
          color={appearance === 'dark' ? native.label : native.secondaryLabel}
        />
      </View>
      <Text style={styles.errorTitle}>{title}</Text>
      {detail && <Text style={styles.errorDetail}>{detail}</Text>}
      {loading ? (
        <ActivityIndicator color={native.secondaryLabel} />
      ) : (
        <ErrorAction kind={kind} onRetry={onRetry} onSignIn={onSignIn} />
      )}
    </View>
  );
}

/** Server errors are retried automatically. */
function ErrorAction({
  kind,
  onRetry,
  onSignIn,
}: Pick<HomeErrorStateProps, 'kind' | 'onRetry' | 'onSignIn'>) {
  const { t } = useI18n();
  if (kind === 'server') return null;
  const props = { style: { alignSelf: 'center' } } as const;
  // A retry can't renew an expired session, so that kind gets the sign-in button. What remains
  // here is 'offline' and 'other'.
  return kind === 'session' ? (
    <NativeActionButton label={t('Sign in')} fill={false} onPress={onSignIn} {...props} />
  ) : (
    <NativeActionButton
      label={t('Try again')}
      prominence="secondary"
      size="compact"
      onPress={onRetry}
      {...props}
    />
  );
}
