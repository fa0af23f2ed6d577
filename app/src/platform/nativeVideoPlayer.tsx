/*
 * Shows a video with the system's controls, scaled to fit entirely within the available space.
 */
import { useVideoPlayer, VideoView } from 'expo-video';
import { StyleSheet } from 'react-native';

import type { VideoPlayerProps } from './videoPlayer';

export function NativeVideoPlayer({ uri, name, autoPlay }: VideoPlayerProps) {
  // Runs when a player is created, not at each render, so rendering again doesn't restart a paused
  // video.
  const player = useVideoPlayer(uri, (created) => {
    if (autoPlay) created.play();
  });
  return (
    <VideoView
      player={player}
      accessibilityLabel={name}
      nativeControls
      contentFit="contain"
      style={styles.fill}
    />
  );
}

const styles = StyleSheet.create({ fill: { flex: 1, width: '100%' } });
