/*
 * Shows a group as a row of overlapping seats. `groupSeats` decides who gets a seat, and the width
 * functions turn the number of seats into a layout. `GroupSeats` positions them absolutely, so
 * they don't stretch their container, and it needs the computed width.
 */
import { StyleSheet, Text, View } from 'react-native';

import { useTheme } from '../appearance/theme';
import { BotAvatar } from './botAvatar';
import type { PicturedMember } from './groupAvatar';
import { Path, Svg } from './svg';

export const GROUP_SEAT_SIZE = 28;
export const GROUP_SEAT_LIMIT = 4;

export type GroupSeat =
  | { kind: 'member'; member: PicturedMember }
  /** Group symbol, shown beside a single member or if there is none. */
  | { kind: 'group' }
  | { kind: 'more'; count: number };

/**
 * The count takes a seat of its own, so there are at most four: four members all fit, but of six
 * only three are shown, followed by "+3".
 */
export function groupSeats(members: readonly PicturedMember[]): GroupSeat[] {
  const fits = members.length <= GROUP_SEAT_LIMIT;
  const seated = fits ? members : members.slice(0, GROUP_SEAT_LIMIT - 1);
  const seats: GroupSeat[] = seated.map((member) => ({ kind: 'member', member }));
  if (members.length < 2) seats.push({ kind: 'group' });
  if (!fits) seats.push({ kind: 'more', count: members.length - seated.length });
  return seats;
}

/** Distance between two seats, which overlap. */
export const groupSeatStep = (size = GROUP_SEAT_SIZE) => 0.625 * size;

/**
 * Only one seat counts in full, and each further one adds a step: four seats of 28 take 28 + 3 ×
 * 17.5 = 80.5. Without the check, no seats would still give 10.5.
 */
export const groupSeatsWidth = (count: number, size = GROUP_SEAT_SIZE) =>
  count === 0 ? 0 : size + (count - 1) * groupSeatStep(size);

const GROUP_SIGN = 'M9.5 4L8 20M16 4L14.5 20M4.5 9H20M4 15H19.5';

function Seat({ seat, size }: { seat: GroupSeat; size: number }) {
  const { native } = useTheme();
  const ink = native.systemTertiaryLabel;
  if (seat.kind === 'member') {
    const { botId, name, color, avatarSet } = seat.member;
    return <BotAvatar color={color} avatarSet={avatarSet} identity={botId || name} size={size} />;
  }
  if (seat.kind === 'more')
    return (
      <Text style={[styles.more, { color: ink, fontSize: Math.round(0.5 * size) }]}>
        {`+${seat.count}`}
      </Text>
    );
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24">
      <Path d={GROUP_SIGN} fill="none" stroke={ink} strokeWidth={2} strokeLinecap="round" />
    </Svg>
  );
}

/** Row of overlapping avatars of a group's members. */
export function GroupSeats({
  members,
  size = GROUP_SEAT_SIZE,
}: {
  members: readonly PicturedMember[];
  size?: number;
}) {
  const seats = groupSeats(members);
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={[styles.seats, { width: groupSeatsWidth(seats.length, size), height: size }]}
    >
      {seats.map((seat, at) => {
        // Members without an ID use their position. The other kinds occur at most once per row, so
        // their name is unique.
        const key = seat.kind === 'member' ? (seat.member.botId ?? at) : seat.kind;
        return (
          <View key={key} style={[styles.seat, { start: at * groupSeatStep(size), width: size }]}>
            <Seat seat={seat} size={size} />
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  seats: { pointerEvents: 'none' },
  seat: { position: 'absolute', top: 0, bottom: 0, alignItems: 'center', justifyContent: 'center' },
  more: { fontWeight: '600' },
});
