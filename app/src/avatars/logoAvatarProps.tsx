'use no memo'; // See `stillDrawing`.
import {
  type AvatarPersonality,
  type LogoAvatarActivity,
  type LogoAvatarFrame,
  movedPart,
  sleepCue,
  taskCue,
  WEMBLET_TASK_PALETTE,
  wembletScreenAccent,
} from '@wemblix/client/avatars';
import type { ComponentType, ReactNode } from 'react';

import { MovingGroup } from './animatedSvg';
import { WelcomeTaskFx, WembletMobileElementalFx } from './logoAvatarEffects';
import type { MascotLife } from './mascotFigures';
import { Circle, ClipPath, Defs, Ellipse, G, Path, Rect } from './svg';

// Props that a mascot holds while working. They are rendered over its body, and move with it.

const ink = WEMBLET_TASK_PALETTE;
/**
 * The tip is at the origin, so a translation of the arrow is also the position of its tip.
 */
export const ARROW = 'M0 0V14L3.5 10.5L8 16L11 14L7 8.5L14 7Z';

export interface TaskProps {
  /** Makes the IDs of clip paths unique. */
  id: string;
  /**
   * Props read two sources from it: `frame` for parts with a cue in `cues`, and `milliseconds` for
   * those that compute their pose from the time.
   */
  life: MascotLife;
  /** Line width. */
  stroke: number;
}

/** Worklets that return the pose of each animated part. */
export const cues = {
  // These cues expect a frame, so their groups must follow `life.frame` and not the time. They
  // capture nothing from a component and can therefore be shared by all mascots.
  page: (frame: LogoAvatarFrame) => {
    'worklet';
    return movedPart(frame.pageX, frame.pageY);
  },
  keyLeft: (frame: LogoAvatarFrame) => {
    'worklet';
    return movedPart(0, frame.keyLeftY, frame.keyLeft);
  },
  keyRight: (frame: LogoAvatarFrame) => {
    'worklet';
    return movedPart(0, frame.keyRightY, frame.keyRight);
  },
  pointer: (frame: LogoAvatarFrame) => {
    'worklet';
    return movedPart(frame.pointerX, frame.pointerY);
  },
  // The part stays in place, as both offsets are 0. Only the third value of the pose changes.
  selection: (frame: LogoAvatarFrame) => {
    'worklet';
    return movedPart(0, 0, frame.selection);
  },
};

/** Clips its children to the area of `inside`. */
export function Clipped({
  id,
  inside,
  children,
}: {
  /**
   * Must be unique among all mascots that are rendered, or the `url(#…)` reference could find
   * another clip path. Callers put the name of the prop before the ID of the mascot, as in
   * `pages-${id}`.
   */
  id: string;
  /**
   * Only the outline of these shapes matters. Their colors are not painted.
   */
  inside: ReactNode;
  children: ReactNode;
}) {
  return (
    <>
      <Defs>
        <ClipPath id={id}>{inside}</ClipPath>
      </Defs>
      <G clipPath={`url(#${id})`}>{children}</G>
    </>
  );
}

/**
 * Both pages in one path, so that the moving cursor is cut off at the fold and at the edges of the
 * paper.
 */
export const pages = (
  <Path d="M26 79Q37 75 47 80V91Q37 87 26 91ZM53 80Q63 75 74 79V91Q63 87 53 91Z" />
);
/**
 * Lies within the case of the keyboard, which spans 20 to 80 horizontally. Keys that move are cut
 * off before they reach its border.
 */
export const keys = <Rect x={26} y={78} width={48} height={16} rx={1} />;
export const screen = <Rect x={25} y={74.5} width={50} height={20} rx={1} />;

/**
 * Center and radii of an ellipse.
 */
type Spot = readonly [x: number, y: number, rx: number, ry: number];

/**
 * Uses the horizontal center as key, so two paws of one prop must not share it. Callers render the
 * paws last, which makes them appear to grip the prop.
 */
const Paws = ({ color, at }: { color: string; at: readonly Spot[] }) =>
  at.map(([cx, cy, rx, ry]) => (
    <Ellipse
      key={cx}
      cx={cx}
      cy={cy}
      rx={rx}
      ry={ry}
      fill={color}
      stroke={ink.pawInk}
      strokeWidth={1.6}
    />
  ));

interface HeldProps extends TaskProps {
  /** Color of the body, which the paws share. */
  baseColor: string;
  /**
   * Selects the side and the element of the effect, and is passed to the cues that depend on the
   * time.
   */
  personality: AvatarPersonality;
}

/** Animates a prop depending on the activity. */
function AtWork({
  life: { activity, milliseconds },
  personality,
  children,
}: Pick<HeldProps, 'life' | 'personality'> & { children: ReactNode }) {
  // Follows the time instead of the frame. This is what keeps the badges moving while a mascot is
  // waiting or has an error: `movingLife` then holds the frame still, but still passes the running
  // time.
  const at = (ms: number) => {
    'worklet';
    return taskCue(activity, personality, ms);
  };
  return (
    <MovingGroup follows={milliseconds} at={at}>
      {children}
    </MovingGroup>
  );
}

/**
 * Shown while idle. `WembletTaskProps` leaves the bubbles out if the mascot is not articulated.
 */
function SleepBubbles({ life, personality }: HeldProps) {
  const at = (ms: number) => {
    'worklet';
    return sleepCue(personality, ms);
  };
  // The left positions are no exact mirror images of the right ones: 75 would become 25, not 18.5.
  // The bubbles are therefore placed by hand instead of with `MIRRORED`.
  const [small, large] = personality.workSide === -1 ? [18.5, 12.2] : [75, 82];
  const bubble = { fillOpacity: 0.35, strokeWidth: 1.8 };
  return (
    <MovingGroup follows={life.milliseconds} at={at}>
      <Circle cx={small} cy={24} r={3.5} fill={ink.zzz2} stroke={ink.zzz1} {...bubble} />
      <Circle cx={large} cy={15} r={4.2} fill={ink.zzz3} stroke={ink.zzz2} {...bubble} />
    </MovingGroup>
  );
}

/**
 * Painted from back to front: cover, paper, fold, text and paws. Only the short cursor line moves,
 * and the clip path keeps it on the paper. `HELD` reads this constant when the module loads, so it
 * must be defined before.
 */
const Book = ({ id, life, stroke, baseColor }: HeldProps) => (
  <>
    <Path
      d="M20 75Q35 70 50 76Q65 70 80 75V97Q65 92 50 98Q35 92 20 97Z"
      fill={ink.bookCover}
      stroke={ink.bookStroke}
      strokeWidth={stroke}
    />
    <Path
      d="M23 76Q36 72 50 77Q64 72 77 76V95Q64 90 50 95Q36 90 23 95Z"
      fill={ink.bookPage}
      stroke={ink.bookInk}
      strokeWidth={stroke}
    />
    <Path d="M50 77V97" stroke={ink.bookInk} strokeWidth={stroke} />
    <Clipped id={`pages-${id}`} inside={pages}>
      <Path d="M27 83H43M57 83H73" stroke={ink.bookInk} strokeWidth={stroke} opacity={0.75} />
      <MovingGroup follows={life.frame} at={cues.page}>
        <Path d="M27 80H36" stroke={ink.bookCursor} strokeWidth={stroke} />
      </MovingGroup>
    </Clipped>
    <Paws
      color={baseColor}
      at={[
        [22, 83, 5.5, 4],
        [78, 83, 5.5, 4],
      ]}
    />
  </>
);

/**
 * The left and right keys have separate cues, so they can be pressed independently. The space bar
 * stands still. All of them are clipped to the area of the keys, while the paws are outside of the
 * clip and lie over the upper edge.
 */
const Keyboard = ({ id, life, stroke, baseColor }: HeldProps) => (
  <>
    <Rect
      x={20}
      y={74}
      width={60}
      height={23}
      rx={4}
      fill={ink.keyboardBase}
      stroke={ink.keyboardStroke}
      strokeWidth={stroke}
    />
    <Clipped id={`keys-${id}`} inside={keys}>
      <MovingGroup follows={life.frame} at={cues.keyLeft}>
        <Path d="M27 81H34M39 81H46" stroke={ink.keyCyan} strokeWidth={stroke} />
      </MovingGroup>
      <MovingGroup follows={life.frame} at={cues.keyRight}>
        <Path d="M54 81H61M66 81H73" stroke={ink.keyPink} strokeWidth={stroke} />
      </MovingGroup>
      <Path d="M36 90H64" stroke={ink.keySpace} strokeWidth={stroke} opacity={0.9} />
    </Clipped>
    <Paws
      color={baseColor}
      at={[
        [32, 75, 5, 3.8],
        [68, 75, 5, 3.8],
      ]}
    />
  </>
);

function Monitor({ id, life, stroke, baseColor, personality }: HeldProps) {
  // The lines, the selection and its border share this color, which depends on the element of the
  // mascot.
  const accent = wembletScreenAccent(personality.element);
  // The outer group places the arrow at (30, 74) and the cue moves it from there. If both were one
  // transform, the cue would have to know the layout of the screen. A `pointerX` of 10 thus puts
  // the tip at x = 40.
  return (
    <>
      <Rect
        x={20}
        y={69}
        width={60}
        height={26}
        rx={4}
        fill={ink.monitorFrame}
        stroke={ink.keyboardStroke}
        strokeWidth={stroke}
      />
      <Rect x={23} y={71.5} width={54} height={21} rx={2} fill={ink.monitorScreen} />
      <Clipped id={`screen-${id}`} inside={screen}>
        <Path d="M27 76H43M27 81H39M27 86H45" stroke={accent} strokeWidth={0.85 * stroke} />
        <MovingGroup follows={life.frame} at={cues.selection}>
          <Rect
            x={53}
            y={76}
            width={18}
            height={12}
            rx={2}
            fill={accent}
            fillOpacity={0.28}
            stroke={accent}
            strokeWidth={1.5}
          />
        </MovingGroup>
        <G transform={[1, 0, 0, 1, 30, 74]}>
          <MovingGroup follows={life.frame} at={cues.pointer}>
            <Path d={ARROW} fill={ink.pointerFill} />
          </MovingGroup>
        </G>
      </Clipped>
      <Paws
        color={baseColor}
        at={[
          [21, 94, 5.5, 3.8],
          [79, 94, 5.5, 3.8],
        ]}
      />
    </>
  );
}

/**
 * Only the lens and its handle move, while the thought bubbles are outside of `AtWork` and stand
 * still. It draws no paws, so the figure keeps its own.
 */
const Magnifier = ({ life, stroke, personality }: HeldProps) => (
  <>
    <AtWork life={life} personality={personality}>
      <Path d="M68 79L81 92" stroke={ink.bookInk} strokeWidth={stroke} />
      <Circle
        cx={59}
        cy={70}
        r={11}
        fill={ink.keyCyan}
        fillOpacity={0.35}
        stroke={ink.bookStroke}
        strokeWidth={stroke}
      />
    </AtWork>
    <G stroke={ink.thoughtStroke} strokeWidth={1.6}>
      <Circle cx={77} cy={23} r={2.2} fill={ink.thoughtFill} />
      <Circle cx={84} cy={15} r={3.6} fill={ink.thoughtTopFill} />
    </G>
  </>
);

/**
 * Only the gear is animated. The thinner outlines are fractions of the line width, so they scale
 * with it: a width of 2.4 gives the gear an outline of 1.92.
 */
const Tools = ({ life, stroke, baseColor, personality }: HeldProps) => (
  <>
    <AtWork life={life} personality={personality}>
      <Circle
        cx={74}
        cy={80}
        r={7.5}
        fill={ink.gearFill}
        stroke={ink.gearStroke}
        strokeWidth={0.8 * stroke}
      />
      <Path d="M74 69V72M74 88V91M63 80H66M82 80H85" stroke={ink.gearFill} strokeWidth={stroke} />
    </AtWork>
    <Path d="M27 78L42 91" stroke={ink.keyCyan} strokeWidth={stroke} />
    <Circle
      cx={25}
      cy={76}
      r={4.5}
      fill={ink.toolHeadFill}
      stroke={ink.toolHeadStroke}
      strokeWidth={0.75 * stroke}
    />
    <Paws
      color={baseColor}
      at={[
        [26, 86, 5.2, 3.8],
        [64, 86, 5.2, 3.8],
      ]}
    />
  </>
);

/**
 * Covers x from 72 to 92 and y from 8 to 28. The busy effects are drawn in the same corner, and
 * `WembletTaskProps` omits them for the badges.
 */
const QuestionBadge = ({ life, personality }: HeldProps) => (
  <AtWork life={life} personality={personality}>
    <Circle cx={82} cy={18} r={10} fill={ink.gearFill} stroke={ink.gearCenter} strokeWidth={1.8} />
    <Path
      d="M79.5 15.5C79.5 13.8 84.5 13.8 84.5 16C84.5 17.5 82 17.8 82 19.5"
      stroke={ink.pointerFill}
      strokeWidth={2}
    />
    <Circle cx={82} cy={22.5} r={1} fill={ink.pointerFill} />
  </AtWork>
);

/**
 * Has the same position, size and dot as the question badge, so a change from one to the other
 * does not shift the badge.
 */
const AlertBadge = ({ life, personality }: HeldProps) => (
  <AtWork life={life} personality={personality}>
    <Circle
      cx={82}
      cy={18}
      r={10}
      fill={ink.errorFill}
      stroke={ink.errorStroke}
      strokeWidth={1.8}
    />
    <Path d="M82 13V19" stroke={ink.pointerFill} strokeWidth={2.2} />
    <Circle cx={82} cy={22.5} r={1} fill={ink.pointerFill} />
  </AtWork>
);

/**
 * The record type demands an entry for each activity. Entries that render `Paws` must also be
 * listed in `hasPawsOfItsOwn`: if one is missing there, the figure shows its own paws in addition
 * to those of the prop.
 */
const HELD: Record<LogoAvatarActivity, ComponentType<HeldProps>> = {
  idle: SleepBubbles,
  thinking: Magnifier,
  working: Tools,
  reading: Book,
  writing: Keyboard,
  computer: Monitor,
  waiting: QuestionBadge,
  error: AlertBadge,
};

/** Returns whether the props of the activity include the paws. */
export const hasPawsOfItsOwn = (activity: LogoAvatarActivity): boolean =>
  ['working', 'reading', 'writing', 'computer'].includes(activity);

/** The props of a mascot with a figure, and the effect of its element. */
export function WembletTaskProps({ welcome, ...held }: HeldProps & { welcome?: boolean }) {
  // The welcome animation is checked first and replaces the props of any activity.
  const { life, personality } = held;
  const { activity, articulate } = life;
  if (welcome) return <WelcomeTaskFx {...held} />;
  // An idle mascot that is not articulated shows neither bubbles nor the effect of its element.
  if (activity === 'idle' && !articulate) return null;
  // A different activity yields a different component, so React mounts the new prop from scratch
  // instead of updating the old one.
  const Held = HELD[activity];
  // The effect is rendered before the prop and is covered by it where they overlap. Shapes without
  // their own fill or line caps inherit them from this group.
  return (
    <G fill="none" strokeLinecap="round" strokeLinejoin="round">
      {activity !== 'waiting' && activity !== 'error' && (
        <WembletMobileElementalFx
          element={personality.element}
          activity={activity}
          workSide={personality.workSide}
          personality={personality}
          life={life}
        />
      )}
      <Held {...held} />
    </G>
  );
}
