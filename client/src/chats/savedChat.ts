import type { Me } from '@wemblix/schema/account';
import type { Bot } from '@wemblix/schema/bots';
import type { OrganizationList } from '@wemblix/schema/contract';
import type { BotSection, Space, SpaceBot, SpaceGroup } from '@wemblix/schema/spaces';
import type { MessageBlock, ThreadSnapshot } from '@wemblix/schema/thread';
import * as v from 'valibot';
import { identitySource } from '../server/displayIdentity';
import { utf8Length } from '../text';
import { isLiveMessage } from './liveMessage';

// Copies of the inbox and of conversations on the device, shown at startup and offline. They contain
// the original names from the server, since the replacement of a missing name depends on the language.

/** Only the newest messages are saved. */
export const SAVED_CHAT_MESSAGES = 100;
const SAVED_ROWS = 200;
const SAVED_SPACES = 40;

/** The fields of groups and bots in a list of spaces. */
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
/** Further fields that a conversation needs offline. */
const BOT_DETAILS = ['threadId', 'canEdit', 'workspace', 'disabledBuiltinTools'] as const;
const SAVED_BOT_FIELDS = [...LISTED_BOT_FIELDS, ...BOT_DETAILS] as const;

type SavedBot = SpaceBot & Partial<Pick<Bot, (typeof BOT_DETAILS)[number]>>;
type SavedSpace = Omit<Space, 'bots' | 'groups' | 'botSections'> & {
  bots: readonly SavedBot[];
  groups: readonly SpaceGroup[];
  botSections: readonly BotSection[];
};

/** All spaces of a user with their chats. */
export interface SavedInbox {
  spaces: readonly SavedSpace[];
  me: Pick<Me, 'userId' | 'spaceId' | 'name'>;
  /** For the title of the inbox. */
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
  selectedId = spaceId,
): SavedInbox => ({
  spaces: identitySource(spaces)
    .filter(({ id }, place) => place < SAVED_SPACES || id === selectedId)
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

/** Removes the lowest-ranking chats until the JSON text is shorter by `excessBytes`. */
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
 * Removes temporary state and secret answers. Despite its type, the result has no `cursor`, since the
 * event stream can't continue from a copy.
 */
export function savedThreadSnapshot(snapshot: ThreadSnapshot): ThreadSnapshot {
  const {
    cursor: _cursor,
    activeRuns: _runs,
    computer: _computer,
    ...saved
  } = identitySource(snapshot);
  const messages = saved.messages
    // Offline, their progress would never end.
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

// Only the fields that the app relies on are validated. Others are kept, since a newer version may
// have added them.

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
