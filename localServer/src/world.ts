/*
 * Holds the data of one user in memory and derives the records that clients see. Bots and groups
 * are stored apart from their threads and are joined to them by id; `botRecord` and `groupRecord`
 * add the preview, unread state and run status on each read, so nothing has to be updated when a
 * message arrives or a run changes. Adding a bot or group also creates its thread, and removing a
 * space deletes both. The other stores are created along with the world, so two worlds share none
 * of the maps and lists made here.
 */
import { blockText, copyableMobileMessageText, messageReaction } from '@wemblix/client/messages';
import { isActive, withoutHeldUpRuns } from '@wemblix/client/runs';
import { aBot, aGroup, aMember } from '@wemblix/client/testing';
import { truncatePlainText } from '@wemblix/client/text';
import type { Me } from '@wemblix/schema/account';
import type { Bot, Group } from '@wemblix/schema/bots';
import type { ThreadTargetInput } from '@wemblix/schema/contract';
import type { Routine, Run } from '@wemblix/schema/routines';
import type { BotSection, Ticket } from '@wemblix/schema/spaces';
import type { ContentReportInput, SafetyBlock, ThreadMessage } from '@wemblix/schema/thread';
import { createBotCalls } from './botCalls';
import { createBotContext } from './botContext';
import { createComputers } from './computers';
import { createConnections } from './connections';
import { createFiles } from './files';
import { createMessaging } from './messaging';
import { createModels } from './models';
import { notFound } from './notFound';
import { createOwnSettings } from './ownSettings';
import { createPages } from './pages';
import { createPlatform } from './platform';
import { createPlugins } from './plugins';
import { createSkills } from './skills';
import { createThread, type Thread } from './thread';
import { createVoices } from './voices';
import { createWallet } from './wallet';

interface Organization {
  id: string;
  name: string;
  /** False if the user is a guest. */
  canManage?: boolean;
}
interface SpaceRecord {
  id: string;
  name: string;
  organizationId: string;
  /** The default space of an organization can't be deleted. */
  isDefault: boolean;
  sections: BotSection[];
}
/** A run with its prompt. */
export interface Job {
  run: Run;
  prompt: string;
  /** Scheduled time, if the run started late. */
  lateSince?: string;
}
interface Chat {
  thread: Thread;
  bot?: Bot;
  group?: Group;
}

const PREVIEW_LENGTH = 300;

export { notFound };

/**
 * `||` makes an empty copyable text fall back to the text of the blocks.
 */
const wordsOf = (message: ThreadMessage) =>
  copyableMobileMessageText(message) || blockText(message);

/**
 * All data of one user. Fields that depend on a thread are computed, not stored with its bot or
 * group.
 */
export function createWorld(userId: string) {
  const organizations: Organization[] = [];
  const spaces = new Map<string, SpaceRecord>();
  const bots = new Map<string, Bot>();
  const groups = new Map<string, Group>();
  /** By the id of the bot or group. */
  const threads = new Map<string, Thread>();
  const jobs: Job[] = [];
  // First results of procedures by procedure and nonce, for `once`. Entries are not removed here.
  const answers = new Map<string, unknown>();

  // Reactions are ignored. The time comes from the last other message, but the preview from the
  // last one that has words, so a message without words moves the chat's time and leaves its
  // preview. An empty or missing thread gives an empty preview and the creation time.
  function lastWords(chatId: string, createdAt: string) {
    const thread = threads.get(chatId);
    const last = thread?.messages().findLast((message) => !messageReaction(message));
    const said = thread
      ?.messages()
      .findLast((message) => !messageReaction(message) && wordsOf(message));
    return {
      preview: truncatePlainText(said ? wordsOf(said) : '', PREVIEW_LENGTH),
      unread: thread?.isUnread() ?? false,
      updatedAt: last?.createdAt ?? createdAt,
    };
  }
  // Returns a new object and leaves the stored bot unchanged. Jobs must be in order from old to
  // new, because the last match counts as the latest. `status` considers active runs in any thread
  // and is otherwise "idle", while `threadStatus` is that of the latest run in the bot's own
  // thread, active or not.
  function botRecord(bot: Bot): Bot {
    const runs = withoutHeldUpRuns(
      jobs.map(({ run }) => run).filter(({ botId }) => botId === bot.id),
    );
    // Only the very last run can be reported as an error, so a newer run that hasn't failed hides
    // an earlier failure.
    const last = runs.at(-1);
    return {
      ...bot,
      ...lastWords(bot.id, bot.createdAt),
      status: runs.findLast(({ status }) => isActive(status))?.status ?? 'idle',
      threadStatus: runs.findLast(({ threadId }) => threadId === bot.threadId)?.status,
      runErrorId: last?.status === 'failed' ? last.id : null,
    };
  }
  const groupRecord = (group: Group): Group => ({
    ...group,
    ...lastWords(group.id, group.createdAt),
    members: group.members.flatMap(({ botId }) => {
      // Members are rebuilt from the current bots, so a renamed bot shows its new name in the
      // group. An id without a bot yields an empty list, which `flatMap` drops.
      const bot = bots.get(botId);
      return bot ? aMember(botRecord(bot)) : [];
    }),
  });
  // Only null means not archived. With `archived` false, a chat whose `archivedAt` is null passes
  // and one with a date doesn't.
  const isIn = (spaceId: string, archived: boolean) => (chat: Bot | Group) =>
    chat.spaceId === spaceId && (chat.archivedAt !== null) === archived;

  return {
    userId,
    organizations,
    spaces,
    bots,
    groups,
    threads,
    jobs,
    artifacts: createFiles(),
    pages: createPages(),
    routines: [] as Routine[],
    tickets: [] as Ticket[],
    preferences: {} as Partial<Me>,
    settings: createOwnSettings(),
    wallet: createWallet(),
    computers: createComputers(),
    connections: createConnections(),
    messaging: createMessaging(),
    models: createModels(),
    voices: createVoices(),
    botCalls: createBotCalls(),
    botContext: createBotContext(),
    platform: createPlatform(),
    plugins: createPlugins(),
    skills: createSkills(),
    reports: [] as ContentReportInput[],
    /** Kind of each blocked target, by its key. */
    blocks: new Map<string, SafetyBlock['targetKind']>(),
    /** Sites whose links open without a confirmation. */
    trustedSites: new Set<string>(),
    /** AI services to which the user has not consented. */
    refusedRecipients: new Set<string>(),
    /** Invitation codes that have been accepted. */
    usedCodes: new Set<string>(),
    botRecord,
    groupRecord,
    botsOf: (spaceId: string, archived = false) =>
      [...bots.values()].filter(isIn(spaceId, archived)).map(botRecord),
    groupsOf: (spaceId: string, archived = false) =>
      [...groups.values()].filter(isIn(spaceId, archived)).map(groupRecord),

    addSpace(space: Omit<SpaceRecord, 'sections'>): SpaceRecord {
      const record = { ...space, sections: [] };
      spaces.set(space.id, record);
      return record;
    },
    // Chats go together with their threads, as an entry left in `threads` would still be found by
    // `chat` and `threadWithId`. Deleting the current entry of a Map during its iteration is
    // allowed. An unknown id changes nothing.
    removeSpace(spaceId: string): void {
      for (const chats of [bots, groups])
        for (const [id, chat] of chats)
          if (chat.spaceId === spaceId) {
            chats.delete(id);
            threads.delete(id);
          }
      spaces.delete(spaceId);
    },
    /** The space that is selected after the current one is deleted. */
    firstSpaceId: () => [...spaces.keys()][0]!,

    addBot(own: Partial<Bot> & { id: string }): Bot {
      // `own` comes last, so its values win over the defaults.
      const bot = aBot({ createdAt: new Date().toISOString(), avatarSet: 'wemblet', ...own });
      bots.set(bot.id, bot);
      // Read from the finished bot, because `own` may lack these fields. Bots and groups share the
      // `threads` map, so an id must not be used for both or the later thread would replace the
      // earlier one.
      const { threadId: id, spaceId } = bot;
      threads.set(bot.id, createThread({ id, spaceId, botId: bot.id }));
      return bot;
    },
    /** Changes a bot's instructions and returns the id of the previous version. */
    changeInstructions(botId: string, instructions: string, reason: string): string {
      const bot = bots.get(botId)!;
      const { instructionHistory = [] } = bot;
      // Numbered by the length of the history before the change: the first change of bot "ada"
      // returns "ada-version-0", the second "ada-version-1". The bot must exist.
      const id = `${botId}-version-${instructionHistory.length}`;
      const createdAt = new Date().toISOString();
      // Pairs the old instructions with the reason and time of the change that replaced them.
      const replaced = { id, instructions: bot.instructions, reason, createdAt };
      bots.set(botId, {
        ...bot,
        instructions,
        instructionHistory: [...instructionHistory, replaced],
      });
      return id;
    },
    addGroup({ botIds, ...own }: Partial<Group> & { id: string; botIds: string[] }): Group {
      const members = botIds.map((id) => aMember({ id }));
      const group = aGroup({ createdAt: new Date().toISOString(), ...own, members });
      groups.set(group.id, group);
      const { threadId: id, spaceId } = group;
      // The first bot listed becomes the bot of the group's thread, so the order of `botIds`
      // matters.
      threads.set(group.id, createThread({ id, spaceId, botId: botIds[0] ?? '' }));
      return group;
    },

    /** Finds a chat in the space of the request. */
    chat({ botId, groupId }: ThreadTargetInput, spaceId: string): Chat {
      // A group id takes precedence over a bot id. A missing chat and a chat of another space end
      // in the same error, so the answer doesn't reveal that the id exists elsewhere.
      const thread = threads.get(groupId ?? botId ?? '');
      if (thread?.spaceId !== spaceId) throw notFound('This chat is not in the space');
      return { thread, bot: bots.get(botId ?? ''), group: groups.get(groupId ?? '') };
    },

    // Searches the values because the map is keyed by bot or group, not by the thread's own id.
    threadWithId: (threadId: string | undefined) =>
      [...threads.values()].find(({ id }) => id === threadId),

    /** Makes a procedure idempotent: a repeated nonce returns the first result. */
    once<Answer>(procedure: string, nonce: string | undefined, work: () => Answer): Answer {
      // The procedure is part of the key, so two procedures may receive the same nonce without
      // mixing up their results.
      const key = `${procedure}:${nonce}`;
      // `has` is used because a stored result may itself be undefined. Without a nonce the work
      // runs on each call.
      if (nonce && answers.has(key)) return answers.get(key) as Answer;
      const answer = work();
      // Reached only if `work` didn't throw, so a failed attempt can be repeated with the same
      // nonce. A promise would be stored as it is, even if it is rejected later.
      if (nonce) answers.set(key, answer);
      return answer;
    },
  };
}
export type World = ReturnType<typeof createWorld>;
