'use no memo'; // See `stillDrawing`.
import {
  breathingBody,
  eyesPose,
  LOGO_AVATAR_BODY_Y,
  LOGO_AVATAR_VIEWBOX,
  type LogoAvatarFrame,
  livelyBody,
  MASCOT_OVERHANG,
  MASCOT_VIEWBOX,
  type MascotDesign,
  type PageColors,
  welcomingBody,
} from '@wemblix/client/avatars';
import type { ReactNode } from 'react';

import { MovingGroup } from './animatedSvg';
import { hasPawsOfItsOwn, WembletTaskProps } from './logoAvatarProps';
import { ClassicFigure, HeritageFigure, type MascotLife } from './mascotFigures';
import { PlainFigure } from './plainFigure';
import { PlainTaskProps } from './plainTaskProps';
import { Ellipse, G, Svg } from './svg';

/** Smaller mascots are static and hold nothing. */
export const LIVELY_SIZE = 24;
/** Up to this size, the props of the plain mascot have fewer details. */
const COMPACT_SIZE = 38;

/**
 * What the drawing needs regardless of whether it moves. The difference is only in `life`, which
 * holds either constants or shared values.
 */
export interface MascotDrawingProps {
  /** Makes the IDs of gradients and clip paths unique. */
  id: string;
  /**
   * Without a `personality`, the plain figure and its props are drawn, and there is no overhang.
   */
  design: MascotDesign;
  /**
   * Only used by the props of the plain mascot.
   */
  page: PageColors;
  life: MascotLife;
  /**
   * Side length of the mascot without its overhang.
   */
  size: number;
  /** Plays the welcome animation. */
  welcome?: boolean;
}

/** How far the drawing extends beyond each edge, in percent. Figures need it for their limbs. */
export const overhangOf = ({ personality }: MascotDesign) => (personality ? MASCOT_OVERHANG : 0);

export function MascotDrawing({ id, design, page, life, size, welcome }: MascotDrawingProps) {
  const { paint, personality, classic, heritage, eyeInk } = design;
  // Tells the figure to leave out its paws because the props draw them. The size must be checked
  // as it is for the props below: at size 20, a working mascot holds nothing and would otherwise
  // have no paws at all.
  const holds = size >= LIVELY_SIZE && (welcome === true || hasPawsOfItsOwn(life.activity));
  // Small mascots need thicker lines to stay visible. In hundredths of the size, 100 / 24 is about
  // 4.2, which is one pixel at size 24. From about size 42 on, the minimum of 2.4 applies. The
  // inner maximum prevents a division by zero.
  const stroke = Math.max(2.4, 100 / Math.max(1, size));
  // Divided by 50 and not by 100, as the overhang is added at both edges. With an overhang of 10,
  // a size of 40 becomes 48. `Plate` uses the same formula, and both must agree for the clipping
  // to fit.
  const side = size * (1 + overhangOf(design) / 50);
  // The eyes and props come after the figure and cover it. All of them are within `Body` and move
  // together, but only the figure is lowered.
  return (
    <Svg width={side} height={side} viewBox={personality ? MASCOT_VIEWBOX : LOGO_AVATAR_VIEWBOX}>
      <Body life={life} personality={personality} welcome={welcome}>
        <G transform={[1, 0, 0, 1, 0, LOGO_AVATAR_BODY_Y]}>
          {classic && (
            <ClassicFigure
              id={id}
              art={classic}
              paint={paint}
              ink={eyeInk}
              limbMotions={personality.limbMotions}
              holds={holds}
              life={life}
            />
          )}
          {heritage && (
            <HeritageFigure
              {...heritage}
              limbMotions={personality.limbMotions}
              holds={holds}
              life={life}
            />
          )}
          {!personality && <PlainFigure id={id} paint={paint} />}
        </G>
        <Eyes design={design} life={life} />
        {size >= LIVELY_SIZE &&
          (personality ? (
            <WembletTaskProps
              id={id}
              life={life}
              baseColor={paint.base}
              stroke={stroke}
              personality={personality}
              welcome={welcome}
            />
          ) : (
            <PlainTaskProps
              id={id}
              life={life}
              stroke={stroke}
              compact={size <= COMPACT_SIZE}
              page={page}
            />
          ))}
      </Body>
    </Svg>
  );
}

/**
 * Picks the motion of the whole mascot. The first matching case wins, so the welcome animation has
 * priority over the personality.
 */
function Body({
  life: { articulate, frame, milliseconds },
  personality,
  welcome,
  children,
}: {
  life: MascotLife;
  personality: MascotDesign['personality'];
  welcome?: boolean;
  children: ReactNode;
}) {
  if (articulate && welcome) {
    return (
      <MovingGroup follows={milliseconds} at={welcomingBody}>
        {children}
      </MovingGroup>
    );
  }
  if (articulate && personality) {
    // Captures the personality, which the condition above has narrowed to a present one.
    const at = (ms: number) => {
      'worklet';
      return livelyBody(personality, ms);
    };
    return (
      <MovingGroup follows={milliseconds} at={at}>
        {children}
      </MovingGroup>
    );
  }
  // Reached by plain mascots and by those that are not articulated. For the latter the frame is
  // constant, so the body holds its pose.
  return (
    <MovingGroup follows={frame} at={breathingBody}>
      {children}
    </MovingGroup>
  );
}

function Eyes({ design, life }: { design: MascotDesign; life: MascotLife }) {
  const { eyes, gaze, eyeInk } = design;
  // Follows the frame, so the eyes also stand still while a mascot waits or has an error.
  const at = (frame: LogoAvatarFrame) => {
    'worklet';
    return eyesPose(eyes, gaze, frame);
  };
  // The ellipses are centered on y = 0, so their height on the face has to come from `eyesPose`.
  return (
    <MovingGroup follows={life.frame} at={at}>
      {[eyes.leftCx, eyes.rightCx].map((cx) => (
        <Ellipse key={cx} cx={cx} cy={0} rx={eyes.width / 2} ry={eyes.height / 2} fill={eyeInk} />
      ))}
    </MovingGroup>
  );
}
