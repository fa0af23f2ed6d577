import type { InboxGroup } from '@wemblix/client/inbox';
import { isRunWaitingOnUser, isRunWorking, withoutHeldUpRuns } from '@wemblix/client/runs';
import { displayName } from '@wemblix/client/server';
import { liveActivityLine, liveMessageComposing } from '@wemblix/client/thread';
import type { t as translate } from '@wemblix/i18n';
import type { GroupMember } from '@wemblix/schema/bots';
import type { Run } from '@wemblix/schema/routines';
import type { ThreadSnapshot } from '@wemblix/schema/thread';

import { useI18n } from '../appearance/language';
import { useArchivedBot } from '../chats/archivedLists';
import { useInboxBot, useInboxGroup } from '../chats/chatDirectory';
import type { OpenConversation } from './history/openConversation';
import type { ThreadTarget, ThreadView } from './history/threadHistory';
import type { WorkingBot } from './list/workingFooter';
import { useSameValue } from './sameValue';
import type { Roster, RosterBot } from './threadContext';

type MaybeSnapshot = ThreadSnapshot | undefined;

/** Returns the members of the group; undefined for a conversation with a single bot. */
export const threadGroupMembers = (
  groupId: string | undefined,
  snapshot: Pick<ThreadSnapshot, 'members'> | undefined,
  { groups, bots }: Roster,
): readonly GroupMember[] | undefined =>
  groupId
    ? (snapshot?.members ?? groups.find(({ id }) => id === groupId)?.members)?.map((member) =>
        withCurrentBot(member, bots),
      )
    : undefined;

/** Updates the member with the current name and avatar of its bot. */
function withCurrentBot(member: GroupMember, bots: readonly RosterBot[]): GroupMember {
  const bot = bots.find(({ id }) => id === member.botId);
  if (!bot) return member;
  return {
    ...member,
    name: bot.name,
    color: bot.color,
    avatarSet: bot.avatarSet ?? member.avatarSet,
  };
}

export const runsOf = (snapshot: MaybeSnapshot): readonly Run[] =>
  snapshot?.activeRuns ?? (snapshot?.run ? [snapshot.run] : []);

const isBusy = (status = '') => isRunWorking(status) || isRunWaitingOnUser(status);

/** Returns the members that are working or waiting for the user, with the status of their run. */
function busyMembers(snapshot: MaybeSnapshot): GroupMember[] {
  const runs = withoutHeldUpRuns(runsOf(snapshot));
  const statuses = new Map<string, string>();
  // A bot can work on another task while it waits for an answer.
  for (const isMatch of [isRunWorking, isRunWaitingOnUser])
    for (const { botId, status } of runs)
      if (isMatch(status) && !statuses.has(botId)) statuses.set(botId, status);
  return [...statuses].flatMap(([botId, status]) => {
    const member = snapshot?.members?.find((each) => each.botId === botId);
    return member ? { ...member, status } : [];
  });
}

interface FactsInput {
  target: ThreadTarget;
  name?: string;
  view: ThreadView;
  /** True if the conversation could not be loaded. */
  hasFailed: boolean;
  bots: readonly RosterBot[];
  members: readonly GroupMember[] | undefined;
  /** The bot or group from the inbox. */
  inboxBot?: RosterBot;
  inboxGroup?: InboxGroup;
  t: typeof translate;
}

export type ThreadFacts = ReturnType<typeof threadFacts>;

/** Derives who the conversation is with, and what they are doing. `name` comes from the route. */
export function useThreadFacts(
  { target, roster, view, feedback }: OpenConversation,
  name: string | undefined,
): ThreadFacts {
  const { t } = useI18n();
  const inboxBot = useInboxBot(target.botId);
  const archivedBot = useArchivedBot(target.botId);
  const inboxGroup = useInboxGroup(target.groupId);
  // The header, the footer and the composer would rerender with each streamed word.
  const members = useSameValue(threadGroupMembers(target.groupId, view.snapshot, roster));
  const facts = threadFacts({
    bots: roster.bots,
    members,
    target,
    name,
    view,
    hasFailed: feedback.error !== null,
    inboxBot: inboxBot ?? archivedBot,
    inboxGroup,
    t,
  });
  return {
    ...facts,
    footerBots: useSameValue(facts.footerBots),
    stripBot: useSameValue(facts.stripBot),
  };
}

function threadFacts(input: FactsInput) {
  const { target, name, view, hasFailed, members, inboxBot, inboxGroup, t } = input;
  const { botId, groupId } = target;
  const { snapshot, showingSaved } = view;
  const composing = view.composingBots.split(',');

  const currentBot = input.bots.find(({ id }) => id === botId);
  const titleBot: RosterBot | undefined = currentBot ?? inboxBot;
  const titleName = currentBot?.name || inboxGroup?.name || name || inboxBot?.name;

  // The saved copy has no current status, but the inbox may have one.
  const isCurrent = snapshot !== undefined && (!showingSaved || hasFailed);
  const runStatus = snapshot?.run?.status;
  const status = isCurrent ? runStatus : (titleBot?.threadStatus ?? runStatus);

  const busy = groupId ? busyMembers(snapshot) : [];
  const workers = busy
    .filter((member) => isRunWorking(member.status ?? ''))
    .map(({ botId: id, ...member }) => ({ id, ...member }));
  const isReplyShown = snapshot?.messages.some(
    ({ id, blocks }) => id.startsWith('progress:') && liveMessageComposing(blocks),
  );
  const isBotAtWork = titleBot && isRunWorking(status ?? '') && !isReplyShown;
  const footerBots = groupId ? workers : isBotAtWork ? [{ ...titleBot, status }] : [];
  const [firstMember] = members ?? [];
  const stripBot = groupId
    ? (workers[0] ?? (firstMember && { ...firstMember, id: firstMember.botId, status: undefined }))
    : titleBot && { ...titleBot, status };
  const workingBot = (bot: Omit<WorkingBot, 'composing'>): WorkingBot => ({
    id: bot.id,
    name: bot.name,
    color: bot.color,
    avatarSet: bot.avatarSet,
    status: bot.status,
    composing: composing.includes(bot.id),
  });

  return {
    currentBot,
    titleBot,
    titleName,
    displayName: displayName(titleName, groupId ? t('Group') : t('Bot')),
    members,
    /** True if the inbox shows the conversation as unread. */
    isUnread: (inboxBot ?? inboxGroup)?.unread === true,
    status,
    isWorking: groupId ? busy.length > 0 : isBusy(status),
    activityLine: liveActivityLine(snapshot?.messages ?? []),
    isComposing: (id: string) => composing.includes(id),
    footerBots: footerBots.map(workingBot),
    stripBot: stripBot && workingBot(stripBot),
  };
}
