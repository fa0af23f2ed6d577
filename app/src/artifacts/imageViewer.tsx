/*
 * Shows one picture in full screen, with buttons to close and share it. ImageScreen turns the
 * route params into a chat target and an image, and mounts ImageArtifactViewer anew when either
 * changes. The viewer waits for both the downloaded picture and the measured stage before it
 * renders ZoomableImage. The two share dismissY, from which the viewer derives the fading of its
 * header and backdrop. The different ways to close meet in one function that acts once.
 */
import { transparentColor, typeScale } from '@wemblix/client/appearance';
import {
  type ArtifactTarget,
  type ImageSize,
  imageDismissBackdropOpacity,
} from '@wemblix/client/artifacts';
import { useLocalSearchParams } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import {
  ActivityIndicator,
  Keyboard,
  type LayoutChangeEvent,
  StyleSheet,
  Text,
  View,
} from 'react-native';
import { interpolateColor, useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import {
  initialWindowMetrics,
  SafeAreaProvider,
  useSafeAreaInsets,
} from 'react-native-safe-area-context';

import { useSideInsets } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { type Theme, useMobileTokens, useThemedStyles } from '../appearance/theme';
import { useServerRead } from '../server/serverRead';
import { useCoverKeys } from '../ui/coverKeys';
import { showFailure } from '../ui/failureAlert';
import { GlassIconButton } from '../ui/glass';
import { useLeaveScreen } from '../ui/leaveScreen';
import { Animated } from '../ui/libraries';
import { imageArtifactPreview } from './artifactCache';
import { downloadMobileArtifact, useShareSheet } from './shareArtifact';
import { ZoomableImage } from './zoomableImage';

interface ViewedImage {
  artifactId: string;
  name: string;
  mimeType: string;
}

/** Shows a picture in full screen. */
export function ImageScreen() {
  const params = useLocalSearchParams();
  const leave = useLeaveScreen();
  // It stays open as long as the chat is visible behind the transparent background.
  useEffect(() => Keyboard.dismiss(), []);
  // A param can be missing, a string or an array. The wrapping and flat() make these alike: ['a',
  // 'b'] and 'a' both give 'a', and a missing one gives an empty string.
  const text = (name: string) => [params[name]].flat()[0] ?? '';
  const groupId = text('groupId');
  // A group takes precedence. Without one, the bot ID is used even if it is empty.
  const target = groupId ? { groupId } : { botId: text('botId') };
  const image = {
    artifactId: text('artifactId'),
    name: text('name'),
    mimeType: text('mimeType') || 'image/png',
  };
  // The key is the content as JSON, since the two objects are new on each render and can't be
  // compared by identity. A new key resets the damaged flag, the closed flag and the drag
  // position.
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics}>
      <ImageArtifactViewer
        key={JSON.stringify([target, image])}
        threadTarget={target}
        target={image}
        onClose={leave}
      />
    </SafeAreaProvider>
  );
}

interface ImageArtifactViewerProps {
  threadTarget: ArtifactTarget;
  target: ViewedImage;
  onClose: () => void;
}

function ImageArtifactViewer({ threadTarget, target, onClose }: ImageArtifactViewerProps) {
  const { t } = useI18n();
  const { background, foreground } = useMobileTokens();
  const styles = useThemedStyles(createStyles);
  const { top, bottom } = useSafeAreaInsets();
  const sides = useSideInsets();
  const { artifactId, name, mimeType } = target;
  // Size of the stage, undefined until the first layout. The picture can't be fitted before that.
  const [box, setBox] = useState<ImageSize>();
  const [isDamaged, setDamaged] = useState(false);
  // The key repeats the inputs of the download, so a result can't be taken for that of another
  // picture.
  const { data: image, error } = useServerRead(
    ['image', threadTarget, artifactId, mimeType],
    () => imageArtifactPreview(threadTarget, artifactId, mimeType),
    { isKept: false, failure: t('Could not load image') },
  );
  // A failed decode is reported even though the download succeeded. A read error counts only while
  // there is no picture to show.
  const failure = isDamaged ? t('Could not load image') : !image && error;

  // The button, the cover keys and the picture can each ask to close, even in quick succession.
  // The ref changes at once, unlike state, so onClose runs a single time and doesn't leave a
  // second screen.
  const hasClosed = useRef(false);
  const close = () => {
    if (hasClosed.current) return;
    hasClosed.current = true;
    onClose();
  };
  const viewer = useRef<View>(null);
  useCoverKeys(viewer, close);
  const { isDownloading, share } = useShareSheet();
  // Downloading happens inside the callback given to share, and the whole runs within showFailure,
  // which is handed the title for a failure.
  const shareImage = () =>
    void showFailure(
      () => share(() => downloadMobileArtifact(threadTarget, artifactId, name, mimeType)),
      t('Could not share image'),
    );
  const measureStage = ({ nativeEvent }: LayoutChangeEvent) => {
    const { width, height } = nativeEvent.layout;
    // A layout without area gives nothing to fit the picture into, so the last usable size is
    // kept.
    if (width <= 0 || height <= 0) return;
    // Returning the known object for an equal size lets React skip the update, so the picture
    // doesn't get a new box for nothing.
    setBox((known) =>
      known?.width === width && known.height === height ? known : { width, height },
    );
  };

  // A shared value, so the header and the backdrop can follow it without rendering the component
  // again.
  const dismissY = useSharedValue(0);
  const fading = useAnimatedStyle(() => ({ opacity: imageDismissBackdropOpacity(dismissY.get()) }));
  const transparent = transparentColor(background);
  // Fades the colour rather than the opacity of the view, because an opacity here would fade the
  // picture as well. At 1 the background is solid, at 0 it is fully transparent and the chat shows
  // through.
  const backdrop = useAnimatedStyle(() => ({
    backgroundColor: interpolateColor(
      imageDismissBackdropOpacity(dismissY.get()),
      [0, 1],
      [transparent, background],
    ),
  }));

  // A failure replaces the picture, and the spinner stays until both the picture and the stage
  // size are there. The header stays in place in all three cases, so the viewer can be closed
  // while loading.
  return (
    <Animated.View
      ref={viewer}
      style={[styles.viewer, sides, { paddingTop: top, paddingBottom: bottom }, backdrop]}
    >
      <Animated.View style={[styles.header, fading]}>
        <GlassIconButton
          android="close"
          accessibilityLabel={t('Close image')}
          iconSize={24}
          color={foreground}
          onPress={close}
        />
        <GlassIconButton
          android="share-social-outline"
          accessibilityLabel={t('Share {name}', { name })}
          iconSize={22}
          color={foreground}
          busy={isDownloading}
          onPress={shareImage}
        />
      </Animated.View>
      <View style={styles.stage} onLayout={measureStage}>
        {failure ? (
          <Text style={styles.failure}>{failure}</Text>
        ) : image && box ? (
          <ZoomableImage
            uri={image.uri}
            name={name}
            size={image.size}
            box={box}
            dismissY={dismissY}
            onClose={close}
            onError={() => setDamaged(true)}
          />
        ) : (
          <ActivityIndicator accessibilityLabel={t('Loading image…')} color={foreground} />
        )}
      </View>
    </Animated.View>
  );
}

/**
 * The stage clips its content, so an enlarged picture doesn't cover the header.
 */
const createStyles = ({ tokens, native }: Theme) =>
  StyleSheet.create({
    viewer: { flex: 1 },
    header: {
      height: 54,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      paddingHorizontal: 12,
      borderBottomWidth: StyleSheet.hairlineWidth,
      borderColor: tokens.border,
    },
    stage: { flex: 1, alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
    failure: {
      ...typeScale.secondary,
      padding: 24,
      textAlign: 'center',
      color: native.secondaryLabel,
    },
  });
