/*
 * Builds sample records that fit together through their default ids: the space `space-home`, the
 * user `user-ada`, and the bot `bot-mira` with the thread `thread-bot-mira`. These ids are
 * repeated as plain texts, so changing one means changing it in each builder that refers to it.
 * Overrides are spread last and shallowly. Some builders first read an id or a number from them,
 * to derive further fields.
 */
import type { Me } from '@wemblix/schema/account';
import type { Artifact } from '@wemblix/schema/artifacts';
import type { Bot, Group } from '@wemblix/schema/bots';
import type { ComputerStatus } from '@wemblix/schema/computer';
import type { Routine, Run } from '@wemblix/schema/routines';
import { BOT_COLORS } from '@wemblix/schema/shared';
import type { BotSection, Space, Ticket } from '@wemblix/schema/spaces';
import type { ProductEvent, ThreadMessage, ThreadSnapshot } from '@wemblix/schema/thread';

// Valid server records for tests and the local server. Each function takes the fields that matter
// to the caller and fills in the rest.

export const SAMPLE_TIME = '2026-03-02T09:00:00.000Z';

/**
 * `spaceId` matches the default of `aSpace`, and `aTicket` names this `userId` as its creator.
 */
export function aMe(own: Partial<Me> = {}): Me {
  return {
    ticketBoardEnabled: true,
    userId: 'user-ada',
    email: 'ada@wemblix.example',
    name: 'Ada',
    spaceId: 'space-home',
    isDeploymentOwner: false,
    needsModel: false,
    modelsManaged: true,
    defaultProvider: null,
    defaultModel: null,
    hostCredentialProvider: null,
    hostCredentialSource: null,
    computerHost: null,
    canChooseHostComputer: false,
    sandboxProvider: 'fake',
    avatarStyle: 'organic',
    ...own,
  };
}

/**
 * Messages, runs, threads and events refer to `bot-mira` or its thread by default. With another
 * bot id, pass the matching ids to them as well.
 */
export function aBot(own: Partial<Bot> = {}): Bot {
  // The thread id is built from it: `bot-otto` gets `thread-bot-otto`, unless `threadId` is given.
  const id = own.id ?? 'bot-mira';
  return {
    id,
    spaceId: 'space-home',
    name: 'Mira',
    title: '',
    description: '',
    role: null,
    instructions: '',
    color: BOT_COLORS[0],
    notifyOnFinish: true,
    pinned: false,
    sectionId: null,
    archivedAt: null,
    unread: false,
    parentBotId: null,
    memoryScope: null,
    threadId: `thread-${id}`,
    preview: '',
    status: 'idle',
    runErrorId: null,
    computerMode: 'team',
    updatedAt: SAMPLE_TIME,
    createdAt: SAMPLE_TIME,
    voiceId: null,
    autoSpeak: false,
    modelProvider: null,
    modelId: null,
    thinkingLevel: null,
    teamChatAmbientEnabled: false,
    teamChatRules: '',
    webhookConfigured: false,
    spawnKey: null,
    ...own,
  };
}

/**
 * The second default member has an id of its own, because `aMember()` without arguments returns
 * `bot-mira` again. Given `members` replace both.
 */
export function aGroup(own: Partial<Group> = {}): Group {
  const id = own.id ?? 'group-launch';
  return {
    id,
    spaceId: 'space-home',
    name: 'Launch',
    pinned: false,
    sectionId: null,
    archivedAt: null,
    members: [aMember(), aMember({ id: 'bot-otto', name: 'Otto', color: BOT_COLORS[1] })],
    threadId: `thread-${id}`,
    preview: '',
    unread: false,
    updatedAt: SAMPLE_TIME,
    createdAt: SAMPLE_TIME,
    ...own,
  };
}

/**
 * Goes through `aBot`, so that a member and a bot created with the same overrides agree. The bot's
 * `id` becomes `botId`, and fields that a member doesn't have are dropped. `avatarSet` and
 * `pausedAt` have no default and stay undefined unless given.
 */
export function aMember(bot: Partial<Bot> = {}): Group['members'][number] {
  const { id, name, color, avatarSet, status, pausedAt } = aBot(bot);
  return { botId: id, name, color, avatarSet, status, pausedAt };
}

/**
 * Bots and groups have no section by default. To put one into this section, set its `sectionId` to
 * `section-money`.
 */
export function aSection(own: Partial<BotSection> = {}): BotSection {
  return {
    id: 'section-money',
    name: 'Money',
    position: 0,
    createdAt: SAMPLE_TIME,
    updatedAt: SAMPLE_TIME,
    ...own,
  };
}

/**
 * The lists are empty by default, so pass complete ones, such as `bots: [aBot()]`. `hasContent` is
 * a fixed default and isn't computed from them.
 */
export function aSpace(own: Partial<Space> = {}): Space {
  return {
    id: 'space-home',
    name: 'Home',
    isDefault: true,
    hasContent: true,
    canRename: true,
    canDelete: true,
    bots: [],
    groups: [],
    externalConversations: [],
    botSections: [],
    ...own,
  };
}

export function aMessage(own: Partial<ThreadMessage> = {}): ThreadMessage {
  // Also determines the id: `seq` 2 gives `message-2`. Messages without a given `seq` share the id
  // `message-1`, so number them when a list needs several.
  const seq = own.seq ?? 1;
  return {
    id: `message-${seq}`,
    threadId: 'thread-bot-mira',
    seq,
    role: 'user',
    blocks: [{ kind: 'text', text: 'Hello' }],
    createdAt: SAMPLE_TIME,
    ...own,
  };
}

/**
 * A run in progress. The fields don't follow `status`, so for a finished run pass `completedAt`
 * too.
 */
export function aRun(own: Partial<Run> = {}): Run {
  return {
    id: 'run-1',
    botId: 'bot-mira',
    threadId: 'thread-bot-mira',
    taskId: 'task-1',
    status: 'running',
    trigger: 'user',
    routineId: null,
    modelProvider: null,
    modelId: null,
    error: null,
    startedAt: SAMPLE_TIME,
    completedAt: null,
    createdAt: SAMPLE_TIME,
    ...own,
  };
}

/**
 * The cursor is the `seq` of the last message, so pass messages in ascending order: 3 and 5 give
 * the cursor 5, and no messages give -1. With a `groupId`, the default bot is left out, but
 * `threadId` stays that of the bot unless given.
 */
export function aThread(own: Partial<ThreadSnapshot> = {}): ThreadSnapshot {
  const messages = own.messages ?? [];
  return {
    threadId: 'thread-bot-mira',
    cursor: messages.at(-1)?.seq ?? -1,
    messages,
    olderCursor: null,
    botId: own.groupId ? undefined : 'bot-mira',
    run: null,
    ...own,
  };
}

export function anEvent(own: Partial<ProductEvent> & Pick<ProductEvent, 'type'>): ProductEvent {
  // Numbers the id as in `aMessage`, so several events need different `seq` values to have
  // different ids.
  const seq = own.seq ?? 1;
  return {
    id: `event-${seq}`,
    spaceId: 'space-home',
    threadId: 'thread-bot-mira',
    botId: 'bot-mira',
    seq,
    createdAt: SAMPLE_TIME,
    payload: {},
    ...own,
  };
}

/**
 * The schedule means 8:00 from Monday to Friday, in UTC. `nextRunAt` isn't calculated from it and
 * stays null unless given.
 */
export function aRoutine(own: Partial<Routine> = {}): Routine {
  return {
    id: 'routine-morning',
    botId: 'bot-mira',
    name: 'Morning briefing',
    prompt: 'Sum up what is new',
    crons: ['0 8 * * 1-5'],
    timezone: 'UTC',
    active: true,
    notify: true,
    webhookEnabled: false,
    githubEnabled: false,
    messageProvider: null,
    modelProvider: null,
    modelId: null,
    thinkingLevel: null,
    watch: null,
    watchState: null,
    lastRunAt: null,
    nextRunAt: null,
    createdAt: SAMPLE_TIME,
    ...own,
  };
}

export function aTicket(own: Partial<Ticket> = {}): Ticket {
  // Used for three fields: number 7 gives the id `ticket-7` and the ref `HOME-7`.
  const number = own.number ?? 1;
  return {
    id: `ticket-${number}`,
    boardId: 'board-home',
    spaceId: 'space-home',
    number,
    ref: `HOME-${number}`,
    title: 'Order new chairs',
    description: null,
    status: 'todo',
    priority: 'normal',
    assigneeBotId: null,
    createdByBotId: null,
    createdByUserId: 'user-ada',
    createdAt: SAMPLE_TIME,
    updatedAt: SAMPLE_TIME,
    completedAt: null,
    ...own,
  };
}

/**
 * `size` is a fixed number, so pass the real size if a test also serves the content.
 */
export function anArtifact(own: Partial<Artifact> = {}): Artifact {
  return {
    id: 'artifact-1',
    botId: 'bot-mira',
    groupId: null,
    runId: null,
    name: 'Notes.txt',
    description: null,
    mimeType: 'text/plain',
    size: 5,
    version: 1,
    createdAt: SAMPLE_TIME,
    ...own,
  };
}

/**
 * `mode` matches the `computerMode` of `aBot`, and `kind` the `sandboxProvider` of `aMe`.
 */
export function aComputer(own: Partial<ComputerStatus> = {}): ComputerStatus {
  return {
    botId: 'bot-mira',
    mode: 'team',
    kind: 'fake',
    state: 'running',
    controlHolder: 'none',
    controlBotId: null,
    takeoverRequested: false,
    screenAvailable: true,
    screenWidth: 1280,
    screenHeight: 800,
    homeRevision: null,
    busyBotName: null,
    canUpdate: true,
    terminalAvailable: false,
    ...own,
  };
}
