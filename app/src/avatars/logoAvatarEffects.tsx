'use no memo'; // See `stillDrawing`.
import {
  type AvatarElement,
  type AvatarPersonality,
  elementalCue,
  LEFT_PAW,
  LOGO_AVATAR_BODY_Y,
  type LogoAvatarActivity,
  logoAvatarPaint,
  paddleCue,
  rippleCue,
  WAVING_ARM,
  WEMBLET_TASK_PALETTE,
  waveCue,
} from '@wemblix/client/avatars';

import { MovingGroup } from './animatedSvg';
import { type MascotLife, MIRRORED } from './mascotFigures';
import { G, Path, type PathProps } from './svg';

/**
 * Color table for the shapes below. The builders read it once, when the module loads, to fill
 * `EFFECTS`.
 */
const ink = WEMBLET_TASK_PALETTE;

/** Moves parts to the position of the figure. */
const LOWERED = `translate(0 ${LOGO_AVATAR_BODY_Y})`;

/**
 * Returns a circle as path data, so that it fits into `PathProps` next to the other shapes. It
 * starts at the left edge and draws two half circles, because an SVG arc that ends where it starts
 * is not drawn. For `disc(24, 13, 2.2)` it starts at 21.8, goes 4.4 to the right and then 4.4
 * back.
 */
const disc = (x: number, y: number, r: number) =>
  `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0Z`;

/**
 * Like the other builders, it returns two shapes that are painted in array order. Their path data
 * also serves as React key, so the two strings must differ.
 */
const fire = (flame: string, ember: string): PathProps[] => [
  { d: flame, fill: ink.fireFill, stroke: ink.fireStroke, strokeWidth: 1.1 },
  { d: ember, fill: ink.emberFill, stroke: ink.emberStroke, strokeWidth: 0.9 },
];
const spark = (bolt: string, cross: string): PathProps[] => [
  { d: bolt, fill: ink.sparkFill, stroke: ink.sparkStrokeGlow, strokeWidth: 1 },
  { d: cross, stroke: ink.sparkMiniStroke, strokeWidth: 1.6 },
];
/**
 * The gust has no fill of its own. It relies on `fill="none"` of the group around the effect, as
 * SVG would otherwise fill the open curve with black.
 */
const air = (gust: string, puff: string): PathProps[] => [
  { d: gust, stroke: ink.windStroke, strokeWidth: 1.8, opacity: 0.9 },
  { d: puff, fill: ink.windFill, fillOpacity: 0.65, stroke: ink.windStroke, strokeWidth: 1 },
];
const water = (large: string, small: string): PathProps[] => [
  { d: large, fill: ink.bubbleFill, fillOpacity: 0.45, stroke: ink.bubbleStroke, strokeWidth: 1.2 },
  { d: small, fill: ink.bubbleFill, fillOpacity: 0.45, stroke: ink.bubbleStroke, strokeWidth: 1 },
];
/**
 * Takes the colors first and returns a builder for the shapes. The small grain swaps the two
 * colors of the gem, so that both stay distinguishable.
 */
const stone =
  (primary: string, secondary: string) =>
  (gem: string, grain: string): PathProps[] => [
    { d: gem, fill: primary, fillOpacity: 0.78, stroke: secondary, strokeWidth: 1.1 },
    { d: grain, fill: secondary, stroke: primary, strokeWidth: 0.9 },
  ];
const earth = stone(ink.earthPrimary, ink.earthSecondary);
const cosmos = stone(ink.cosmosPrimary, ink.cosmosSecondary);

/** Effects beside the head: on the left of idle mascots, and smaller on the right of busy ones. */
const EFFECTS: Record<AvatarElement, { idle: PathProps[]; busy: PathProps[] }> = {
  fire: {
    idle: fire('M14 34C10 26 14 17 19 14C17 20 20 23 23 20C25 25 22 33 17 36Z', disc(24, 13, 2.2)),
    busy: fire('M82 32C78 25 81 18 85 15C84 20 87 22 89 19C91 24 88 30 84 33Z', disc(76, 12, 1.7)),
  },
  spark: {
    idle: spark('M18 11L13 21H19L15 30L24 18H18Z', 'M26 22H31M28.5 19.5V24.5'),
    busy: spark('M84 10L79 18H84L81 26L89 16H84Z', 'M73 14H77M75 12V16'),
  },
  air: {
    idle: air('M8 22C13 18 19 18 24 22C27 24 30 22 28 18', disc(15, 13, 2)),
    busy: air('M72 20C76 16 82 16 86 19C89 21 91 19 90 16', disc(81, 12, 2)),
  },
  earth: {
    idle: earth('M18 12L23 18L18 24L13 18Z', disc(25, 26, 1.9)),
    busy: earth('M84 11L88 16L84 21L80 16Z', disc(75, 22, 1.9)),
  },
  cosmos: {
    idle: cosmos('M18 12L23 18L18 24L13 18Z', disc(25, 26, 1.9)),
    busy: cosmos('M84 11L88 16L84 21L80 16Z', disc(75, 22, 1.9)),
  },
  water: {
    idle: water(disc(17, 22, 2.6), disc(23, 14, 1.8)),
    busy: water(disc(83, 20, 2), disc(89, 13, 1.4)),
  },
};

/** Animated effect for the element of a mascot. */
export function WembletMobileElementalFx({
  element,
  activity,
  workSide,
  personality,
  life,
}: {
  element: AvatarElement;
  activity: LogoAvatarActivity;
  /**
   * With -1 the shapes are mirrored, so a disc at x = 24 appears at x = 76.
   */
  workSide: 1 | -1;
  personality: AvatarPersonality;
  life: MascotLife;
}) {
  // Only "idle" selects the larger shapes. Any other activity, such as "thinking", gets the busy
  // ones.
  const shapes = EFFECTS[element][activity === 'idle' ? 'idle' : 'busy'];
  // Captures the personality, since `MovingGroup` only passes the time. The directive lets
  // Reanimated run the function on the UI thread.
  const at = (ms: number) => {
    'worklet';
    return elementalCue(personality, ms);
  };
  // The mirroring group is inside the moving one, so it flips the shapes but not the motion that
  // the cue returns.
  return (
    <MovingGroup follows={life.milliseconds} at={at}>
      <G transform={workSide === -1 ? MIRRORED : undefined}>
        {shapes.map((shape) => (
          <Path key={shape.d} {...shape} />
        ))}
      </G>
    </MovingGroup>
  );
}

/** Welcome animation: the mascot stands in water, paddles with one paw and waves with the other. */
export function WelcomeTaskFx({
  life,
  baseColor,
  personality,
}: {
  /**
   * Only the time is used. The activity is ignored, because the welcome animation looks the same
   * during each of them.
   */
  life: MascotLife;
  baseColor: string;
  personality: AvatarPersonality;
}) {
  const { milliseconds } = life;
  // Only the base color is handed down to the props, so the shade for the outline is derived again
  // here.
  const { base, shadow } = logoAvatarPaint(baseColor);
  // The paw and the arm are drawn in the coordinates of the figure, which `MascotDrawing` moves by
  // `LOGO_AVATAR_BODY_Y`. Props are rendered outside of that group, so without the same shift the
  // limbs would not line up with the body.
  const arm = { fill: base, stroke: shadow, strokeWidth: 1.3, transform: LOWERED };
  // Later groups cover earlier ones: the ripples come before the limbs, so the paws are in front
  // of the water. Each group has its own cue but follows the same time, which keeps them in step.
  return (
    <G fill="none" strokeLinecap="round" strokeLinejoin="round">
      <WembletMobileElementalFx
        element="water"
        activity="working"
        workSide={1}
        personality={personality}
        life={life}
      />
      <MovingGroup follows={milliseconds} at={rippleCue}>
        <Path d="M14 86Q32 80 50 86Q68 92 86 86" stroke={ink.bubbleStroke} strokeWidth={2.4} />
        <Path
          d="M22 92Q38 87 52 92Q66 97 80 92"
          stroke={ink.bubbleFill}
          strokeWidth={1.9}
          opacity={0.82}
        />
      </MovingGroup>
      <MovingGroup follows={milliseconds} at={paddleCue}>
        <Path d={LEFT_PAW} {...arm} />
      </MovingGroup>
      <MovingGroup follows={milliseconds} at={waveCue}>
        <Path d={WAVING_ARM} {...arm} />
        <Path d="M88 56L91.5 52.5M90 62L94.5 61" stroke={ink.sparkMiniStroke} strokeWidth={2} />
      </MovingGroup>
    </G>
  );
}
