/*
 * Draws the title in the header of a chat and decides what pressing it opens. A screen publishes
 * an entry under its route key, and the header for that route subscribes to it. Header and screen
 * share nothing else here, so both must use the same key. Entries live in a store of the module
 * and stay there until the function returned on publishing is called.
 */
import { displayName } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { botNameWithRole, type GroupMember } from '@wemblix/schema/bots';
import { router } from 'expo-router';
import { useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { FadeIn, FadeOut } from 'react-native-reanimated';

import { useI18n } from '../appearance/language';
import { useStackedSettings } from '../appearance/textScale';
import { useMobileTokens, useThemedStyles } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { GroupSeats } from '../avatars/groupSeats';
import { useInboxBot, useInboxGroup } from '../chats/chatDirectory';
import { createThreadHeaderStyles, GlassSurface, HEADER_TITLE_MAX_FONT_SCALE } from '../ui/glass';
import { Animated } from '../ui/libraries';
import { Touchable } from '../ui/touchable';
import type { RosterBot } from './threadContext';

// The header renders before its screen has loaded. Until the screen publishes a title, the header
// uses the route parameters and the data of the inbox.

export interface ChatTitleEntry {
  /**
   * Only the id and color are certain, so code that reads the other fields must cope with their
   * absence.
   */
  bot?: Partial<RosterBot> & Pick<RosterBot, 'id' | 'color'>;
  /** Status of the bot's run. */
  status?: string | null;
  composing: boolean;
  name?: string;
  members?: readonly GroupMember[];
  /** Route that `onPress` opens. */
  opens?: ScreenRoute;
}

/**
 * Route parameters are strings: a chat is read-only if `readOnly` is exactly "1".
 */
export interface ChatRouteParams {
  botId?: string;
  groupId?: string;
  name?: string;
  readOnly?: string;
}

/** Keyed by the key of the route. */
const titles = createObservableStore<ReadonlyMap<string, ChatTitleEntry>>(new Map());

/** Sets the header title of a screen. Returns a function that removes it. */
export function publishChatTitle(routeKey: string, entry: ChatTitleEntry): () => void {
  // Copies the map instead of changing it, since readers may still hold the previous snapshot.
  titles.update((shown) => new Map(shown).set(routeKey, entry));
  return () =>
    titles.update((shown) => {
      // The screen may have published a newer title.
      if (shown.get(routeKey) !== entry) return shown;
      // Reached only while this very entry is shown. If a screen publishes A, then B, and then
      // removes A, the check above keeps B.
      const others = new Map(shown);
      others.delete(routeKey);
      return others;
    });
}

interface ChatPlace {
  botId?: string;
  groupId?: string;
  readOnly: boolean;
}

interface ScreenRoute {
  pathname: `/${string}`;
  params: Record<string, string>;
}

/** Returns the route that the header title opens; undefined for archived chats. */
export function chatTitleRoute({
  name,
  ...chat
}: ChatPlace & { name?: string }): ScreenRoute | undefined {
  // `name` is split off above, so `chat` can be passed on as it is. A bot leads to its profile;
  // groups, archived chats and chats without an id are left to `chatSettingsRoute`.
  const { botId, groupId, readOnly } = chat;
  if (readOnly || groupId || !botId) return chatSettingsRoute(chat);
  // Parameters must be strings, so a missing name becomes an empty one.
  return { pathname: '/bot-profile', params: { botId, name: name ?? '' } };
}

/**
 * The order of the checks matters: read-only rules out any route, even for a group, and a group id
 * wins over a bot id.
 */
export function chatSettingsRoute({
  botId,
  groupId,
  readOnly,
}: ChatPlace): ScreenRoute | undefined {
  if (readOnly) return undefined;
  if (groupId) return { pathname: '/group-settings', params: { groupId } };
  return botId ? { pathname: '/bot-settings', params: { botId } } : undefined;
}

interface ChatHeaderTitleProps {
  routeKey: string;
  params: ChatRouteParams;
}

export function ChatHeaderTitle({ routeKey, params }: ChatHeaderTitleProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createThreadHeaderStyles);
  const { botId, groupId } = params;
  // Read even if a title is published: hooks must run on every render, and the members are needed
  // as a fallback below.
  const known = useInboxEntry(params);
  // Selects the entry of this route, so a title published for another screen doesn't render this
  // header again.
  const published = useSyncExternalStore(titles.subscribe, () =>
    titles.getSnapshot().get(routeKey),
  );
  // The published entry replaces the known one as a whole. If it has no `opens`, the title can't
  // be pressed, even if the inbox data would give a route. Only `members` falls back separately.
  const { bot, status, composing, name, members, opens } = published ?? known;

  const isBesideRestore = params.readOnly === '1';
  // Otherwise, "Restore" would leave no room for the name in some languages.
  const hidesAvatar = useStackedSettings() && isBesideRestore;

  const label = displayName(name, groupId ? t('Group') : t('Bot'));
  // The role is added for bots alone; a group shows its plain label.
  const title = groupId
    ? label
    : botNameWithRole({ name: label, role: bot?.role, spawnKey: bot?.spawnKey }, t('Leader'));
  // A title that can be pressed is announced by what it opens, with the chat's name as its value.
  // Otherwise the name itself is the label.
  return (
    <Touchable
      role="button"
      aria-label={opens ? (groupId ? t('Group settings') : t('Profile')) : title}
      aria-valuetext={opens && title}
      disabled={!opens}
      onPress={() => opens && router.navigate(opens)}
      style={own.button}
    >
      <GlassSurface
        style={[styles.titleCapsule, isBesideRestore && own.besideRestore]}
        fallbackStyle={styles.titleCapsuleFill}
      >
        {groupId ? (
          <GroupSeats members={members ?? known.members ?? []} size={CHAT_TITLE_AVATAR_SIZE} />
        ) : (
          botId &&
          !hidesAvatar && <ChatTitleAvatar bot={bot} status={status} composing={composing} />
        )}
        <ChatTitleLabel label={title} placeholder={!name} />
      </GlassSurface>
    </Touchable>
  );
}

function useInboxEntry({ botId, groupId, name, readOnly }: ChatRouteParams): ChatTitleEntry {
  const bot = useInboxBot(botId);
  const group = useInboxGroup(groupId);
  // Uses `||`, so an empty name is skipped too: with a group named "" and the route parameter
  // "Team", the result is "Team".
  const known = group?.name || bot?.name || name;
  return {
    bot,
    status: bot?.status,
    composing: false,
    name: known,
    members: group?.members,
    opens: chatTitleRoute({ botId, groupId, name: known, readOnly: readOnly === '1' }),
  };
}

const CHAT_TITLE_AVATAR_SIZE = 28;
const CHAT_TITLE_FADE_MS = 180;

function ChatTitleAvatar({
  bot,
  status,
  composing,
}: Pick<ChatTitleEntry, 'bot' | 'status' | 'composing'>) {
  const { secondary } = useMobileTokens();
  // Has the size of the avatar, so the name doesn't shift when the bot has loaded.
  if (!bot) return <View aria-hidden style={[own.noAvatar, { backgroundColor: secondary }]} />;
  // Other avatar sets leave `motion` undefined and get the default of `BotAvatar`.
  const isLively = bot.avatarSet === 'wemblet' || bot.avatarSet === 'mesoamerica';
  return (
    <BotAvatar
      color={bot.color}
      avatarSet={bot.avatarSet}
      identity={bot.id}
      size={CHAT_TITLE_AVATAR_SIZE}
      status={status}
      paused={Boolean(bot.pausedAt)}
      composing={composing}
      motion={isLively ? 'live' : undefined}
      muted={bot.notifyOnFinish === false}
    />
  );
}

/** Fades from the placeholder to the name if the name loads later. */
function ChatTitleLabel({ label, placeholder }: { label: string; placeholder: boolean }) {
  const { title } = useThemedStyles(createThreadHeaderStyles);
  // State keeps the value of the first render. A title that starts with its name therefore appears
  // without a fade. If it started as a placeholder, the changed `key` below mounts a new text,
  // which fades in while the old one fades out.
  const [beganAsPlaceholder] = useState(placeholder);
  return (
    <Animated.Text
      key={placeholder ? 'placeholder' : 'name'}
      numberOfLines={1}
      maxFontSizeMultiplier={HEADER_TITLE_MAX_FONT_SCALE}
      entering={
        beganAsPlaceholder && !placeholder ? FadeIn.duration(CHAT_TITLE_FADE_MS) : undefined
      }
      exiting={placeholder ? FadeOut.duration(CHAT_TITLE_FADE_MS) : undefined}
      style={title}
    >
      {label}
    </Animated.Text>
  );
}

/**
 * The maximum width of 170 applies only next to "Restore", where a long name would otherwise take
 * its room.
 */
const own = StyleSheet.create({
  button: { borderRadius: 999, overflow: 'hidden' },
  besideRestore: { maxWidth: 170, alignSelf: 'flex-start' },
  noAvatar: {
    width: CHAT_TITLE_AVATAR_SIZE,
    height: CHAT_TITLE_AVATAR_SIZE,
    borderRadius: CHAT_TITLE_AVATAR_SIZE / 2,
  },
});
