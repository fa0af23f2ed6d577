import type { Me } from '@wemblix/schema/account';
import type { Bot } from '@wemblix/schema/bots';
import type { OrganizationList } from '@wemblix/schema/contract';
import type { BotSection, Space, SpaceBot, SpaceGroup } from '@wemblix/schema/spaces';
import type { MessageBlock, ThreadSnapshot } from '@wemblix/schema/thread';
import * as v from 'valibot';
import { identitySource } from '../server/displayIdentity';
import { utf8Length } from '../text';
import { isLiveMessage } from './liveMessage';

// The inbox and the conversations as the device keeps them, to show something at once and without a
// connection. Names are kept as the server sent them: what stands in for a missing one follows the
// language of a later day.

/** The newest messages that are kept of a conversation. */
export const SAVED_CHAT_MESSAGES = 100;
const SAVED_ROWS = 200;
const SAVED_SPACES = 40;

/** What every list of spaces tells of its groups and bots. */
export const LISTED_GROUP_FIELDS = [
  ...(['id', 'spaceId', 'name', 'members', 'sectionId'] as const),
  ...(['preview', 'unread', 'pinned', 'updatedAt'] as const),
] as const;
export const LISTED_BOT_FIELDS = [
  ...(['id', 'spaceId', 'name', 'title', 'description', 'role', 'spawnKey'] as const),
  ...(['color', 'avatarSet', 'preview', 'unread', 'pinned', 'sectionId', 'parentBotId'] as const),
  ...(['notifyOnFinish', 'status', 'threadStatus', 'pausedAt', 'runErrorId'] as const),
  'updatedAt',
] as const;
/** Beyond that, what a conversation needs to offer all that it offers with a connection. */
const BOT_DETAILS = ['threadId', 'canEdit', 'workspace', 'disabledBuiltinTools'] as const;
const SAVED_BOT_FIELDS = [...LISTED_BOT_FIELDS, ...BOT_DETAILS] as const;

type SavedBot = SpaceBot & Partial<Pick<Bot, (typeof BOT_DETAILS)[number]>>;
type SavedSpace = Omit<Space, 'bots' | 'groups' | 'botSections'> & {
  bots: readonly SavedBot[];
  groups: readonly SpaceGroup[];
  botSections: readonly BotSection[];
};

/** All spaces with their chats, and whose they are. */
export interface SavedInbox {
  spaces: readonly SavedSpace[];
  me: Pick<Me, 'userId' | 'spaceId' | 'name'>;
  /** Where the inbox gets its title from. */
  organizations?: OrganizationList;
}

const withOnly = <Value extends object, Field extends keyof Value>(
  value: Value,
  fields: readonly Field[],
) => Object.fromEntries(fields.map((field) => [field, value[field]])) as Pick<Value, Field>;

type SavedChat = SavedBot | SpaceGroup;

/** Pinned chats first, then the newest. */
const byRank = (one: SavedChat, other: SavedChat) =>
  Number(other.pinned) - Number(one.pinned) || (one.updatedAt < other.updatedAt ? 1 : -1);

/** The highest-ranking chats of a list, in the order of the list. */
function savedRows<Chat extends SavedChat>(chats: readonly Chat[]): readonly Chat[] {
  if (chats.length <= SAVED_ROWS) return chats;
  const saved = new Set([...chats].sort(byRank).slice(0, SAVED_ROWS));
  return chats.filter((chat) => saved.has(chat));
}

export const savedInbox = (
  spaces: readonly SavedSpace[],
  { userId, spaceId, name }: SavedInbox['me'],
  organizations?: OrganizationList,
): SavedInbox => ({
  spaces: identitySource(spaces)
    .slice(0, SAVED_SPACES)
    .map((space) => ({
      ...space,
      bots: savedRows(space.bots).map((bot) => withOnly(bot, SAVED_BOT_FIELDS)),
      groups: savedRows(space.groups).map((group) => withOnly(group, LISTED_GROUP_FIELDS)),
      botSections: space.botSections.slice(0, SAVED_ROWS),
      externalConversations: [],
    })),
  me: { userId, spaceId, name },
  organizations,
});

/** Drops the lowest-ranking chats until the JSON text is shorter by so many bytes. */
export function smallerInbox(inbox: SavedInbox, excessBytes: number): SavedInbox {
  const ranked = inbox.spaces
    .flatMap(({ bots, groups }): SavedChat[] => [...bots, ...groups])
    .sort(byRank);
  let excess = excessBytes;
  while (excess > 0 && ranked.length > 0) excess -= utf8Length(JSON.stringify(ranked.pop()));
  const saved = new Set(ranked);
  const isSaved = (chat: SavedChat) => saved.has(chat);
  return {
    ...inbox,
    spaces: inbox.spaces.map((space) => ({
      ...space,
      bots: space.bots.filter(isSaved),
      groups: space.groups.filter(isSaved),
    })),
  };
}

/**
 * Without what is only true for the moment, and without answers that were secret. Whatever the type
 * says, a copy has no `cursor`: a live conversation can't go on from it.
 */
export function savedThreadSnapshot(snapshot: ThreadSnapshot): ThreadSnapshot {
  const {
    cursor: _cursor,
    activeRuns: _runs,
    computer: _computer,
    ...saved
  } = identitySource(snapshot);
  const messages = saved.messages
    // Offline, bots and their helpers would go on for ever with what they were doing.
    .filter((message) => !isLiveMessage(message))
    .slice(-SAVED_CHAT_MESSAGES)
    .map((message) => ({ ...message, blocks: message.blocks.map(withoutSecret) }));
  return {
    ...saved,
    messages,
    olderCursor: null,
    run: null,
  } as Partial<ThreadSnapshot> as ThreadSnapshot;
}

function withoutSecret(block: MessageBlock): MessageBlock {
  if (block.kind !== 'ask' || block.input !== 'secret') return block;
  const { credential: _credential, answer: _answer, detail: _detail, ...question } = block;
  return question;
}

// Copies are tested for what the app relies on, and kept as they were read: a later version may have
// saved more than this one knows.

const records = v.array(v.object({ id: v.string() }));
const SavedInboxSchema = v.object({
  spaces: v.array(
    v.object({ id: v.string(), bots: records, groups: records, botSections: records }),
  ),
  me: v.object({ userId: v.string(), spaceId: v.string(), name: v.string() }),
  organizations: v.optional(
    v.object({
      organizations: v.array(
        v.object({ id: v.string(), name: v.string(), spaceIds: v.array(v.string()) }),
      ),
    }),
  ),
});
const SavedThreadSchema = v.object({
  threadId: v.string(),
  messages: v.array(
    v.object({
      id: v.string(),
      role: v.string(),
      blocks: v.array(v.object({ kind: v.string() })),
    }),
  ),
});

export const isSavedInbox = (value: unknown): value is SavedInbox => v.is(SavedInboxSchema, value);
export const isSavedThread = (value: unknown): value is ThreadSnapshot =>
  v.is(SavedThreadSchema, value);
