/*
 * Shows one page full screen, with floating buttons to close and share it. A single server read
 * fetches the page and then builds its HTML document, so both arrive together and go to `LivePage`
 * as props. Until then the screen shows a spinner, or a failure with a retry if the read went
 * wrong.
 */
import { webTokensForAppearance } from '@wemblix/client/appearance';
import { pageChat } from '@wemblix/client/pages';
import { router, useLocalSearchParams } from 'expo-router';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useCoveredBottom } from '../appearance/coveredBottom';
import { useSideInsets } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { useResolvedAppearance, useTheme } from '../appearance/theme';
import { useServerRead } from '../server/serverRead';
import { currentApiBase } from '../session/serverAddress';
import { GlassIconButton, HEADER_CONTROL_SIZE } from '../ui/glass';
import { useLeaveScreen } from '../ui/leaveScreen';
import type { SymbolName } from '../ui/symbol';
import { LivePage } from './livePage';
import { PageLoadFailure } from './pageLoadFailure';
import { getLatestPage } from './pageReads';
import { pageDocument } from './pageRuntime';

export function PageScreen() {
  const { pageId } = useLocalSearchParams<{ pageId: string }>();
  const { t } = useI18n();
  const { top } = useSafeAreaInsets();
  const sides = useSideInsets();
  const paddingBottom = useCoveredBottom();
  const leave = useLeaveScreen();
  // Both the surrounding view and `LivePage` get this color, so the areas of the insets match the
  // page.
  const { background } = webTokensForAppearance(useResolvedAppearance());
  const { data: opened, cause, reload } = usePageToOpen(pageId);
  // `opened` is tested before `cause`, so a loaded page stays on screen even if an error is set as
  // well. The buttons come last to lie above the content. Close is there in all three states,
  // Share only once the page has loaded.
  return (
    <View style={[styles.fill, { backgroundColor: background }]}>
      {opened ? (
        <View
          style={[styles.fill, sides, { paddingTop: top + HEADER_CONTROL_SIZE, paddingBottom }]}
        >
          <LivePage {...opened} background={background} />
        </View>
      ) : cause ? (
        <PageLoadFailure
          error={cause}
          fallback={t('Could not load this page.')}
          gone={t("This page isn't available")}
          onRetry={reload}
        />
      ) : (
        <ActivityIndicator style={styles.fill} />
      )}
      <View style={[styles.buttons, sides, { top: top + 6 }]}>
        <FloatingButton android="close" label={t('Close')} onPress={leave} />
        {opened && (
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

/**
 * Loads the latest version of the page, for the current theme. Never refetches it, because that
 * would discard the user's input.
 */
function usePageToOpen(pageId: string) {
  const appearance = useResolvedAppearance();
  const errorTitle = useI18n().t("This page couldn't be shown.");
  // The key names what the document depends on besides the page itself. Switching from light to
  // dark, for example, changes `appearance` and with it the key, so a document with the new colors
  // is built.
  return useServerRead(
    ['openPage', pageId, appearance, errorTitle],
    async () => {
      // Has to finish before the document is built, which needs the page's code and whether it has
      // a chat to reply to.
      const page = await getLatestPage(pageId, { refresh: true });
      const html = await pageDocument(currentApiBase(), page.code, appearance, errorTitle, {
        reply: pageChat(page) !== undefined,
      });
      return { page, html };
    },
    { isKept: false, isStillNew: () => true },
  );
}

interface FloatingButtonProps {
  android: SymbolName;
  label: string;
  onPress: () => void;
}

/**
 * Its size is the same constant that `PageScreen` adds to the top padding, so the content makes
 * room for the buttons when that constant changes.
 */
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

/**
 * `box-none` lets touches between the two buttons reach the page below, since the row spans nearly
 * the full width.
 */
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
