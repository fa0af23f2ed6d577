'use no memo'; // See `stillDrawing`.
import type { LogoAvatarActivity, PageColors } from '@wemblix/client/avatars';
import type { ComponentType } from 'react';

import { MovingGroup } from './animatedSvg';
import { ARROW, Clipped, cues, keys, pages, screen, type TaskProps } from './logoAvatarProps';
import { G, Path, Rect } from './svg';

/** Props of the plain mascot. It only holds them while reading, writing or using the computer. */
export function PlainTaskProps({
  id,
  life,
  stroke,
  compact,
  page: { foreground, background },
}: TaskProps & { compact: boolean; page: PageColors }) {
  // Undefined for an activity without an entry, in which case nothing is rendered, not even the
  // group.
  const Held = PLAIN_HELD[life.activity];
  return (
    Held && (
      <G
        fill="none"
        stroke={foreground}
        strokeWidth={stroke}
        strokeLinecap="round"
        strokeLinejoin="round"
      >
        <Held
          id={id}
          life={life}
          compact={compact}
          foreground={foreground}
          background={background}
        />
      </G>
    )
  );
}

/**
 * `stroke` is left out because the surrounding group sets the width, which the paths inherit.
 */
interface PlainHeldProps extends Omit<TaskProps, 'stroke'>, PageColors {
  /**
   * Drops fine details: the moving line of the book, and the stand and selection of the computer.
   * Writing looks the same either way.
   */
  compact: boolean;
}

/**
 * These components may be called like plain functions, so they can't use hooks.
 */
const PLAIN_HELD: Partial<Record<LogoAvatarActivity, ComponentType<PlainHeldProps>>> = {
  // The fill hides whatever lies behind the book, while the outline comes from the group. The
  // spine at x 50 halves the pages, which reach from 22 to 78.
  reading: ({ id, life, compact, background }) => (
    <>
      <Path d="M22 76Q36 71 50 77Q64 71 78 76V96Q64 91 50 97Q36 91 22 96Z" fill={background} />
      <Path d="M50 77V97" />
      <Clipped id={`pages-${id}`} inside={pages}>
        <Path d="M28 84H43M57 84H72" opacity={0.8} />
        {!compact && (
          <MovingGroup follows={life.frame} at={cues.page}>
            <Path d="M27 81.5H36" />
          </MovingGroup>
        )}
      </Clipped>
    </>
  ),
  // The two halves of the upper row follow separate cues, so they can move independently. The long
  // key below them stays put.
  writing: ({ id, life, background }) => (
    <>
      <Rect x={22} y={75} width={56} height={22} rx={3} fill={background} />
      <Clipped id={`keys-${id}`} inside={keys}>
        <MovingGroup follows={life.frame} at={cues.keyLeft}>
          <Path d="M29 82H35M40 82H46" />
        </MovingGroup>
        <MovingGroup follows={life.frame} at={cues.keyRight}>
          <Path d="M54 82H60M65 82H71" />
        </MovingGroup>
        <Path d="M36 90H64" opacity={0.85} />
      </Clipped>
    </>
  ),
  // The outer matrix places the arrow at 31, 75, so the pointer cue only describes movement from
  // there. The arrow is filled and therefore overrides the stroke of the group.
  computer: ({ id, life, compact, foreground, background }) => (
    <>
      <Rect x={22} y={72} width={56} height={24} rx={3} fill={background} />
      {!compact && <Path d="M47 96V98M39 98H61" />}
      <Clipped id={`screen-${id}`} inside={screen}>
        {!compact && (
          <MovingGroup follows={life.frame} at={cues.selection}>
            <Rect x={53} y={80} width={16} height={11} rx={1} />
          </MovingGroup>
        )}
        <G transform={[1, 0, 0, 1, 31, 75]}>
          <MovingGroup follows={life.frame} at={cues.pointer}>
            <Path d={ARROW} fill={foreground} stroke="none" />
          </MovingGroup>
        </G>
      </Clipped>
    </>
  ),
};
