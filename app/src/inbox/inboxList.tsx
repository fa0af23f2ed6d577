/*
 * Turns the items of the inbox into rows: the pinned strip, headings of spaces and sections, bots
 * and groups, plus a footer below them. Each item passes through a wrapper with an error boundary
 * and then a switch on its type. The rows keep no state of their own; everything they need comes
 * from a shared context object, and most presses go back through its callbacks. Opening a space's
 * settings or the archived chats navigates directly. While content is being shared, the menus for
 * managing spaces and sections are left out.
 */
import { PRIMARY_WEMBLET_AVATAR } from '@wemblix/client/avatars';
import {
  canDeleteInboxSpace,
  type InboxChat,
  type InboxItem,
  type InboxRowAction,
  type InboxSpace,
  inboxItemKey,
  type SectionHeading,
  type SpaceHeading,
} from '@wemblix/client/inbox';
import { router } from 'expo-router';
import { Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme, useThemedStyles } from '../appearance/theme';
import { AvatarRow } from '../avatars/avatarVisibility';
import { BotAvatar } from '../avatars/botAvatar';
import { RenderBoundary } from '../monitoring/renderBoundary';
import { GlassIconButton } from '../ui/glass';
import { type MenuAction, MenuView } from '../ui/menu';
import { Touchable } from '../ui/touchable';
import { ArchivedChatsRow, BotRow, GroupRow, SectionToggle } from './chatRows';
import { createRowStyles } from './homeStyles';
import { PinnedTiles } from './pinnedTiles';

/** Data and callbacks for all rows of the inbox. */
interface InboxRowContext {
  day: number;
  selectedSpaceId?: string;
  /** The inbox is used to select a bot for shared content. */
  sharing: boolean;
  /** A space is being selected or deleted. */
  spaceBusy: boolean;
  /** Spaces can't be deleted now. */
  spaceUncertain: boolean;
  openChat: (chat: InboxChat) => void;
  organizeChat: (chat: InboxChat) => void;
  runRowAction: (action: InboxRowAction, chat: InboxChat) => void;
  /**
   * Receives the state that is wanted after the press, not the current one.
   */
  toggleCollapsed: (key: string, isCollapsed: boolean) => void;
  chooseInboxSpace: (spaceId: string) => void;
  confirmDeleteSpace: (space: InboxSpace) => void;
  deleteSection: (section: { id: string; name: string; spaceId: string }) => void;
}

type InboxListItemProps = InboxRowContext & { item: InboxItem };

/**
 * The boundary lies inside the avatar row and around a single item, so an error while rendering
 * leaves the neighbouring items intact. The pinned strip is one item with several chats, though: a
 * faulty tile has to be contained within `PinnedTiles`, or the whole strip would be lost.
 */
export const InboxListItem = (props: InboxListItemProps) => (
  <AvatarRow id={inboxItemKey(props.item)}>
    <RenderBoundary record={props.item} operation="inbox.render">
      <ItemRow {...props} />
    </RenderBoundary>
  </AvatarRow>
);

/**
 * `context` is everything except `item`, so the headings get all callbacks passed on without
 * listing them.
 */
function ItemRow({ item, ...context }: InboxListItemProps) {
  const { day, sharing, openChat, organizeChat } = context;
  switch (item.type) {
    case 'pinned':
      return (
        <PinnedTiles
          chats={item.chats}
          onOpen={openChat}
          onOrganize={organizeChat}
          onAction={context.runRowAction}
        />
      );
    case 'heading':
      // `space` tells the two kinds of headings apart, also for the compiler, which narrows `item`
      // to the matching type in each branch.
      return item.space ? (
        <SpaceHeadingRow heading={item} {...context} />
      ) : (
        <SectionHeadingRow heading={item} {...context} />
      );
    // While sharing, a long press does nothing, as the list then serves to select a bot and not to
    // organize chats.
    case 'bot':
      return (
        <BotRow
          bot={item.bot}
          day={day}
          onPress={openChat}
          onLongPress={sharing ? undefined : organizeChat}
        />
      );
    case 'group':
      return (
        <GroupRow group={item.group} day={day} onPress={openChat} onLongPress={organizeChat} />
      );
  }
}

// Headings aren't `collapsable`: without a view of their own, TalkBack may read the first chat
// below them before their menu.

function SpaceHeadingRow({ heading, ...context }: InboxRowContext & { heading: SpaceHeading }) {
  const { title, space } = heading;
  // `spaceBusy` disables the title, so no second space can be chosen while a selection or deletion
  // is still running.
  const { selectedSpaceId, spaceBusy, chooseInboxSpace } = context;
  const styles = useThemedStyles(createRowStyles);
  // Without a `selectedSpaceId`, no heading is marked as selected.
  const isSelected = space.id === selectedSpaceId;
  return (
    <View collapsable={false} style={styles.spaceHeading}>
      <Touchable
        role="button"
        accessibilityLabel={title}
        aria-selected={isSelected}
        disabled={spaceBusy}
        onPress={() => chooseInboxSpace(space.id)}
        style={styles.spaceSelect}
      >
        <Text
          numberOfLines={1}
          style={[styles.spaceTitle, isSelected && styles.spaceTitleSelected]}
        >
          {title}
        </Text>
      </Touchable>
      {!context.sharing && <SpaceMenu space={space} {...context} />}
    </View>
  );
}

function SpaceMenu({
  space,
  spaceUncertain,
  confirmDeleteSpace,
}: InboxRowContext & { space: InboxSpace }) {
  const { t } = useI18n();
  const { id: spaceId, name } = space;
  // Settings are offered for every space. The delete entry is missing if the space can't be
  // deleted at all, but stays visible and disabled if it only can't be deleted at the moment.
  const actions: MenuAction[] = [{ id: 'settings', title: t('Settings') }];
  if (canDeleteInboxSpace(space))
    actions.push({
      id: 'delete',
      title: t('Delete space'),
      attributes: { destructive: true, disabled: spaceUncertain },
    });
  return (
    <MenuView
      actions={actions}
      onPressAction={({ nativeEvent }) => {
        // Every id other than `delete` leads to the settings, so a further action needs a branch
        // of its own before this `else`. The name is passed along as a route parameter next to the
        // id.
        if (nativeEvent.event === 'delete') confirmDeleteSpace(space);
        else router.navigate({ pathname: '/space', params: { spaceId, name } });
      }}
    >
      <MoreButton label={t('Space actions for {name}', { name })} />
    </MenuView>
  );
}

/** The "…" button. Without `onPress`, the surrounding menu handles the press. */
function MoreButton(props: { label: string; of?: string; onPress?: () => void }) {
  const { native } = useTheme();
  const styles = useThemedStyles(createRowStyles);
  // Passing on an undefined `onPress` is intended: in `SpaceMenu` the press belongs to the menu,
  // while a section heading sets its own handler.
  return (
    <View style={styles.moreButton}>
      <GlassIconButton
        android="ellipsis-horizontal"
        accessibilityLabel={props.label}
        of={props.of}
        size={44}
        iconSize={18}
        color={native.secondaryLabel}
        onPress={props.onPress}
      />
    </View>
  );
}

function SectionHeadingRow({ heading, ...context }: InboxRowContext & { heading: SectionHeading }) {
  // The count is shown only for a collapsed section, whose chats can't be seen. `section` is
  // missing for headings that don't stand for a deletable section, and these get no button.
  const { key, title, section, collapsed, count } = heading;
  const { t } = useI18n();
  const styles = useThemedStyles(createRowStyles);
  // `name: title` comes after the spread, so the callback receives the name as shown in the
  // heading even if `section` has a `name` too.
  return (
    <View collapsable={false} style={styles.sectionHeading}>
      <SectionToggle
        title={title}
        count={collapsed ? count : undefined}
        collapsed={collapsed}
        onPress={() => context.toggleCollapsed(key, !collapsed)}
      />
      {section && !context.sharing && (
        <View style={styles.sectionMenu}>
          <MoreButton
            label={t('Delete section')}
            of={title}
            onPress={() => context.deleteSection({ ...section, name: title })}
          />
        </View>
      )}
    </View>
  );
}

/** Shown below the chats. `createFirstBot` is set if there are none. */
export function InboxListFooter(props: { createFirstBot?: () => void; archivedCount: number }) {
  // The button for a first bot depends only on whether the callback is passed. The archived row is
  // rendered in either case and gets the count, even if it is 0.
  return (
    <>
      {props.createFirstBot && <FirstBotButton onPress={props.createFirstBot} />}
      <ArchivedChatsRow
        count={props.archivedCount}
        onPress={() => router.navigate('/archived-bots')}
      />
    </>
  );
}

function FirstBotButton({ onPress }: { onPress: () => void }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createRowStyles);
  // Color, set and identity come from one shared constant, so the picture belongs to a single
  // avatar. The whole area, picture and text, is one button.
  const { avatarSet, avatarValue, name } = PRIMARY_WEMBLET_AVATAR;
  return (
    <Touchable role="button" onPress={onPress} style={styles.firstBot}>
      <BotAvatar color={avatarValue} avatarSet={avatarSet} identity={name} size={96} />
      <Text style={styles.firstBotText}>{t('Tap + to create a bot')}</Text>
    </Touchable>
  );
}
