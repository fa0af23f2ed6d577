import {
  avatarEyeRects,
  avatarIdentitySeed,
  botEyeInk,
  ORGANIC_AVATAR_EYES,
  ORGANIC_AVATAR_VIEWBOX,
  organicAvatarEyeTilt,
  organicAvatarPath,
  type PartPose,
  SHIPPED_BOT_AVATAR_EYES,
  SHIPPED_BOT_AVATAR_VIEWBOX,
} from '@wemblix/client/avatars';
import { type ReactNode, useId } from 'react';
import { StyleSheet, View } from 'react-native';
import { Circle, ClipPath, Defs, G, Image, Mask, Path, Rect, Svg, Text } from 'react-native-svg';

import { type Theme, useTheme } from '../appearance/theme';
import type { PicturedMember } from './groupAvatar';
import { mobileBotAvatarPresentation } from './plainAvatar';

export const GROUP_SEAT_SIZE = 28;
export const GROUP_SEAT_LIMIT = 4;

export type GroupSeat =
  | { kind: 'member'; member: PicturedMember }
  /** The sign of a group, beside a member that is alone or in place of all. */
  | { kind: 'group' }
  | { kind: 'more'; count: number };

export function groupSeats(members: readonly PicturedMember[]): GroupSeat[] {
  const fits = members.length <= GROUP_SEAT_LIMIT;
  const seated = fits ? members : members.slice(0, GROUP_SEAT_LIMIT - 1);
  const seats: GroupSeat[] = seated.map((member) => ({ kind: 'member', member }));
  if (members.length < 2) seats.push({ kind: 'group' });
  if (!fits) seats.push({ kind: 'more', count: members.length - seated.length });
  return seats;
}

/** From one seat to the next: they overlap. */
export const groupSeatStep = (size = GROUP_SEAT_SIZE) => 0.625 * size;

export const groupSeatsWidth = (count: number, size = GROUP_SEAT_SIZE) =>
  count === 0 ? 0 : size + (count - 1) * groupSeatStep(size);

/** The clear margin around a seat that lies over another. */
export const groupSeatGap = (size = GROUP_SEAT_SIZE) => (2 * size) / 36;

/** A seat in units of its own; `box` is what of it fills the seat. */
interface SeatDrawing {
  box: { x: number; y: number; width: number };
  face: ReactNode;
  /** What it covers of the seat before it: its outline with a line of this width around it. */
  cover: (margin: number) => ReactNode;
}

const boxOf = (viewBox: string) => {
  const [x = 0, y = 0, width = 1] = viewBox.split(' ').map(Number);
  return { x, y, width };
};

/** In a mask, black hides. */
const hidden = (margin: number) =>
  ({ fill: 'black', stroke: 'black', strokeWidth: margin, strokeLinejoin: 'round' }) as const;

const GROUP_SIGN = 'M9.5 4L8 20M16 4L14.5 20M4.5 9H20M4 15H19.5';

function drawSeat(seat: GroupSeat, id: string, size: number, theme: Theme): SeatDrawing {
  const ink = theme.native.systemTertiaryLabel;
  if (seat.kind === 'member') return drawMember(seat.member, id, size, theme);
  if (seat.kind === 'group') {
    const sign = (color: string, strokeWidth: number) => (
      <Path
        d={GROUP_SIGN}
        fill="none"
        stroke={color}
        strokeWidth={strokeWidth}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    );
    const box = { x: 0, y: 0, width: 24 };
    return { box, face: sign(ink, 2), cover: (margin) => sign('black', 2 + margin) };
  }
  const fontSize = Math.round(0.74 * size);
  const count = {
    x: size / 2,
    y: size / 2 + 0.36 * fontSize,
    fontSize,
    fontFamily: 'sans-serif',
    fontWeight: '600',
    textAnchor: 'middle',
    children: `+${seat.count}`,
  } as const;
  return {
    box: { x: 0, y: 0, width: size },
    face: <Text {...count} fill={ink} />,
    cover: (margin) => <Text {...count} {...hidden(margin)} />,
  };
}

function drawMember(
  { botId, name, color: value }: PicturedMember,
  id: string,
  size: number,
  { tokens, native }: Theme,
): SeatDrawing {
  const shown = mobileBotAvatarPresentation(value);
  if (shown.kind === 'image') {
    const middle = size / 2;
    const round = { cx: middle, cy: middle, r: middle };
    return {
      box: { x: 0, y: 0, width: size },
      face: (
        <>
          <Defs>
            <ClipPath id={id}>
              <Circle {...round} />
            </ClipPath>
          </Defs>
          <Circle {...round} fill={native.fill} />
          <Image
            href={{ uri: shown.imageUrl }}
            width={size}
            height={size}
            preserveAspectRatio="xMidYMid slice"
            clipPath={`url(#${id})`}
          />
        </>
      ),
      cover: (margin) => <Circle {...round} {...hidden(margin)} />,
    };
  }

  const isShape = shown.kind === 'shape';
  const color = shown.kind === 'other' ? value : shown.color;
  const seed = avatarIdentitySeed(botId || name || color);
  const path = isShape ? shown.shapePath : organicAvatarPath(seed);
  const eyes = isShape ? SHIPPED_BOT_AVATAR_EYES : ORGANIC_AVATAR_EYES;
  return {
    box: boxOf(isShape ? SHIPPED_BOT_AVATAR_VIEWBOX : ORGANIC_AVATAR_VIEWBOX),
    face: (
      <>
        <Path d={path} fill={color} />
        <G
          fill={botEyeInk(color, tokens)}
          transform={isShape ? undefined : `rotate(${organicAvatarEyeTilt(seed)})`}
        >
          {avatarEyeRects(eyes).map((eye) => (
            <Rect key={eye.x} {...eye} />
          ))}
        </G>
      </>
    ),
    cover: (margin) => <Path d={path} {...hidden(margin)} />,
  };
}

/** The members of a group side by side, each over the one before it. */
export function GroupSeats({
  members,
  size = GROUP_SEAT_SIZE,
}: {
  members: readonly PicturedMember[];
  size?: number;
}) {
  const theme = useTheme();
  const id = useId().replace(/[^\w-]/g, '');
  const seats = groupSeats(members).map((seat, at) => {
    const { box, face, cover } = drawSeat(seat, `photo-${at}-${id}`, size, theme);
    const scale = size / box.width;
    const x = at * groupSeatStep(size) - scale * box.x;
    const place: PartPose['matrix'] = [scale, 0, 0, scale, x, -scale * box.y];
    return { key: at, place, face, cover: cover((2 * groupSeatGap(size)) / scale) };
  });
  /** Cuts away what the next seat covers. */
  const maskOf = (seat: number) => `seat-${seat}-${id}`;
  const width = groupSeatsWidth(seats.length, size);
  const whole = { x: 0, y: -size, width, height: 3 * size };
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.seats}>
      <Svg width={width} height={size}>
        <Defs>
          {seats.slice(1).map(({ place, cover }, at) => (
            <Mask key={maskOf(at)} id={maskOf(at)} maskUnits="userSpaceOnUse" {...whole}>
              <Rect {...whole} fill="white" />
              <G transform={place}>{cover}</G>
            </Mask>
          ))}
        </Defs>
        {seats.map(({ key, place, face }, at) => (
          <G key={key} mask={at < seats.length - 1 ? `url(#${maskOf(at)})` : undefined}>
            <G transform={place}>{face}</G>
          </G>
        ))}
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({ seats: { pointerEvents: 'none' } });
