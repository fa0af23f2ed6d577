/*
 * Combines up to three faces into one square picture. An empty group gets a symbol, a single
 * member fills the square, two members sit on a diagonal and three form a triangle. In larger
 * groups, a number takes the third place.
 */
import type { GroupMember } from '@wemblix/schema/bots';
import { memo } from 'react';
import { StyleSheet, Text, View, type ViewStyle } from 'react-native';

import { useTheme } from '../appearance/theme';
import { NativeSymbol } from '../ui/symbol';
import { BotAvatar } from './botAvatar';

/** The fields of a member that its avatar needs. */
export type PicturedMember = Pick<GroupMember, 'color'> & Partial<GroupMember>;

/**
 * With a size of 54, two faces get 35 each, and three or more get 29. Both are more than half, so
 * neighbors overlap.
 */
const sizeOf = (count: number, size: number) => {
  if (count < 2) return size;
  return Math.round(size * (count === 2 ? 0.65 : 0.54));
};

/** Avatar of a group, which combines the avatars of its first members. */
export const GroupAvatar = memo(function GroupAvatar({
  members,
  size = 54,
}: {
  members: readonly PicturedMember[];
  size?: number;
}) {
  const { native } = useTheme();
  const count = members.length;
  const small = sizeOf(count, size);
  const disc = {
    width: small,
    height: small,
    borderRadius: small / 2,
    backgroundColor: native.fillPressed,
  };
  if (count === 0) {
    return (
      <View
        aria-hidden
        importantForAccessibility="no-hide-descendants"
        style={[styles.centred, disc]}
      >
        <NativeSymbol
          android="people"
          size={Math.round(0.45 * size)}
          color={native.secondaryLabel}
        />
      </View>
    );
  }

  // A single member uses the first place, which is the whole square because its face isn't shrunk.
  const places: ViewStyle[] =
    count < 3
      ? [
          { left: 0, top: 0 },
          { right: 0, bottom: 0 },
        ]
      : [
          { left: (size - small) / 2, top: 0 },
          { left: 0, bottom: 0 },
          { right: 0, bottom: 0 },
        ];
  // Five members show two faces and "+3". The number is at least 2, since a third member would
  // still have fitted by itself.
  const shown = members.slice(0, count > 3 ? 2 : count);
  return (
    <View style={{ width: size, height: size }}>
      {shown.map(({ botId, name, color, avatarSet, status, pausedAt }, at) => (
        <View key={botId ?? at} style={[styles.face, places[at]]}>
          <BotAvatar
            color={color}
            avatarSet={avatarSet}
            identity={botId || name}
            size={small}
            status={status}
            paused={!!pausedAt}
          />
        </View>
      ))}
      {count > 3 && (
        <View style={[styles.face, styles.centred, places[2], disc]}>
          <Text style={[styles.more, { color: native.label }]}>{`+${count - 2}`}</Text>
        </View>
      )}
    </View>
  );
});

const styles = StyleSheet.create({
  face: { position: 'absolute' },
  centred: { alignItems: 'center', justifyContent: 'center' },
  more: { fontSize: 10, fontWeight: '600' },
});
