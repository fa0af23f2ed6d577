import { fitImageSize, type ImageSize } from '@wemblix/client/artifacts';
import { Image } from 'expo-image';
import { Platform, StyleSheet, View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';

import { Animated } from '../ui/libraries';
import { type ImageZoom, useImageZoom } from './imageZoom';

const ANDROID_10 = 29;
/** Android crashes when it draws more than 100 MB. Since Android 10, expo-image respects that. */
const MAX_PIXELS = (100 * 1024 * 1024) / 4;

const canDraw = ({ width, height }: ImageSize) =>
  Number(Platform.Version) >= ANDROID_10 || width * height <= MAX_PIXELS;

interface ZoomableImageProps extends Omit<ImageZoom, 'displayed'> {
  uri: string;
  /** In pixels. */
  size: ImageSize;
  name: string;
  onError: () => void;
}

export function ZoomableImage({ uri, size, name, onError, ...zoom }: ZoomableImageProps) {
  const displayed = fitImageSize(size, zoom.box.width, zoom.box.height);
  const { gesture, style } = useImageZoom({ ...zoom, displayed });
  return (
    <GestureDetector gesture={gesture}>
      {/* The whole box handles touches, because small pictures are hard to pinch. */}
      <View collapsable={false} style={[styles.stage, zoom.box]}>
        <Animated.View style={[displayed, style]}>
          <Image
            source={uri}
            accessibilityLabel={name}
            // The view has the aspect ratio of the picture. Other values would scale it down to the
            // size of the view, and blur it when zoomed.
            contentFit={canDraw(size) ? 'fill' : 'contain'}
            onError={onError}
            style={displayed}
          />
        </Animated.View>
      </View>
    </GestureDetector>
  );
}

const styles = StyleSheet.create({ stage: { alignItems: 'center', justifyContent: 'center' } });
