/*
 * Lays out the rows and headings of the inbox without loading or changing anything. BotRow and
 * GroupRow derive their texts from a chat and hand them to ConversationRow, which is also used
 * directly for rows that aren't tied to a selected chat. Presses go back to the parent with the
 * chat itself. Two contexts carry what concerns the whole list, the open chat and the narrow
 * layout, so parents needn't pass them through each row.
 */
import {
  botRowTexts,
  groupRowTexts,
  type InboxBot,
  type InboxChat,
  type InboxGroup,
} from '@wemblix/client/inbox';
import { BOT_ROLE_SEPARATOR } from '@wemblix/schema/bots';
import { createContext, memo, type ReactNode, useContext } from 'react';
import { Text, View } from 'react-native';

import { FirstPictureContext } from '../appearance/firstPicture';
import { useI18n } from '../appearance/language';
import { useTheme, useThemedStyles } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { GroupAvatar } from '../avatars/groupAvatar';
import { NativeSymbol } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import { createRowStyles, ROW_AVATAR_SIZE } from './homeStyles';
import { SectionChevron } from './sectionChevron';

/** Id of the chat that is open next to the inbox. */
export const SelectedChatContext = createContext<string | undefined>(undefined);
/** True if the inbox is narrower than most phones. */
export const CompactRowsContext = createContext(false);

interface ConversationRowProps {
  /** Highlights the row while this chat is open next to the inbox. */
  chatId?: string;
  title: string;
  role?: string;
  preview: string;
  time: string;
  avatar: ReactNode;
  unread: boolean;
  accessibilityLabel: string;
  /** Visible text that isn't part of the label. */
  accessibilityDetail?: string;
  accessibilityHint?: string;
  onPress: () => void;
  onLongPress?: () => void;
}

/** A row for a chat or one of its events: avatar, name and latest message. */
export function ConversationRow(props: ConversationRowProps) {
  // Role and time may be empty strings. They are turned into booleans before the check, because
  // React Native fails on a bare string inside a View.
  const { chatId, title, role, preview, time, avatar, unread, onPress, onLongPress } = props;
  const styles = useThemedStyles(createRowStyles);
  // The second condition matters when no chat is open: the context is then undefined, and a row
  // without chatId would match it and be highlighted.
  const isSelected = useContext(SelectedChatContext) === chatId && chatId !== undefined;
  const isCompact = useContext(CompactRowsContext);
  return (
    <Touchable
      role="button"
      accessibilityLabel={props.accessibilityLabel}
      aria-valuetext={props.accessibilityDetail}
      accessibilityHint={props.accessibilityHint}
      onPress={onPress}
      onLongPress={onLongPress}
      style={[styles.row, isCompact && styles.compactRow, isSelected && styles.rowSelected]}
    >
      {avatar}
      <View style={styles.rowText}>
        <View style={styles.rowLine}>
          <Text numberOfLines={1} style={styles.name}>
            {title}
            {Boolean(role) && <Text style={styles.role}>{BOT_ROLE_SEPARATOR + role}</Text>}
          </Text>
          {Boolean(time) && <Text style={styles.time}>{time}</Text>}
          {unread && <View aria-hidden style={styles.unreadDot} />}
        </View>
        <Text numberOfLines={1} style={[styles.preview, unread && styles.previewUnread]}>
          {preview}
        </Text>
      </View>
    </Touchable>
  );
}

/**
 * Without onLongPress a row also loses its hint, so screen readers don't announce a gesture that
 * does nothing.
 */
interface ChatRowProps {
  /** Start of the current day. */
  day: number;
  onPress: (chat: InboxChat) => void;
  onLongPress?: (chat: InboxChat) => void;
}

/**
 * memo skips a render only while the bot, the day and both callbacks stay identical. That is why
 * the row takes the start of the day instead of the current time, and why the callbacks receive
 * the chat: the parent can pass one stable function to all rows.
 */
export const BotRow = memo(function BotRow({
  bot,
  day,
  onPress,
  onLongPress,
}: ChatRowProps & { bot: InboxBot }) {
  const { t } = useI18n();
  // The visible texts and the spoken label come from the same call, so a change to one of them
  // should be checked against the other.
  const { role, preview, time, label } = botRowTexts(bot, day, t);
  const hint = t('Long press to pin, move, or silence notifications');
  return (
    <ConversationRow
      chatId={bot.id}
      title={bot.name}
      role={role}
      preview={preview}
      time={time}
      unread={bot.unread}
      avatar={<InboxBotAvatar bot={bot} size={ROW_AVATAR_SIZE} />}
      accessibilityLabel={label}
      accessibilityHint={onLongPress && hint}
      onPress={() => onPress({ kind: 'bot', bot })}
      onLongPress={onLongPress && (() => onLongPress({ kind: 'bot', bot }))}
    />
  );
});

/**
 * Adds the state of the bot to its picture: status, paused and muted. A bot without notifyOnFinish
 * counts as muted, and a set pausedAt counts as paused, whatever its time.
 */
export function InboxBotAvatar({ bot, size }: { bot: InboxBot; size: number }) {
  const { avatarSet } = bot;
  // Two avatar sets get live motion. Any other set, or none at all, gets lazy motion.
  const isLively = avatarSet === 'wemblet' || avatarSet === 'mesoamerica';
  return (
    <BotAvatar
      color={bot.color}
      avatarSet={avatarSet}
      identity={bot.id}
      size={size}
      status={bot.status}
      paused={Boolean(bot.pausedAt)}
      muted={!bot.notifyOnFinish}
      motion={isLively ? 'live' : 'lazy'}
    />
  );
}

/**
 * Works like BotRow, with the same conditions for memo. Groups have no role, and their hint leaves
 * out notifications because these can't be silenced for a group.
 */
export const GroupRow = memo(function GroupRow({
  group,
  day,
  onPress,
  onLongPress,
}: ChatRowProps & { group: InboxGroup }) {
  const { t } = useI18n();
  const { preview, time, label } = groupRowTexts(group, day, t);
  const hint = t('Long press to pin or move to a section');
  return (
    <ConversationRow
      chatId={group.id}
      title={group.name}
      preview={preview}
      time={time}
      unread={group.unread}
      avatar={<GroupAvatar members={group.members} size={ROW_AVATAR_SIZE} />}
      accessibilityLabel={label}
      accessibilityHint={onLongPress && hint}
      onPress={() => onPress({ kind: 'group', group })}
      onLongPress={onLongPress && (() => onLongPress({ kind: 'group', group }))}
    />
  );
});

/** Heading of a collapsible section. */
export function SectionToggle(props: {
  title: string;
  count?: number;
  collapsed: boolean;
  onPress: () => void;
}) {
  // The parent owns the collapsed state; a press merely reports itself. A count of 0 is shown,
  // since only undefined hides it, and the spoken value then becomes an empty string.
  const { title, count, collapsed, onPress } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createRowStyles);
  // While this context is true, the chevron is left out. The heading can still be pressed, and its
  // label still says whether it expands or collapses.
  const isFirstPicture = useContext(FirstPictureContext);
  const name = { name: title };
  return (
    <Touchable
      role="button"
      accessibilityLabel={collapsed ? t('Expand {name}', name) : t('Collapse {name}', name)}
      aria-expanded={!collapsed}
      // Android drops the label when this becomes undefined.
      aria-valuetext={String(count ?? '')}
      onPress={onPress}
      style={styles.sectionToggle}
    >
      <Text numberOfLines={1} style={styles.sectionTitle}>
        {title}
      </Text>
      {count !== undefined && <Text style={styles.sectionCount}>{count}</Text>}
      {!isFirstPicture && <SectionChevron collapsed={collapsed} />}
    </Touchable>
  );
}

/** Opens the archived chats; hidden if there are none. */
export function ArchivedChatsRow({ count, onPress }: { count: number; onPress: () => void }) {
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createRowStyles);
  // The return comes after the hooks because React needs the same hooks at each render. With an
  // earlier return, a count going from 0 to 3 would add hooks and fail.
  if (count < 1) return null;
  return (
    <Touchable
      role="button"
      accessibilityLabel={`${t('Archived')}, ${count}`}
      onPress={onPress}
      style={styles.archivedRow}
    >
      <Text style={styles.sectionTitle}>{t('Archived')}</Text>
      <Text style={styles.sectionCount}>{count}</Text>
      <NativeSymbol android="chevron-forward" size={12} color={native.tertiaryLabel} />
    </Touchable>
  );
}
