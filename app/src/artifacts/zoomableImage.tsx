import { Image } from 'expo-image';
import { StyleSheet, View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';

import { Animated } from '../ui/libraries';
import { type ImageZoom, useImageZoom } from './imageZoom';

interface ZoomableImageProps extends ImageZoom {
  uri: string;
  name: string;
  onError: () => void;
}

export function ZoomableImage({ uri, name, onError, ...zoom }: ZoomableImageProps) {
  const { gesture, style } = useImageZoom(zoom);
  return (
    <GestureDetector gesture={gesture}>
      {/* The whole box handles touches, because small pictures are hard to pinch. */}
      <View collapsable={false} style={[styles.stage, zoom.box]}>
        <Animated.View style={[zoom.displayed, style]}>
          <Image
            source={uri}
            accessibilityLabel={name}
            // The view has the aspect ratio of the picture. Other values would scale it down to the
            // size of the view, and blur it when zoomed.
            contentFit="fill"
            onError={onError}
            style={zoom.displayed}
          />
        </Animated.View>
      </View>
    </GestureDetector>
  );
}

const styles = StyleSheet.create({ stage: { alignItems: 'center', justifyContent: 'center' } });
