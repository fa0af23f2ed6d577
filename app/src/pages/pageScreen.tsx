import { webTokensForAppearance } from '@wemblix/client/appearance';
import { pageChat } from '@wemblix/client/pages';
import type { PageDetail } from '@wemblix/schema/artifacts';
import { router, useLocalSearchParams } from 'expo-router';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { useResolvedAppearance, useTheme } from '../appearance/theme';
import { useServerReturn } from '../server/serverReturn';
import { currentApiBase } from '../session/serverAddress';
import { GlassIconButton, HEADER_CONTROL_SIZE } from '../ui/glass';
import { useLeaveScreen } from '../ui/leaveScreen';
import type { SymbolName } from '../ui/symbol';
import { LivePage } from './livePage';
import { PageLoadFailure } from './pageLoadFailure';
import { getLatestPage } from './pageReads';
import { pageDocument } from './pageRuntime';

/** One page, full screen and at work. */
export function PageScreen() {
  const { pageId } = useLocalSearchParams<{ pageId: string }>();
  const { t } = useI18n();
  const { top } = useSafeAreaInsets();
  const leave = useLeaveScreen();
  const { background } = webTokensForAppearance(useResolvedAppearance());
  const [load, retry] = usePageToOpen(pageId);
  return (
    <View style={[styles.fill, { backgroundColor: background }]}>
      {load.status === 'loading' && <ActivityIndicator style={styles.fill} />}
      {load.status === 'error' && (
        <PageLoadFailure
          error={load.error}
          fallback={t('Could not load this page.')}
          gone={t("This page isn't available")}
          onRetry={retry}
        />
      )}
      {load.status === 'ready' && (
        <View style={[styles.fill, { paddingTop: top + HEADER_CONTROL_SIZE }]}>
          <LivePage page={load.page} html={load.html} background={background} />
        </View>
      )}
      <View style={[styles.buttons, { top: top + 6 }]}>
        <FloatingButton android="close" label={t('Close')} onPress={leave} />
        {load.status === 'ready' && (
          <FloatingButton
            android="share-outline"
            label={t('Share')}
            onPress={() => router.navigate({ pathname: '/page-share', params: { pageId } })}
          />
        )}
      </View>
    </View>
  );
}

type PageLoad =
  | { status: 'loading' }
  | { status: 'ready'; page: PageDetail; html: string }
  | { status: 'error'; error: unknown };

/** The page as it is now, in the colours of the moment. */
function usePageToOpen(pageId: string): [load: PageLoad, retry: () => void] {
  const { t } = useI18n();
  const appearance = useResolvedAppearance();
  const [tries, setTries] = useState(0);
  const [load, setLoad] = useState<PageLoad>({ status: 'loading' });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another try loads anew.
  useEffect(() => {
    let isLate = false;
    const show = (result: PageLoad) => {
      if (!isLate) setLoad(result);
    };
    const open = async () => {
      const page = await getLatestPage(pageId, { refresh: true });
      const errorTitle = t("This page couldn't be shown.");
      const reply = pageChat(page) !== undefined;
      const html = await pageDocument(currentApiBase(), page.code, appearance, errorTitle, {
        reply,
      });
      return { page, html };
    };
    setLoad({ status: 'loading' });
    open().then(
      (opened) => show({ status: 'ready', ...opened }),
      (error) => show({ status: 'error', error }),
    );
    return () => {
      isLate = true;
    };
  }, [pageId, appearance, t, tries]);
  const retry = () => setTries(tries + 1);
  useServerReturn(() => {
    if (load.status === 'error') retry();
  });
  return [load, retry];
}

interface FloatingButtonProps {
  android: SymbolName;
  label: string;
  onPress: () => void;
}

function FloatingButton({ android, label, onPress }: FloatingButtonProps) {
  const { tokens } = useTheme();
  return (
    <GlassIconButton
      android={android}
      accessibilityLabel={label}
      size={HEADER_CONTROL_SIZE}
      iconSize={20}
      color={tokens.foreground}
      fallbackStyle={{ borderWidth: 1, borderColor: tokens.border, backgroundColor: tokens.card }}
      onPress={onPress}
    />
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  buttons: {
    position: 'absolute',
    left: 12,
    right: 12,
    flexDirection: 'row',
    justifyContent: 'space-between',
    pointerEvents: 'box-none',
  },
});
