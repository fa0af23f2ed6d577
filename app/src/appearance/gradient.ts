import { transparentColor } from '@wemblix/client/appearance';

/** The style of a view that lies on a gradient, which is written as in CSS. */
export const onGradient = (gradient: string) => ({
  experimental_backgroundImage: gradient,
  // Browsers know it by its final name.
  ...{ backgroundImage: gradient },
});

/** Lies over the lower edge of something that fades into this colour there, within the length. */
export const lowerFade = (color: string, length = '100%') =>
  ({
    position: 'absolute',
    bottom: 0,
    left: 0,
    right: 0,
    pointerEvents: 'none',
    ...onGradient(`linear-gradient(to bottom, ${transparentColor(color)}, ${color} ${length})`),
  }) as const;
