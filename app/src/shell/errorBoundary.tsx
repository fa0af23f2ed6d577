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
  /** What is drawn in place of what failed; a way to try again where nothing is said. */
  fallback?: ReactNode;
  /** Of the screen, where it is one: they may name a conversation. */
  params?: Conversation;
  /** Before the next try. */
  onTryAgain?: () => void;
}

/** Stands in for the app, or for one of its screens, when drawing it fails. */
export class AppErrorBoundary extends Component<AppErrorBoundaryProps> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown) {
    reportMobileError(error, 'react.render');
    // A copy that can't be drawn would fail again at every try, as long as the server is away.
    const { botId, groupId } = this.props.params ?? {};
    forgetSavedCopies(botId || groupId ? { botId, groupId } : undefined);
    void hideSplash();
    endFirstInbox();
  }

  override render() {
    const tryAgain = () => {
      // The cached response may be what can't be rendered. Mounted screens keep theirs.
      queryClient.removeQueries({ predicate: (query) => query.getObserversCount() === 0 });
      this.props.onTryAgain?.();
      this.setState({ failed: false });
    };
    const { children, fallback = <TryAgain onPress={tryAgain} /> } = this.props;
    return this.state.failed ? fallback : children;
  }
}

/** Made of the plainest parts: the app's own controls may be what has failed. */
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
