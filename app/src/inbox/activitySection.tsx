/*
 * Sorts the activity of the selected space into up to four folds and renders each as a heading
 * with rows. ActivityFolds gets the runs and unread chats from activitySections, turns them into
 * row elements and drops the empty folds. Whether a fold is open isn't stored here: the parent
 * holds the keys that differ from the default, and ActivityFold combines them with that default.
 * RunRow and UnreadRow both end in a ConversationRow and report presses as a route through
 * openChat.
 */
import type { ChatRoute } from '@wemblix/client/chats';
import {
  activityPreview,
  chatRecord,
  chatRoute,
  type InboxBot,
  type InboxChat,
  type InboxSpace,
  previewSnippet,
} from '@wemblix/client/inbox';
import { activitySections, activityStatusLabel } from '@wemblix/client/runs';
import { formatActivityRelativeTime } from '@wemblix/client/text';
import type { RunActivityRow } from '@wemblix/schema/routines';
import type { ReactNode } from 'react';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useThemedStyles } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { GroupAvatar } from '../avatars/groupAvatar';
import { RenderBoundary } from '../monitoring/renderBoundary';
import { useNow } from '../ui/useNow';
import { ConversationRow, SectionToggle } from './chatRows';
import { createHomeStyles, ROW_AVATAR_SIZE } from './homeStyles';
import { NO_ACTIVITY, type SpaceActivity } from './spaceActivity';

interface ActivitySectionProps {
  activity: SpaceActivity;
  /** The selected space with its chats. */
  space: InboxSpace;
  /** Keys of sections whose state differs from their default. */
  toggledSections: ReadonlySet<string>;
  onToggleSection: (key: string, isToggled: boolean) => void;
  openChat: (route: ChatRoute) => void;
}

/** Running bots, unread chats and recent runs. */
export const ActivitySection = (props: ActivitySectionProps) => (
  <RenderBoundary record={props.activity} operation="inbox.render">
    <ActivityFolds {...props} />
  </RenderBoundary>
);

function ActivityFolds({ activity, space, ...props }: ActivitySectionProps) {
  const { id: spaceId, bots, groups } = space;
  const { t } = useI18n();
  const styles = useThemedStyles(createHomeStyles);
  // One value is shared by the rows, so their relative times are measured from the same moment.
  const now = useNow();
  // After a change of space, ignore the activity of the previous one.
  const { active, recent } = activity.spaceId === spaceId ? activity : NO_ACTIVITY;
  const sections = activitySections({ active, recent, bots, groups });
  // A run can name a bot that isn't among the bots of this space. The lookup then gives undefined,
  // and RunRow renders with the names stored in the run.
  const botsById = new Map(bots.map((bot) => [bot.id, bot]));

  // With detailed set, the current time is passed as since, which makes RunRow add the status and
  // the time relative to updatedAt. The boundary around each row lies inside the one around the
  // section, and both report the same operation.
  const runRows = (runs: readonly RunActivityRow[], detailed: boolean) =>
    runs.map((run) => (
      <RenderBoundary key={run.runId} record={run} operation="inbox.render">
        <RunRow
          run={run}
          bot={botsById.get(run.botId)}
          since={detailed ? now : undefined}
          openChat={props.openChat}
        />
      </RenderBoundary>
    ));
  // Groups come before bots. The const assertions keep kind a literal type, which the InboxChat
  // union needs to tell the two apart.
  const unread: InboxChat[] = [
    ...sections.unreadGroups.map((group) => ({ kind: 'group', group }) as const),
    ...sections.unreadBots.map((bot) => ({ kind: 'bot', bot }) as const),
  ];
  // The order of this array is the order on the screen. Runs that need attention and recent runs
  // start open, while the other two folds start as a heading with a count.
  const folds: Fold[] = [
    {
      name: 'attention',
      title: t('Needs attention'),
      isOpenFirst: true,
      rows: runRows(sections.attention, false),
    },
    {
      name: 'working',
      title: t('Working'),
      isOpenFirst: false,
      rows: runRows(sections.working, false),
    },
    {
      name: 'unread',
      title: t('Unread'),
      isOpenFirst: false,
      rows: unread.map((chat) => (
        <RenderBoundary
          key={chatRecord(chat).id}
          record={chatRecord(chat)}
          operation="inbox.render"
        >
          <UnreadRow chat={chat} now={now} openChat={props.openChat} />
        </RenderBoundary>
      )),
    },
    {
      name: 'recent',
      title: t('Recent'),
      isOpenFirst: true,
      rows: runRows(sections.recent, true),
    },
  ];
  // An empty fold loses its heading too, so a count of 0 is never shown. Without any rows the
  // section disappears together with its container.
  const shown = folds.filter(({ rows }) => rows.length > 0);
  if (shown.length === 0) return null;
  return (
    <View style={styles.activitySection}>
      {shown.map((fold) => (
        <ActivityFold key={fold.name} {...fold} {...props} />
      ))}
    </View>
  );
}

interface Fold {
  name: string;
  title: string;
  isOpenFirst: boolean;
  rows: ReactNode[];
}

function ActivityFold(
  props: Fold & Pick<ActivitySectionProps, 'toggledSections' | 'onToggleSection'>,
) {
  const { name, title, isOpenFirst, rows, toggledSections, onToggleSection } = props;
  // The name is part of the key that the parent stores, such as "activity:recent", so renaming a
  // fold makes it fall back to its default state.
  const key = `activity:${name}`;
  const isToggled = toggledSections.has(key);
  // The set holds deviations, not open folds. For "recent", which starts open, a missing key gives
  // false !== true, so it is open; after a press the key is present and true !== true closes it.
  // For "working" the same key would open it.
  const isOpen = isToggled !== isOpenFirst;
  return (
    <>
      <SectionToggle
        title={title}
        count={rows.length}
        collapsed={!isOpen}
        onPress={() => onToggleSection(key, !isToggled)}
      />
      {isOpen && rows}
    </>
  );
}

/**
 * Empty texts are left out, so a run without a shown time gives "Done" and not "Done, ".
 */
const detailOf = (...texts: string[]) => texts.filter(Boolean).join(', ');

/**
 * Attention and working rows come without since and show the bare preview. The status is still
 * part of the accessibility label, so screen readers get it in both variants.
 */
function RunRow(props: {
  run: RunActivityRow;
  bot?: InboxBot;
  /** Start of the run. If set, the row shows status and duration. */
  since?: number;
  openChat: ActivitySectionProps['openChat'];
}) {
  const { run, bot, since, openChat } = props;
  const { t } = useI18n();
  // A group id decides where a press leads: the run then opens the group chat, even though it also
  // has a bot. An empty group name is replaced by a general title there, but simply left out of
  // the row title.
  const { botId, botName, groupId, groupName } = run;
  const title = [botName, groupName].filter(Boolean).join(', ');
  const status = activityStatusLabel(run.status, t);
  const preview = activityPreview(run, t);
  // ConversationRow omits an empty time, so no placeholder is needed.
  const time =
    since === undefined ? '' : formatActivityRelativeTime(run.updatedAt, { now: since, t });
  return (
    <ConversationRow
      title={title}
      preview={since === undefined ? preview : [status, preview].filter(Boolean).join(': ')}
      time={time}
      unread={false}
      avatar={
        <BotAvatar
          color={bot?.color}
          avatarSet={bot?.avatarSet}
          identity={botId}
          size={ROW_AVATAR_SIZE}
          status={run.status}
          motion="lazy"
        />
      }
      accessibilityLabel={`${title}, ${status}`}
      accessibilityDetail={detailOf(preview, time)}
      onPress={() =>
        openChat(
          groupId
            ? { pathname: '/group-thread', params: { groupId, name: groupName || t('Group') } }
            : { pathname: '/thread', params: { botId, name: botName } },
        )
      }
    />
  );
}

/**
 * Shows the latest message of a chat, not a run. That is why the bot avatar gets no status here,
 * unlike in RunRow.
 */
function UnreadRow(props: {
  chat: InboxChat;
  now: number;
  openChat: ActivitySectionProps['openChat'];
}) {
  const { chat, now, openChat } = props;
  // Bots and groups share these fields, so the texts need no distinction by kind; the avatar below
  // does.
  const { name, updatedAt, ...latest } = chat.kind === 'bot' ? chat.bot : chat.group;
  const preview = previewSnippet(latest.preview, 40);
  const { t } = useI18n();
  const time = formatActivityRelativeTime(updatedAt, { now, t });
  return (
    <ConversationRow
      title={name}
      preview={preview}
      time={time}
      unread
      avatar={
        chat.kind === 'group' ? (
          <GroupAvatar members={chat.group.members} size={ROW_AVATAR_SIZE} />
        ) : (
          <BotAvatar
            color={chat.bot.color}
            avatarSet={chat.bot.avatarSet}
            identity={chat.bot.id}
            size={ROW_AVATAR_SIZE}
            motion="lazy"
          />
        )
      }
      accessibilityLabel={name}
      accessibilityDetail={detailOf(preview, time)}
      onPress={() => openChat(chatRoute(chat))}
    />
  );
}
