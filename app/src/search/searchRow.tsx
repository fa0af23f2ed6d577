/*
 * Draws one search result as a pressable row: a picture, a title with an optional label, and an
 * optional preview below. The row component hands its whole `row` back through `onPress`, so a
 * list can share one callback between its rows. The picture component reads the same `row` to
 * choose between a group avatar, a bot avatar and an icon. Both components take their styles from
 * one themed factory.
 */
import { typeScale } from '@wemblix/client/appearance';
import type { SearchRow } from '@wemblix/client/search';
import type { SearchHitKind } from '@wemblix/schema/thread';
import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { GroupAvatar } from '../avatars/groupAvatar';
import { NativeSymbol, type SymbolName } from '../ui/symbol';
import { Touchable } from '../ui/touchable';

/**
 * Used for both avatars and the icon circle, so that the texts line up whichever picture a row
 * has.
 */
const AVATAR_SIZE = 54;

/**
 * The `Record` type makes the compiler demand an icon as soon as the schema gains another kind.
 */
const kindIcons: Record<SearchHitKind, SymbolName> = {
  conversation: 'chatbubbles-outline',
  message: 'chatbubble-outline',
  file: 'document-outline',
  link: 'link-outline',
  routine: 'time-outline',
};

interface SearchResultRowProps {
  row: SearchRow;
  onPress: (row: SearchRow) => void;
}

/**
 * `memo` skips the render while `row` and `onPress` keep their identity, so a callback created
 * anew on each render would defeat it.
 */
export const SearchResultRow = memo(function SearchResultRow({
  row,
  onPress,
}: SearchResultRowProps) {
  const styles = useThemedStyles(createStyles);
  // Missing parts are left out of the spoken label: the title "Tea" with the preview "Hot" and no
  // label is read as "Tea, Hot".
  const { title, label, preview } = row;
  return (
    <Touchable
      role="button"
      accessibilityLabel={[title, label, preview].filter(Boolean).join(', ')}
      onPress={() => onPress(row)}
      style={styles.row}
    >
      <RowPicture row={row} />
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.title}>
            {title}
          </Text>
          {label && <Text style={styles.label}>{label}</Text>}
        </View>
        {Boolean(preview) && (
          <Text numberOfLines={2} style={styles.preview}>
            {preview}
          </Text>
        )}
      </View>
    </Touchable>
  );
});

function RowPicture({ row: { kind, bot, group } }: { row: SearchRow }) {
  const { native } = useTheme();
  const styles = useThemedStyles(createStyles);
  // A group takes precedence if the row has a bot as well.
  if (group) return <GroupAvatar members={group.members} size={AVATAR_SIZE} />;
  if (bot)
    return (
      <BotAvatar
        color={bot.color}
        avatarSet={bot.avatarSet}
        identity={bot.id}
        size={AVATAR_SIZE}
        status={bot.status}
        paused={Boolean(bot.pausedAt)}
      />
    );
  // Data from the server may hold a kind that the map lacks despite its type, hence the fallback
  // icon.
  return (
    <View style={styles.icon}>
      <NativeSymbol android={kindIcons[kind] ?? 'search'} size={24} color={native.secondaryLabel} />
    </View>
  );
}

/**
 * Only the title may shrink, so a long one is truncated while the label beside it keeps its full
 * width.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 10,
    },
    icon: {
      width: AVATAR_SIZE,
      height: AVATAR_SIZE,
      borderRadius: AVATAR_SIZE / 2,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: native.fill,
    },
    texts: { flex: 1, gap: 3 },
    line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    title: { flexShrink: 1, ...typeScale.cardTitle, color: native.label },
    label: { flexShrink: 0, ...typeScale.caption, color: native.tertiaryLabel },
    preview: { ...typeScale.secondary, color: native.secondaryLabel },
  });
