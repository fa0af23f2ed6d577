import { fontWeight } from '@wemblix/client/appearance';
import type { Conversation } from '@wemblix/client/chats';
import { Component, type ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { forgetSavedCopies } from '../chats/savedChats';
import { endFirstInbox } from '../inbox/firstInbox';
import { reportMobileError } from '../monitoring/errorReports';
import { queryClient } from '../server/queryCache';
import { hideSplash } from './startSteps';

interface AppErrorBoundaryProps {
  children: ReactNode;
  /** Rendered after an error; by default a text with a button to try again. */
  fallback?: ReactNode;
  /** Route parameters of the screen, to find the saved copy of its conversation. */
  params?: Conversation;
  /** Called before the retry. */
  onTryAgain?: () => void;
}

/** Error boundary of the app and of each screen. */
export class AppErrorBoundary extends Component<AppErrorBoundaryProps> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown) {
    reportMobileError(error, 'react.render');
    // Saved data that can't be rendered would fail on every retry while the server is unreachable.
    const { botId, groupId } = this.props.params ?? {};
    forgetSavedCopies(botId || groupId ? { botId, groupId } : undefined);
    void hideSplash();
    endFirstInbox();
  }

  override render() {
    const tryAgain = () => {
      // A cached response may have caused the error. Mounted screens keep theirs.
      queryClient.removeQueries({ predicate: (query) => query.getObserversCount() === 0 });
      this.props.onTryAgain?.();
      this.setState({ failed: false });
    };
    const { children, fallback = <TryAgain onPress={tryAgain} /> } = this.props;
    return this.state.failed ? fallback : children;
  }
}

/** Uses no controls of the app, since they may have caused the error. */
function TryAgain({ onPress }: { onPress: () => void }) {
  const { t } = useI18n();
  const tokens = useMobileTokens();
  return (
    <View style={[styles.page, { backgroundColor: tokens.background }]}>
      <Pressable
        role="button"
        onPress={onPress}
        style={({ pressed }) => [
          styles.button,
          { backgroundColor: tokens.primary, opacity: pressed ? 0.7 : 1 },
        ]}
      >
        <Text style={[styles.label, { color: tokens.primaryForeground }]}>{t('Try again')}</Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  button: { borderRadius: 12, paddingHorizontal: 20, paddingVertical: 12 },
  label: { fontSize: 15, fontWeight: fontWeight.semibold },
});
