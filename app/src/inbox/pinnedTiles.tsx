/*
 * Lays out pinned chats as a grid with three tiles to a line, where a tile shows an avatar above a
 * name. The grid measures its own width, derives one avatar size from it and hands that to all
 * tiles, so the avatars stay equal. Presses, long presses and accessibility actions go back to the
 * parent through three handlers, along with the chat they concern. The selected chat comes from a
 * context instead of a prop.
 */
import {
  botStateText,
  chatRecord,
  INBOX_ROW_ACTIONS,
  type InboxChat,
  type InboxRowAction,
  inboxRowActionList,
} from '@wemblix/client/inbox';
import { botNameWithRole } from '@wemblix/schema/bots';
import { memo, useContext, useState } from 'react';
import { Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useThemedStyles } from '../appearance/theme';
import { GroupAvatar } from '../avatars/groupAvatar';
import { RenderBoundary } from '../monitoring/renderBoundary';
import { Touchable } from '../ui/touchable';
import { InboxBotAvatar, SelectedChatContext } from './chatRows';
import { createRowStyles, PINNED_STRIP_PADDING, PINNED_TILE_PADDING } from './homeStyles';

const TILES_IN_A_LINE = 3;
const MAX_AVATAR_SIZE = 84;

/**
 * Takes the strip's padding off both sides, splits the rest into three columns, then takes off the
 * tile's own padding. Rounding down keeps a fraction of a point from pushing the third tile onto
 * the next line. On a wide strip the maximum wins, and the avatars stop growing.
 */
const avatarSizeFor = (stripWidth: number) =>
  Math.min(
    MAX_AVATAR_SIZE,
    Math.floor((stripWidth - 2 * PINNED_STRIP_PADDING) / TILES_IN_A_LINE - 2 * PINNED_TILE_PADDING),
  );

/**
 * The memoized tile compares these by identity: a parent that passes new functions on each render
 * makes the tiles render again.
 */
interface TileHandlers {
  onOpen: (chat: InboxChat) => void;
  onOrganize: (chat: InboxChat) => void;
  onAction: (action: InboxRowAction, chat: InboxChat) => void;
}

/** Pinned chats as a grid of avatars. */
export function PinnedTiles({
  chats,
  ...handlers
}: TileHandlers & { chats: readonly InboxChat[] }) {
  const styles = useThemedStyles(createRowStyles);
  // The width is unknown before the first layout, so the first render uses the largest size.
  const [avatarSize, setAvatarSize] = useState(MAX_AVATAR_SIZE);
  return (
    <View
      style={styles.pinnedTiles}
      onLayout={({ nativeEvent: { layout } }) => {
        // Browsers report a width of 0 while another screen is on top.
        if (layout.width) setAvatarSize(avatarSizeFor(layout.width));
      }}
    >
      {chats.map((chat) => (
        <RenderBoundary
          key={`${chat.kind}-${chatRecord(chat).id}`}
          record={chatRecord(chat)}
          operation="inbox.render"
        >
          <PinnedTile {...chat} avatarSize={avatarSize} {...handlers} />
        </RenderBoundary>
      ))}
    </View>
  );
}

/** Takes the chat's fields as props: the record keeps its identity, but not the object around it. */
const PinnedTile = memo(function PinnedTile({
  avatarSize,
  onOpen,
  onOrganize,
  onAction,
  ...chat
}: InboxChat & TileHandlers & { avatarSize: number }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createRowStyles);
  const record = chatRecord(chat);
  // A change of this context renders the tile even if its props are the same, so the selection
  // moves without new props.
  const isSelected = useContext(SelectedChatContext) === record.id;
  const actions = inboxRowActionList(record);
  const groupState = record.unread ? t('unread') : '';
  return (
    <Touchable
      role="button"
      accessibilityLabel={
        chat.kind === 'bot' ? botNameWithRole(chat.bot, t('Leader')) : chat.group.name
      }
      aria-valuetext={chat.kind === 'bot' ? botStateText(chat.bot, t) : groupState}
      aria-selected={isSelected}
      accessibilityActions={actions.map((name) => ({ name, label: t(INBOX_ROW_ACTIONS[name]) }))}
      onAccessibilityAction={({ nativeEvent }) => {
        // The event carries a plain string. Looking it up in the list gives it the action type and
        // drops names that this chat doesn't offer.
        const action = actions.find((name) => name === nativeEvent.actionName);
        if (action) onAction(action, chat);
      }}
      onPress={() => onOpen(chat)}
      onLongPress={() => onOrganize(chat)}
      style={[styles.pinnedTile, isSelected && styles.pinnedTileSelected]}
    >
      {chat.kind === 'bot' ? (
        <InboxBotAvatar bot={chat.bot} size={avatarSize} />
      ) : (
        <GroupAvatar members={chat.group.members} size={avatarSize} />
      )}
      <Text numberOfLines={1} style={[styles.pinnedName, record.unread && styles.pinnedNameUnread]}>
        {record.name}
      </Text>
    </Touchable>
  );
});
