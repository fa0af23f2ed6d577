import { transparentColor } from '@wemblix/client/appearance';

export const onGradient = (gradient: string) => ({
  experimental_backgroundImage: gradient,
  // react-native-web only supports the standard name.
  ...{ backgroundImage: gradient },
});

/** Style of an overlay that fades the lower edge of a view into `color`. */
export const lowerFade = (color: string, length = '100%') =>
  ({
    position: 'absolute',
    bottom: 0,
    left: 0,
    right: 0,
    pointerEvents: 'none',
    ...onGradient(`linear-gradient(to bottom, ${transparentColor(color)}, ${color} ${length})`),
  }) as const;
