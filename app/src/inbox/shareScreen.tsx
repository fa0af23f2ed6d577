/*
 * Shows what was shared above a list of chats, and passes it to the bot that the user picks. The
 * screen follows the share in an outside store: as soon as that has none, `Leave` takes the place
 * of the preview and navigates away. The close button and the back button therefore only cancel
 * the share. A choice instead assigns the share to the bot first, then goes home and on to its
 * chat.
 */
import { chatRoute, type InboxBot } from '@wemblix/client/inbox';
import { Image } from 'expo-image';
import { useIsFocused, useNavigation } from 'expo-router';
import { useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { BackHandler, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import {
  assignIncomingShare,
  cancelIncomingShare,
  getIncomingShare,
  hasIncomingShare,
  type IncomingShare,
  sharePreview,
  subscribeIncomingShare,
} from '../attachments/incomingShare';
import { LEAVING, useBusyAction } from '../ui/busyAction';
import { GlassIconButton } from '../ui/glass';
import { returnHome, useLeaveScreen } from '../ui/leaveScreen';
import { NativeSymbol } from '../ui/symbol';
import { hasUnsavedWork, mayLeaveScreens } from '../ui/unsavedWork';
import { HomeSession } from './homeScreen';

/** Asks which bot receives shared content, and opens its chat. */
export function ShareRoute() {
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  const { top } = useSafeAreaInsets();
  const navigation = useNavigation();
  const share = useSyncExternalStore(subscribeIncomingShare, getIncomingShare);
  const { run } = useBusyAction();

  // A boolean, so that the effect below depends on whether there is a share and doesn't subscribe
  // again when one share replaces another.
  const isWaiting = share !== null;
  useEffect(() => {
    if (!isWaiting) return;
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      // The screen stays mounted below other screens. Returning false there leaves the back button
      // to them; otherwise it would discard the share while a chat above is open.
      if (!navigation.isFocused()) return false;
      cancelIncomingShare();
      // Marks the press as handled. Without it the default back navigation would run as well, on
      // top of the one by `Leave`.
      return true;
    });
    return () => subscription.remove();
  }, [navigation, isWaiting]);

  const choose = (bot: InboxBot) =>
    run(async () => {
      // The share may expire during the question.
      if (!(await mayLeaveScreens()) || !navigation.isFocused() || !hasIncomingShare()) return;
      // Comes before the navigation, so that the share already belongs to the bot when its chat
      // opens.
      assignIncomingShare(bot.id);
      returnHome(chatRoute({ kind: 'bot', bot }));
      return LEAVING;
    });
  return (
    <View style={[styles.page, { paddingTop: top + 8 }]}>
      <View style={styles.header}>
        <GlassIconButton
          android="close"
          accessibilityLabel={t('Close')}
          size={44}
          iconSize={22}
          color={native.label}
          onPress={cancelIncomingShare}
        />
        <Text role="heading" style={styles.title}>
          {t('Share to')}
        </Text>
      </View>
      {share ? <SharePreviewCard share={share} /> : <Leave />}
      <HomeSession onShareSelect={choose} />
    </View>
  );
}

/** Returns to the inbox, or to a screen with unsaved changes. */
function Leave() {
  // While a chat is open above this screen, leaving would close that chat too. So it waits until
  // the user comes back here.
  const isFocused = useIsFocused();
  const goBack = useLeaveScreen();
  // As an effect event it sees the current `goBack` without being a dependency, so the effect runs
  // for a change of focus and not for each render. Unsaved work decides at that moment: going home
  // would close the screen that holds it, while going back reveals it.
  const leave = useEffectEvent(() => (hasUnsavedWork() ? goBack() : returnHome()));
  useEffect(() => {
    if (isFocused) leave();
  }, [isFocused]);
  return null;
}

/**
 * Text, images and files are independent parts, and a share may show several of them. Images
 * beyond the displayed ones become a number: with three left over, the line ends in "+3". Files
 * show a name if the preview provides one, otherwise their count.
 */
function SharePreviewCard({ share }: { share: IncomingShare }) {
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  const { text, images, extraImages, fileCount, fileName } = sharePreview(share);
  return (
    <View style={styles.preview}>
      {Boolean(text) && (
        <Text numberOfLines={2} style={styles.text}>
          {text}
        </Text>
      )}
      {images.length > 0 && (
        <View style={styles.line}>
          {images.map(({ uri }) => (
            <Image key={uri} source={uri} style={styles.thumbnail} />
          ))}
          {extraImages > 0 && <Text style={styles.text}>{`+${extraImages}`}</Text>}
        </View>
      )}
      {fileCount > 0 && (
        <View style={styles.line}>
          <NativeSymbol android="document-outline" color={native.secondaryLabel} />
          <Text numberOfLines={1} style={styles.text}>
            {fileName ?? t('{count} files', { count: fileCount })}
          </Text>
        </View>
      )}
    </View>
  );
}

/**
 * `text` may shrink, so a long file name is cut off within its line and leaves room for the icon.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    page: { flex: 1, backgroundColor: native.page },
    header: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingHorizontal: 8 },
    title: { fontSize: 20, fontWeight: '600', color: native.label },
    preview: {
      gap: 8,
      marginHorizontal: 16,
      marginVertical: 8,
      padding: 12,
      borderRadius: 12,
      backgroundColor: native.fill,
    },
    line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    text: { flexShrink: 1, fontSize: 15, lineHeight: 20, color: native.label },
    thumbnail: { width: 48, height: 48, borderRadius: 8 },
  });
