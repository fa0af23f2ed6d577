'use no memo'; // See `stillDrawing`.
import {
  type AvatarPersonality,
  type ClassicAvatarArt,
  type HeritageAvatarDesign,
  type HeritageAvatarLayer,
  type HeritagePaint,
  type LimbMotion,
  type LogoAvatarActivity,
  type LogoAvatarFrame,
  type LogoAvatarPaint,
  limbAngle,
  type PartPose,
  turnedPart,
  withoutPaws,
} from '@wemblix/client/avatars';
import type { ReactNode } from 'react';

import { type Live, MovingGroup } from './animatedSvg';
import { BodyFill } from './plainFigure';
import { Defs, G, Path } from './svg';

/** Animation state of a mascot. */
export interface MascotLife {
  /**
   * Selects the props, and how far the limbs turn at a given time.
   */
  activity: LogoAvatarActivity;
  /** True if the body and limbs are animated. */
  articulate: boolean;
  /** Animation time. */
  milliseconds: Live<number>;
  /**
   * Belongs to `milliseconds` in a moving mascot. While it waits or has an error outside of the
   * welcome animation, this is the constant frame of time 0, although the time goes on.
   */
  frame: Live<LogoAvatarFrame>;
}

/** Rotates a limb around its joint. */
export function AvatarArticulation({
  life: { activity, articulate, milliseconds },
  limbMotion,
  pivot: [x, y],
  direction = 1,
  strength = 1,
  children,
}: {
  life: MascotLife;
  limbMotion: LimbMotion;
  /**
   * The joint, in the coordinates of the figure. It stays in place while the limb turns.
   */
  pivot: readonly [x: number, y: number];
  /**
   * Use -1 for the limb on the opposite side, so that a pair moves symmetrically.
   */
  direction?: 1 | -1;
  strength?: number;
  children: ReactNode;
}) {
  // Draws the limb as it is in the artwork, without any rotation. This can differ from its angle
  // at time 0.
  if (!articulate) return <G>{children}</G>;
  const at = (ms: number) => {
    'worklet';
    // With an angle of 10, a direction of -1 and a strength of 0.55, the limb turns by -5.5.
    return turnedPart(limbAngle(limbMotion, activity, ms) * direction * strength, x, y);
  };
  return (
    <MovingGroup follows={milliseconds} at={at}>
      {children}
    </MovingGroup>
  );
}

/** Mirrors a drawing horizontally. */
export const MIRRORED: PartPose['matrix'] = [-1, 0, 0, 1, 100, 0];

type LimbMotions = AvatarPersonality['limbMotions'];

/** One of the six figures in shades of the bot's color. */
export function ClassicFigure({
  id,
  art,
  paint,
  ink,
  limbMotions,
  holds,
  life,
}: {
  id: string;
  art: ClassicAvatarArt;
  paint: LogoAvatarPaint;
  /**
   * `MascotDrawing` passes the color of the eyes, so the details of the face match them.
   */
  ink: string;
  limbMotions: LimbMotions;
  /** True if its props include the paws. */
  holds: boolean;
  life: MascotLife;
}) {
  // Drawn for the left side and used twice. The right side mirrors it, which is why its joint is
  // at 75 instead of 25 and its direction is reversed.
  const gills = (
    <>
      <Path d={art.gills} fill={paint.shadow} />
      <Path d={art.gillDetail} fill={paint.light} opacity={0.72} />
    </>
  );
  // The tail, gills and crest come first, so the face hides the ends at which they are attached.
  // Moving them below the face would expose the joints.
  return (
    <>
      <Defs>
        <BodyFill id={`fill-${id}`} paint={paint} />
      </Defs>
      <AvatarArticulation
        life={life}
        limbMotion={limbMotions.tail}
        pivot={art.tailPivot}
        direction={art.tailDirection}
      >
        <Path d={art.tail} fill={paint.shadow} />
      </AvatarArticulation>
      <AvatarArticulation
        life={life}
        limbMotion={limbMotions.wing}
        pivot={[25, 42]}
        strength={0.55}
      >
        {gills}
      </AvatarArticulation>
      <AvatarArticulation
        life={life}
        limbMotion={limbMotions.wing}
        pivot={[75, 42]}
        direction={-1}
        strength={0.55}
      >
        <G transform={MIRRORED}>{gills}</G>
      </AvatarArticulation>
      <AvatarArticulation life={life} limbMotion={limbMotions.crest} pivot={art.crestPivot}>
        <Path d={art.crest} fill={paint.light} />
      </AvatarArticulation>
      <Path d={art.shade} fill={paint.shadow} />
      <Path d={holds ? withoutPaws(art.face) : art.face} fill={`url(#fill-${id})`} />
      <Path d={art.faceDetail} fill={paint.light} opacity={0.82} />
      <Path d={art.blush} fill={art.blushColor} opacity={0.75} />
      <Path d={art.detail} fill={ink} />
    </>
  );
}

/** Groups layers with the same motion, so that they share an animation. */
function limbsOf(layers: readonly HeritageAvatarLayer[]): HeritageAvatarLayer[][] {
  const limbs: HeritageAvatarLayer[][] = [];
  // Compares each layer only with the latest limb. Equal motions with another layer in between
  // stay separate, because merging them would change which layer covers which. Layers with the
  // motions tail, tail, wing, tail thus become three limbs.
  for (const layer of layers) {
    const last = limbs.at(-1)?.[0];
    // Pivots are arrays, which are only equal by identity, so their text is compared, such as
    // "25,42". For the very first layer `last` is undefined and could equal a layer without
    // motion, hence the additional check below.
    const belongs =
      last?.motion === layer.motion &&
      last?.direction === layer.direction &&
      String(last?.pivot) === String(layer.pivot);
    if (last && belongs) limbs.at(-1)!.push(layer);
    else limbs.push([layer]);
  }
  return limbs;
}

/** Figure with several colors, one of which is the bot's. */
export function HeritageFigure({
  design,
  paint,
  limbMotions,
  holds,
  life,
}: {
  design: HeritageAvatarDesign;
  paint: HeritagePaint;
  limbMotions: LimbMotions;
  /** True if its props include the paws. */
  holds: boolean;
  life: MascotLife;
}) {
  // Limbs are returned in the order of the layers, which is also the order of painting.
  return limbsOf(design.layers).map((layers) => {
    // The first layer can speak for the whole limb, since `limbsOf` only groups layers that agree
    // in these values. It exists because no limb is created empty.
    const { motion, pivot, direction, path: key } = layers[0]!;
    // `fill` names an entry of the paint and is not a color itself. Paws can be part of any layer,
    // so they are removed from each path if the props draw them.
    const paths = layers.map(({ path, fill, opacity }) => (
      <Path key={path} d={holds ? withoutPaws(path) : path} fill={paint[fill]} opacity={opacity} />
    ));
    // Layers without a motion, which have no limb to follow, get a plain group and only move with
    // the body.
    return motion ? (
      <AvatarArticulation
        key={key}
        life={life}
        limbMotion={limbMotions[motion]}
        pivot={pivot}
        direction={direction}
      >
        {paths}
      </AvatarArticulation>
    ) : (
      <G key={key}>{paths}</G>
    );
  });
}
