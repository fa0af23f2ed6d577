/*
 * Draws the preview of a creative app, either as a small thumbnail or as a large picture that can
 * turn into a video. The addresses are resolved against origin, and a tap on the large picture
 * replaces it with a player. Nothing is drawn if the app has no preview, or if the picture failed
 * and there is no video to offer.
 */
import { type CreativeApp, creativeAppPreview } from '@wemblix/schema/creative/apps';
import { Image } from 'expo-image';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { VideoPreview } from '../artifacts/videoPreview';
import { videoPreviewAvailable } from '../platform/videoPlayer';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

interface AppArtworkProps {
  app: CreativeApp;
  name: string;
  /** Base URL of the previews; nothing is rendered without it. */
  origin: string | undefined;
  /** Renders a large preview, with a video if available. */
  detail?: boolean;
}

/** An example of what an app creates: an image or a video. */
export function AppArtwork({ app, name, origin, detail = false }: AppArtworkProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Stores the address that failed instead of a flag. When a list row is reused for another app,
  // the poster differs from the stored one and is tried as usual.
  const [failed, setFailed] = useState<string>();
  const [isPlaying, setPlaying] = useState(false);
  const preview = origin && creativeAppPreview(app.id);
  if (!preview) return null;

  // A path that starts with a slash replaces any path in origin, by the rules of URL.
  const poster = new URL(preview.poster, origin).href;
  // Thumbnails don't get a video, so they stay plain views and leave the tap to the row around
  // them.
  const video =
    detail && preview.video && videoPreviewAvailable()
      ? new URL(preview.video, origin).href
      : undefined;
  const hasFailed = failed === poster;
  // With a video, a failed poster still leaves the box with its play badge.
  if (hasFailed && !video) return null;

  const box = [styles.box, detail ? styles.large : styles.thumbnail];
  // Nothing sets isPlaying back, so the player stays until the component unmounts or video becomes
  // undefined.
  if (video && isPlaying)
    return (
      <View style={box}>
        <VideoPreview uri={video} name={name} autoPlay />
      </View>
    );
  const picture = !hasFailed && (
    <Image
      source={poster}
      contentFit="cover"
      // A recycled row must not show the image of another app.
      recyclingKey={poster}
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      onError={() => setFailed(poster)}
      style={StyleSheet.absoluteFill}
    />
  );
  if (!video) return <View style={box}>{picture}</View>;
  return (
    <Touchable
      role="button"
      accessibilityLabel={t('Play {name}', { name })}
      onPress={() => setPlaying(true)}
      style={box}
    >
      {picture}
      <View style={styles.badge}>
        <NativeSymbol android="play" size={22} />
      </View>
    </Touchable>
  );
}

/**
 * The ratio determines the height: a thumbnail 88 wide is 66 high.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    box: {
      aspectRatio: 4 / 3,
      alignItems: 'center',
      justifyContent: 'center',
      overflow: 'hidden',
      backgroundColor: native.fill,
    },
    thumbnail: { width: 88, borderRadius: 8 },
    large: { width: '100%', borderRadius: 12 },
    badge: {
      width: 46,
      height: 46,
      borderRadius: 23,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: native.groupedCell,
    },
  });
