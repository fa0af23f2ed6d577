'use no memo'; // See `stillDrawing`.
import {
  LOGO_AVATAR_LIGHTING,
  LOGO_BODY_PATH,
  LOGO_LEFT_HAND_PATH,
  LOGO_RIGHT_HAND_PATH,
  type LogoAvatarPaint,
} from '@wemblix/client/avatars';

import {
  ClipPath,
  Defs,
  G,
  LinearGradient,
  Mask,
  Path,
  RadialGradient,
  type RadialGradientProps,
  Rect,
  Stop,
} from './svg';

/** Stops of a gradient. The opacity defaults to 1. */
type Stops = readonly (readonly [offset: number, color: string, opacity?: number])[];

/**
 * The offset is the key, so the offsets within one gradient have to be distinct.
 */
const renderStops = (stops: Stops) =>
  stops.map(([offset, color, opacity = 1]) => (
    <Stop key={offset} offset={offset} stopColor={color} stopOpacity={opacity} />
  ));

/** Returns stops of a single color, given as pairs of offset and opacity. */
const veil = (color: string, ...stops: (readonly [offset: number, opacity: number])[]): Stops =>
  stops.map(([offset, opacity]) => [offset, color, opacity]);

/**
 * Everything except the stops goes to the gradient. A prop given after spread lighting values
 * replaces theirs, which is how the hand lights keep the position of a hand but use their own `r`.
 */
const Glow = ({ stops, ...place }: Omit<RadialGradientProps, 'children'> & { stops: Stops }) => (
  <RadialGradient {...place}>{renderStops(stops)}</RadialGradient>
);

/** Gradient of a body, which gets slightly darker towards its edge. */
export const BodyFill = ({ id, paint }: { id: string; paint: LogoAvatarPaint }) => (
  <Glow
    id={id}
    {...LOGO_AVATAR_LIGHTING.body}
    stops={[
      [0, paint.base],
      [0.48, paint.base],
      [1, paint.edge],
    ]}
  />
);

/** Masks for the light at the rim, which is stronger on the right. */
const RIM_ACROSS = veil('white', [0, 0.25], [0.5, 0.72], [1, 1]);
/**
 * White shows and black hides in a mask. This gradient spans y 0 to 100, so the lower rim is
 * hidden down to y 36, half visible at 47 and fully visible from 58.
 */
const RIM_BELOW = veil('white', [0, 0], [0.36, 0], [0.58, 1], [1, 1]);
/**
 * The black counterpart, laid over `RIM_ACROSS`. It needs the same offsets as `RIM_BELOW`, so that
 * the upper rim fades out exactly where the lower one fades in.
 */
const RIM_ABOVE = veil('black', [0, 0], [0.36, 0], [0.58, 1], [1, 1]);
/**
 * Black at 0.6 leaves 40% of the mask below it: 0.72 becomes 0.288. Beyond 0.965 of the radius it
 * has no effect.
 */
const RIM_TRIM = veil('black', [0, 0.6], [0.9, 0.6], [0.94, 0.5], [0.965, 0], [1, 0]);

/**
 * Region of the masks in user space. It is 10 taller than the vertical gradients, whose last stop
 * simply continues below y 100.
 */
const box = { x: 0, y: 0, width: 100, height: 110 };

/** The plain mascot: a body with two hands, shaped only by gradients. */
export function PlainFigure({ id, paint }: { id: string; paint: LogoAvatarPaint }) {
  // The suffix keeps the names of several drawings in one document apart: "fill" with the id "a"
  // becomes "fill-a". Two drawings with the same id would share gradients.
  const named = (name: string) => `${name}-${id}`;
  const use = (name: string) => `url(#${named(name)})`;
  // `peak` and `shoulder` are opacities for the stops, so they are split off before the rest of
  // `crown` is spread as the geometry of its gradient.
  const {
    flank,
    crown: { peak, shoulder, ...crown },
    leftHand,
    rightHand,
    leftContact,
    rightContact,
    rimUpper,
    rimLeftTrim,
    rimLeft,
    rimRight,
    handLight,
  } = LOGO_AVATAR_LIGHTING;
  const { base, shadow, contact, rim } = paint;
  const hand: Stops = [
    [0, base],
    [0.28, base],
    [1, shadow],
  ];
  // Shadow around a hand, the same for both. It fades from 0.72 in the middle to nothing at the
  // edge.
  const touch = veil(contact, [0, 0.72], [0.45, 0.64], [0.65, 0.3], [0.9, 0.04], [1, 0]);
  // A thin band of light between 0.873 and 0.955 of the radius. It holds `strength` from 0.891 to
  // 0.912 and has dropped to `ebb` at 0.93. The left rim peaks at 0.22, the right one at 0.46.
  const side = (strength: number, ebb: number) =>
    veil(
      rim,
      [0, 0],
      [0.873, 0],
      [0.891, strength],
      [0.912, strength],
      [0.93, ebb],
      [0.955, 0],
      [1, 0],
    );
  // Each layer paints the whole body outline again with another gradient. Without a mask name the
  // prop stays undefined.
  const body = (fill: string, mask?: string) => (
    <Path d={LOGO_BODY_PATH} fill={use(fill)} mask={mask && use(mask)} />
  );
  // Later elements cover earlier ones, so the order matters. The contact shadows come before the
  // hands and therefore only show around them, and the hand lights come last. In the upper mask
  // the white rectangle has to come first, or it would paint over the black cuts. The clip keeps
  // rims, shadows and hands inside the body.
  return (
    <>
      <Defs>
        <ClipPath id={named('body')}>
          <Path d={LOGO_BODY_PATH} />
        </ClipPath>
        <BodyFill id={named('fill')} paint={paint} />
        <Glow
          id={named('shade')}
          {...flank}
          stops={veil(paint.flank, [0, 0.94], [0.4, 0.94], [0.65, 0.76], [0.85, 0.22], [1, 0])}
        />
        <Glow
          id={named('light')}
          {...crown}
          stops={veil('white', [0, peak], [0.4, shoulder], [1, 0])}
        />
        <Glow id={named('left')} {...leftHand} stops={hand} />
        <Glow id={named('right')} {...rightHand} stops={hand} />
        <Glow
          id={named('left-light')}
          {...leftHand}
          r={handLight.radius}
          stops={veil('white', [0, handLight.leftPeak], [1, 0])}
        />
        <Glow
          id={named('right-light')}
          {...rightHand}
          r={handLight.radius}
          stops={veil('white', [0, handLight.rightPeak], [1, 0])}
        />
        <Glow id={named('left-contact')} {...leftContact} stops={touch} />
        <Glow id={named('right-contact')} {...rightContact} stops={touch} />
        <LinearGradient
          id={named('rim-direction')}
          gradientUnits="userSpaceOnUse"
          x1={0}
          y1={0}
          x2={100}
          y2={0}
        >
          {renderStops(RIM_ACROSS)}
        </LinearGradient>
        <LinearGradient
          id={named('rim-lower-fade')}
          gradientUnits="userSpaceOnUse"
          x1={0}
          y1={0}
          x2={0}
          y2={100}
        >
          {renderStops(RIM_BELOW)}
        </LinearGradient>
        <LinearGradient
          id={named('rim-upper-cut')}
          gradientUnits="userSpaceOnUse"
          x1={0}
          y1={0}
          x2={0}
          y2={100}
        >
          {renderStops(RIM_ABOVE)}
        </LinearGradient>
        <Glow id={named('rim-left-trim')} {...rimLeftTrim} stops={RIM_TRIM} />
        <Mask id={named('rim-upper-mask')} maskUnits="userSpaceOnUse" {...box}>
          <Rect {...box} fill={use('rim-direction')} />
          <Rect {...box} fill={use('rim-upper-cut')} />
          <Rect {...box} fill={use('rim-left-trim')} />
        </Mask>
        <Mask id={named('rim-lower-mask')} maskUnits="userSpaceOnUse" {...box}>
          <Rect {...box} fill={use('rim-lower-fade')} />
        </Mask>
        <Glow
          id={named('rim-upper')}
          {...rimUpper}
          stops={veil(
            rim,
            [0, 0],
            [0.818, 0],
            [0.855, 0.035],
            [0.882, 0.14],
            [0.9, 0.42],
            [0.918, 0.53],
            [0.941, 0.2],
            [0.973, 0],
            [1, 0],
          )}
        />
        <Glow id={named('rim-left')} {...rimLeft} stops={side(0.22, 0.1)} />
        <Glow id={named('rim-right')} {...rimRight} stops={side(0.46, 0.2)} />
      </Defs>
      {body('fill')}
      {body('shade')}
      {body('light')}
      <G clipPath={use('body')}>
        {body('rim-upper', 'rim-upper-mask')}
        <G mask={use('rim-lower-mask')}>
          {body('rim-left')}
          {body('rim-right')}
        </G>
        {body('left-contact')}
        {body('right-contact')}
        <Path d={LOGO_LEFT_HAND_PATH} fill={use('left')} />
        <Path d={LOGO_RIGHT_HAND_PATH} fill={use('right')} />
        <Path d={LOGO_LEFT_HAND_PATH} fill={use('left-light')} />
        <Path d={LOGO_RIGHT_HAND_PATH} fill={use('right-light')} />
      </G>
    </>
  );
}
