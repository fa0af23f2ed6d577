import { t } from '@wemblix/i18n';
import type { Bot, Group } from '@wemblix/schema/bots';
import type { SpaceNavigation } from '@wemblix/schema/spaces';
import { LISTED_BOT_FIELDS, LISTED_GROUP_FIELDS } from '../chats';
import type {
  ChatKind,
  InboxBot,
  InboxChat,
  InboxGroup,
  InboxSpace,
  SpaceContent,
} from './inboxChats';
import { retainInboxValue } from './retainValue';
import { type AskedChanges, applyAskedChanges } from './rowActions';

// A cache of all spaces, bots and groups of a session. It is updated by every response of the
// server. Responses can arrive out of order, so each record stores when its latest data was
// requested, and ignores responses to earlier requests. The same applies to single fields that were
// changed in the app.

/** A logical clock, which orders requests and changes. */
export type Moment = number;

interface DirectoryState {
  spaces: readonly InboxSpace[];
  /** Spaces that aren't in the list of the server yet, with their known chats. */
  unlisted: readonly InboxSpace[];
  asked: AskedChanges;
}

const NO_SPACES: readonly InboxSpace[] = [];
const NOTHING: DirectoryState = {
  spaces: NO_SPACES,
  unlisted: NO_SPACES,
  asked: { unread: new Map(), archiving: new Set() },
};

/** The fields that the list of all spaces contains for each chat. */
const OUTLINE: ReadonlySet<string> = new Set([...LISTED_BOT_FIELDS, ...LISTED_GROUP_FIELDS]);
/**
 * Merges a chat of that list into the cached one, whose other fields stay valid. Returns the cached
 * one if nothing has changed: copying and comparing hundreds of chats would take long.
 */
export function withOutline<Known extends object, Outline extends object>(
  known: Known | undefined,
  outline: Outline,
): Known & Outline {
  if (known && hasOutline(known, outline)) return known;
  const details = Object.entries(known ?? {}).filter(([name]) => !OUTLINE.has(name));
  return { ...(Object.fromEntries(details) as Known), ...outline };
}

const hasOutline = <Known extends object, Outline extends object>(
  known: Known,
  outline: Outline,
): known is Known & Outline =>
  Object.keys(known).every((name) => name in outline || !OUTLINE.has(name)) &&
  Object.entries(outline).every(([name, value]) => {
    const before: unknown = known[name as keyof Known];
    return retainInboxValue(before, value) === before;
  });

/** Changed fields of a chat, with the time of the change. */
interface FieldChange {
  at: Moment;
  fields: object;
}

const emptySpace = (id: string): InboxSpace => ({
  id,
  name: '',
  isDefault: false,
  hasContent: true,
  bots: [],
  groups: [],
  botSections: [],
  externalConversations: [],
});
const hasId = (id: string | null | undefined) => (record: { id: string }) => record.id === id;

export type ChatDirectory = ReturnType<typeof createChatDirectory>;

export function createChatDirectory(onChange: () => void) {
  let state = NOTHING;
  let shown = NO_SPACES;
  let clock: Moment = 0;
  /** The time of the last update of each record, by id. Deleted records are included. */
  const lastUpdates = new Map<string, Moment>();
  const isNewer = (id: string, requestedAt: Moment) => (lastUpdates.get(id) ?? -1) > requestedAt;
  /** By chat id. Removed when a response arrives that was requested after the change. */
  const fieldChanges = new Map<string, readonly FieldChange[]>();
  /** Applies changes that were made after a chat was requested. */
  function withChanges<Chat extends { id: string }>(received: Chat, requestedAt: Moment): Chat {
    const since = fieldChanges.get(received.id)?.filter(({ at }) => at > requestedAt) ?? [];
    if (since.length === 0) {
      fieldChanges.delete(received.id);
      return received;
    }
    fieldChanges.set(received.id, since);
    return Object.assign({ ...received }, ...since.map(({ fields }) => fields));
  }
  /** Of the records that a response lacks, returns those added since. The others were deleted. */
  function addedSince<Item extends { id: string }>(
    missing: readonly Item[],
    requestedAt: Moment,
  ): Item[] {
    const added = missing.filter(({ id }) => isNewer(id, requestedAt));
    for (const { id } of missing) if (!isNewer(id, requestedAt)) lastUpdates.set(id, requestedAt);
    return added;
  }
  const now = (): Moment => {
    clock += 1;
    return clock;
  };

  function commit(changes: Partial<DirectoryState>) {
    const { asked = state.asked, ...lists } = changes;
    const { spaces, unlisted } = retainInboxValue(state, { ...state, ...lists });
    if (spaces === state.spaces && unlisted === state.unlisted && asked === state.asked) return;
    state = { spaces, unlisted, asked };
    const visible = retainInboxValue(shown, applyAskedChanges(state.spaces, state.asked));
    shown = visible.length > 0 ? visible : NO_SPACES;
    onChange();
  }

  /** Merges a received list of chats, except for those that changed after the request. */
  function merged<Chat extends { id: string }>(
    held: readonly Chat[],
    received: readonly Chat[],
    requestedAt: Moment,
    isOutline: boolean,
  ): Chat[] {
    const known = new Map(held.map((chat) => [chat.id, chat]));
    const list = received.flatMap((chat) => {
      const before = known.get(chat.id);
      known.delete(chat.id);
      if (isNewer(chat.id, requestedAt)) return before ? [before] : [];
      lastUpdates.set(chat.id, requestedAt);
      return [withChanges(isOutline ? withOutline(before, chat) : chat, requestedAt)];
    });
    return [...list, ...addedSince([...known.values()], requestedAt)];
  }

  const spaceNow = (spaceId: string): InboxSpace | undefined =>
    state.spaces.find(hasId(spaceId)) ?? state.unlisted.find(hasId(spaceId));

  function changeSpace(spaceId: string, update: (space: InboxSpace) => InboxSpace) {
    const changed = (spaces: readonly InboxSpace[]) =>
      spaces.map((space) => (space.id === spaceId ? update(space) : space));
    if (spaceNow(spaceId))
      commit({ spaces: changed(state.spaces), unlisted: changed(state.unlisted) });
    else commit({ unlisted: [...state.unlisted, update(emptySpace(spaceId))] });
  }

  /** Changes a chat in every list; null removes it. */
  function changeChat(id: string, fields: object | null) {
    const changed = <Chat extends InboxBot | InboxGroup>(chats: readonly Chat[]): Chat[] =>
      chats.flatMap((chat) => (chat.id !== id ? [chat] : fields ? [{ ...chat, ...fields }] : []));
    const everywhere = (spaces: readonly InboxSpace[]) =>
      spaces.map((space) => ({
        ...space,
        bots: changed(space.bots),
        groups: changed(space.groups),
      }));
    commit({ spaces: everywhere(state.spaces), unlisted: everywhere(state.unlisted) });
  }

  const isHeld = (id: string) =>
    [...state.spaces, ...state.unlisted].some(
      ({ bots, groups }) => bots.some(hasId(id)) || groups.some(hasId(id)),
    );

  function putChat(chat: InboxChat, updatedAt: Moment, requestedAt: Moment) {
    const { id, spaceId } = chat.kind === 'bot' ? chat.bot : chat.group;
    // A chat that was deleted after the request must not reappear.
    if (isNewer(id, isHeld(id) ? updatedAt : requestedAt)) return;
    lastUpdates.set(id, updatedAt);
    const record = withChanges(chat.kind === 'bot' ? chat.bot : chat.group, requestedAt);
    const target =
      spaceNow(spaceId) ?? state.spaces.find(({ isDefault }) => isDefault) ?? state.spaces[0];
    const put = (chats: readonly { id: string }[]) =>
      chats.some(hasId(id))
        ? chats.map((each) => (each.id === id ? record : each))
        : [...chats, record];
    const list = chat.kind === 'bot' ? 'bots' : 'groups';
    // Before the first list of spaces arrives, only its own space is known.
    changeSpace(target?.id ?? spaceId, (space) => ({ ...space, [list]: put(space[list]) }));
  }

  return {
    /** The spaces as the user sees them. The same array until something changes. */
    spaces: (): readonly InboxSpace[] => shown,
    /** The cached data of a space, even if it isn't in the list of spaces. */
    space: (spaceId: string): InboxSpace | undefined =>
      shown.find(hasId(spaceId)) ?? state.unlisted.find(hasId(spaceId)),
    asked: (): AskedChanges => state.asked,

    /** Call this when a request is sent, and pass the result on with the response. */
    now,

    /** Updates the list of all spaces, and the full content of the current one. */
    takeSpaces({ current, spaces }: SpaceNavigation, requestedAt: Moment) {
      // Without a list, there is only the current space.
      const all: readonly InboxSpace[] =
        spaces.length > 0
          ? spaces
          : [{ ...emptySpace(current.id), name: t('Personal'), isDefault: true }];
      const listed = all.flatMap((space) => {
        const held = spaceNow(space.id);
        if (isNewer(space.id, requestedAt)) return held ? [held] : [];
        lastUpdates.set(space.id, requestedAt);
        const isCurrent = space.id === current.id;
        const received: SpaceContent = isCurrent ? current : space;
        return [
          {
            ...space,
            // An incomplete space must not prevent the others from being shown.
            botSections: received.botSections ?? [],
            bots: merged(held?.bots ?? [], received.bots ?? [], requestedAt, !isCurrent),
            groups: merged(held?.groups ?? [], received.groups ?? [], requestedAt, !isCurrent),
          },
        ];
      });
      const isListed = ({ id }: InboxSpace) => listed.some(hasId(id));
      const missing = state.spaces.filter((space) => !isListed(space));
      commit({
        spaces: [...listed, ...addedSince(missing, requestedAt)],
        unlisted: state.unlisted.filter((space) => !isListed(space)),
      });
    },
    takeBots(spaceId: string, bots: readonly Bot[], requestedAt: Moment) {
      changeSpace(spaceId, (space) => ({
        ...space,
        bots: merged(space.bots, bots, requestedAt, false),
      }));
    },
    takeGroups(spaceId: string, groups: readonly Group[], requestedAt: Moment) {
      changeSpace(spaceId, (space) => ({
        ...space,
        groups: merged(space.groups, groups, requestedAt, false),
      }));
    },
    /** Adds the spaces that are stored on the device. Data of the server takes precedence. */
    restore(spaces: readonly InboxSpace[]) {
      if (state.spaces.length > 0) return;
      const completed = <Chat extends { id: string }>(
        received: readonly Chat[] = [],
        remembered: readonly Chat[],
      ) => [
        ...received,
        ...remembered.filter(({ id }) => !lastUpdates.has(id)).map((chat) => withChanges(chat, -1)),
      ];
      commit({
        spaces: spaces.map((space) => {
          const received = spaceNow(space.id);
          return {
            ...space,
            bots: completed(received?.bots, space.bots),
            groups: completed(received?.groups, space.groups),
          };
        }),
      });
    },

    /** Updates a chat from the response to a query. */
    putChat(chat: InboxChat, requestedAt = now()) {
      putChat(chat, requestedAt, requestedAt);
    },
    /** Updates a chat from the response to a mutation, which supersedes earlier responses. */
    putChanged(chat: InboxChat, requestedAt: Moment) {
      putChat(chat, now(), requestedAt);
    },
    changeChat(id: string, fields: Partial<Bot> | Partial<Group>) {
      fieldChanges.set(id, [...(fieldChanges.get(id) ?? []), { at: now(), fields }]);
      changeChat(id, fields);
    },
    removeChat(id: string) {
      lastUpdates.set(id, now());
      fieldChanges.delete(id);
      changeChat(id, null);
    },
    changeSpace(spaceId: string, change: Partial<InboxSpace>) {
      lastUpdates.set(spaceId, now());
      if (spaceNow(spaceId)) changeSpace(spaceId, (space) => ({ ...space, ...change }));
    },
    removeSpace(spaceId: string) {
      lastUpdates.set(spaceId, now());
      const others = (spaces: readonly InboxSpace[]) => spaces.filter(({ id }) => id !== spaceId);
      commit({ spaces: others(state.spaces), unlisted: others(state.unlisted) });
    },
    /** Applies optimistic changes, which are shown before the server confirms them. */
    ask(changes: Partial<AskedChanges>) {
      commit({ asked: { ...state.asked, ...changes } });
    },
  };
}

export function findChat(
  spaces: readonly InboxSpace[],
  kind: ChatKind,
  id: string | undefined,
): InboxBot | InboxGroup | undefined {
  for (const space of spaces) {
    const chats: readonly (InboxBot | InboxGroup)[] = kind === 'bot' ? space.bots : space.groups;
    const chat = chats.find(hasId(id));
    if (chat) return chat;
  }
  return undefined;
}
