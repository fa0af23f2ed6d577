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
      {/* The whole stage takes touches: a small picture leaves fingers no room. */}
      <View collapsable={false} style={[styles.stage, zoom.box]}>
        <Animated.View style={[zoom.displayed, style]}>
          <Image
            source={uri}
            accessibilityLabel={name}
            // The box has the picture's own shape. Any other fit would be drawn at the size of the box,
            // and blur when it is zoomed.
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
