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

// All that one session knows of its spaces, bots and groups. Every answer of the server goes through
// it, and answers overtake each other: each record notes when it was last asked for, and an answer to
// an earlier question leaves it alone. So do answers with single fields that have changed since.

/** A place in the order in which things were asked and changed. */
export type Moment = number;

interface DirectoryState {
  spaces: readonly InboxSpace[];
  /** Spaces that no list has named so far, with what is known of their chats. */
  unlisted: readonly InboxSpace[];
  asked: AskedChanges;
}

const NO_SPACES: readonly InboxSpace[] = [];
const NOTHING: DirectoryState = {
  spaces: NO_SPACES,
  unlisted: NO_SPACES,
  asked: { unread: new Map(), archiving: new Set() },
};

/** The lists of all spaces tell this much of a chat. */
const OUTLINE: ReadonlySet<string> = new Set([...LISTED_BOT_FIELDS, ...LISTED_GROUP_FIELDS]);
/** What was known of a chat beyond the outline still holds. */
export const withOutline = <Known extends object, Outline extends object>(
  known: Known | undefined,
  outline: Outline,
): Known & Outline => {
  const details = Object.entries(known ?? {}).filter(([name]) => !OUTLINE.has(name));
  return { ...(Object.fromEntries(details) as Known), ...outline };
};

/** Single fields of a chat, and when they changed. */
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
  /** When a record was last settled, by its id; those that are gone included. */
  const settled = new Map<string, Moment>();
  const isNewer = (id: string, asked: Moment) => (settled.get(id) ?? -1) > asked;
  /** By the chat's id, until an answer has come that was asked for later. */
  const fieldChanges = new Map<string, readonly FieldChange[]>();
  /** A chat as an answer tells it, with what has changed since it was asked for. */
  function withChanges<Chat extends { id: string }>(told: Chat, asked: Moment): Chat {
    const since = fieldChanges.get(told.id)?.filter(({ at }) => at > asked) ?? [];
    if (since.length === 0) {
      fieldChanges.delete(told.id);
      return told;
    }
    fieldChanges.set(told.id, since);
    return Object.assign({ ...told }, ...since.map(({ fields }) => fields));
  }
  /** Of records that an answer does not hold: those that it could not know of. The others are gone. */
  function addedSince<Item extends { id: string }>(
    missing: readonly Item[],
    asked: Moment,
  ): Item[] {
    const added = missing.filter(({ id }) => isNewer(id, asked));
    for (const { id } of missing) if (!isNewer(id, asked)) settled.set(id, asked);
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
    const seen = retainInboxValue(shown, applyAskedChanges(state.spaces, state.asked));
    shown = seen.length > 0 ? seen : NO_SPACES;
    onChange();
  }

  /** A list as the server told it, but for the chats that have changed since it was asked. */
  function merged<Chat extends { id: string }>(
    held: readonly Chat[],
    told: readonly Chat[],
    asked: Moment,
    isOutline: boolean,
  ): Chat[] {
    const known = new Map(held.map((chat) => [chat.id, chat]));
    const list = told.flatMap((chat) => {
      const before = known.get(chat.id);
      known.delete(chat.id);
      if (isNewer(chat.id, asked)) return before ? [before] : [];
      settled.set(chat.id, asked);
      return [withChanges(isOutline ? withOutline(before, chat) : chat, asked)];
    });
    return [...list, ...addedSince([...known.values()], asked)];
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

  /** Changes a chat wherever it is listed; null takes it away. */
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

  function putChat(chat: InboxChat, settledAt: Moment, asked: Moment) {
    const { id, spaceId } = chat.kind === 'bot' ? chat.bot : chat.group;
    // One that went since the question does not come back with the answer.
    if (isNewer(id, isHeld(id) ? settledAt : asked)) return;
    settled.set(id, settledAt);
    const record = withChanges(chat.kind === 'bot' ? chat.bot : chat.group, asked);
    const target =
      spaceNow(spaceId) ?? state.spaces.find(({ isDefault }) => isDefault) ?? state.spaces[0];
    const put = (chats: readonly { id: string }[]) =>
      chats.some(hasId(id))
        ? chats.map((each) => (each.id === id ? record : each))
        : [...chats, record];
    const list = chat.kind === 'bot' ? 'bots' : 'groups';
    if (target) changeSpace(target.id, (space) => ({ ...space, [list]: put(space[list]) }));
  }

  return {
    /** The spaces as their user sees them; the same list as long as nothing changes. */
    spaces: (): readonly InboxSpace[] => shown,
    /** What is known of one space, listed or not. */
    space: (spaceId: string): InboxSpace | undefined =>
      shown.find(hasId(spaceId)) ?? state.unlisted.find(hasId(spaceId)),
    asked: (): AskedChanges => state.asked,

    /** Note it when a question is sent, and hand it in with the answer. */
    now,

    /** All spaces in outline, and one of them in full. */
    takeSpaces({ current, spaces }: SpaceNavigation, asked: Moment) {
      // Without a list there is only the one space.
      const all: readonly InboxSpace[] =
        spaces.length > 0
          ? spaces
          : [{ ...emptySpace(current.id), name: t('Personal'), isDefault: true }];
      const listed = all.flatMap((space) => {
        const held = spaceNow(space.id);
        if (isNewer(space.id, asked)) return held ? [held] : [];
        settled.set(space.id, asked);
        const isCurrent = space.id === current.id;
        const told: SpaceContent = isCurrent ? current : space;
        return [
          {
            ...space,
            // One space of an odd server must not take the others away.
            botSections: told.botSections ?? [],
            bots: merged(held?.bots ?? [], told.bots ?? [], asked, !isCurrent),
            groups: merged(held?.groups ?? [], told.groups ?? [], asked, !isCurrent),
          },
        ];
      });
      const isListed = ({ id }: InboxSpace) => listed.some(hasId(id));
      const missing = state.spaces.filter((space) => !isListed(space));
      commit({
        spaces: [...listed, ...addedSince(missing, asked)],
        unlisted: state.unlisted.filter((space) => !isListed(space)),
      });
    },
    takeBots(spaceId: string, bots: readonly Bot[], asked: Moment) {
      changeSpace(spaceId, (space) => ({ ...space, bots: merged(space.bots, bots, asked, false) }));
    },
    takeGroups(spaceId: string, groups: readonly Group[], asked: Moment) {
      changeSpace(spaceId, (space) => ({
        ...space,
        groups: merged(space.groups, groups, asked, false),
      }));
    },
    /** What the device remembers counts only where nothing else is known. */
    restore(spaces: readonly InboxSpace[]) {
      if (state.spaces.length > 0) return;
      const completed = <Chat extends { id: string }>(
        told: readonly Chat[] = [],
        remembered: readonly Chat[],
      ) => [
        ...told,
        ...remembered.filter(({ id }) => !settled.has(id)).map((chat) => withChanges(chat, -1)),
      ];
      commit({
        spaces: spaces.map((space) => {
          const told = spaceNow(space.id);
          return {
            ...space,
            bots: completed(told?.bots, space.bots),
            groups: completed(told?.groups, space.groups),
          };
        }),
      });
    },

    /** A chat as the server has told it in answer to a question. */
    putChat(chat: InboxChat, asked = now()) {
      putChat(chat, asked, asked);
    },
    /** The same in answer to a change: nothing that was told before the answer is newer. */
    putChanged(chat: InboxChat, asked: Moment) {
      putChat(chat, now(), asked);
    },
    changeChat(id: string, fields: Partial<Bot> | Partial<Group>) {
      fieldChanges.set(id, [...(fieldChanges.get(id) ?? []), { at: now(), fields }]);
      changeChat(id, fields);
    },
    removeChat(id: string) {
      settled.set(id, now());
      fieldChanges.delete(id);
      changeChat(id, null);
    },
    changeSpace(spaceId: string, change: Partial<InboxSpace>) {
      settled.set(spaceId, now());
      if (spaceNow(spaceId)) changeSpace(spaceId, (space) => ({ ...space, ...change }));
    },
    removeSpace(spaceId: string) {
      settled.set(spaceId, now());
      const others = (spaces: readonly InboxSpace[]) => spaces.filter(({ id }) => id !== spaceId);
      commit({ spaces: others(state.spaces), unlisted: others(state.unlisted) });
    },
    /** Shows what the user has asked for before the server has taken it. */
    ask(changes: Partial<AskedChanges>) {
      commit({ asked: { ...state.asked, ...changes } });
    },
  };
}

/** A chat among the spaces, by its id. */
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
