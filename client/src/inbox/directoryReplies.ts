/*
 * Translates server responses into updates of the chat directory. `takeReply` picks a handler from
 * a table by procedure name and hands it the request together with its reply; a procedure without
 * an entry leaves the directory as it is. Handlers that store whole records pass on `asked`, so
 * that the directory can tell outdated data from current data. The others change single fields or
 * remove records, which the directory stamps with its own clock when the response is taken.
 */
import type { ProcedureInput, ProcedureName, ProcedureReply } from '@wemblix/schema/contract';
import { confirmedBotFields, confirmedGroupFields } from '../chats';
import type { ChatDirectory, Moment } from './chatDirectory';
import type { InboxBot, InboxGroup } from './inboxChats';

/** A request and its response. */
interface AnsweredRequest<Name extends ProcedureName> {
  input: ProcedureInput<Name>;
  reply: ProcedureReply<Name>;
  /** The space of the request; null for the default one of the server. */
  spaceId: string | null;
  /**
   * The directory's clock when the request was sent, not when it was answered. A record updated
   * after this moment keeps its newer data.
   */
  asked: Moment;
}

/**
 * Ties each handler to the input and reply of its own procedure. Entries are optional, since not
 * every procedure affects the inbox.
 */
type Replies = {
  [Name in ProcedureName]?: (directory: ChatDirectory, request: AnsweredRequest<Name>) => void;
};

/**
 * Asks for less than `AnsweredRequest`, so that one handler fits every procedure that replies with
 * a chat.
 */
interface ChatReply<Chat> {
  reply: Chat;
  asked: Moment;
}
/**
 * `putChanged` stamps the bot with a new moment. If the clock is at 6 when the response arrives,
 * the bot is stored as updated at 7, and the response to a list requested at 6 can't overwrite it.
 */
const putBot = (directory: ChatDirectory, { reply: bot, asked }: ChatReply<InboxBot>) =>
  bot.archivedAt ? directory.removeChat(bot.id) : directory.putChanged({ kind: 'bot', bot }, asked);
const putGroup = (directory: ChatDirectory, { reply: group, asked }: ChatReply<InboxGroup>) =>
  directory.putChanged({ kind: 'group', group }, asked);
/**
 * The id comes from the input, so the removal doesn't depend on what the reply contains.
 */
const removeBot = (directory: ChatDirectory, { input }: { input: { botId: string } }) =>
  directory.removeChat(input.botId);
const removeGroup = (directory: ChatDirectory, { input }: { input: { groupId: string } }) =>
  directory.removeChat(input.groupId);
const markChat =
  (unread: boolean) =>
  (directory: ChatDirectory, { input }: { input: { botId?: string; groupId?: string } }) =>
    directory.changeChat(input.groupId ?? input.botId ?? '', { unread });

/** How the response of each procedure updates the directory. */
const replies: Replies = {
  'spaces/list': (directory, { reply, asked }) => directory.takeSpaces(reply, asked),
  'spaces/rename': (directory, { reply: { id, name } }) => directory.changeSpace(id, { name }),
  'spaces/setResponseStyle': (directory, { reply: { id, responseStyle } }) =>
    directory.changeSpace(id, { responseStyle }),
  'spaces/remove': (directory, { input }) => directory.removeSpace(input.spaceId),

  'bots/list': (directory, { reply, spaceId, asked }) => {
    // A request for the default space has no id, so the first bot tells which space the list
    // belongs to. If that list is empty, the space stays unknown and the cached bots are kept.
    const ownSpaceId = spaceId ?? reply[0]?.spaceId;
    if (ownSpaceId) directory.takeBots(ownSpaceId, reply, asked);
  },
  'bots/get': (directory, { reply: bot, asked }) =>
    bot.archivedAt ? directory.removeChat(bot.id) : directory.putChat({ kind: 'bot', bot }, asked),
  'bots/create': putBot,
  'bots/importCreate': putBot,
  'bots/duplicate': putBot,
  'bots/update': (directory, { input, reply: bot }) =>
    bot.archivedAt
      ? directory.removeChat(bot.id)
      : directory.changeChat(bot.id, confirmedBotFields(input, bot)),
  'bots/restoreInstructions': putBot,
  'bots/setComputer': (directory, { reply: { id, computerMode } }) =>
    directory.changeChat(id, { computerMode }),
  'bots/pause': (directory, { input }) =>
    directory.changeChat(input.botId, { pausedAt: new Date().toISOString() }),
  'bots/resume': (directory, { input }) => directory.changeChat(input.botId, { pausedAt: null }),
  'bots/archive': removeBot,
  'bots/remove': removeBot,

  'groups/list': (directory, { reply, spaceId, asked }) => {
    const ownSpaceId = spaceId ?? reply[0]?.spaceId;
    if (ownSpaceId) directory.takeGroups(ownSpaceId, reply, asked);
  },
  'groups/create': putGroup,
  'groups/duplicate': putGroup,
  'groups/update': (directory, { input, reply: group }) =>
    directory.changeChat(group.id, confirmedGroupFields(input, group)),
  'groups/archive': removeGroup,
  'groups/remove': removeGroup,

  'threads/clear': (directory, { input }) =>
    directory.changeChat(input.groupId ?? input.botId ?? '', { preview: '', unread: false }),
  'threads/markRead': markChat(false),
  'threads/markUnread': markChat(true),
};

export function takeReply(
  directory: ChatDirectory,
  procedure: ProcedureName,
  request: AnsweredRequest<ProcedureName>,
): void {
  // The compiler can't pair a handler with its request when the name is known only at runtime, so
  // both are cast to the same arbitrary procedure. Callers must pass the request that belongs to
  // `procedure`.
  const take = replies[procedure] as Replies['bots/list'];
  take?.(directory, request as AnsweredRequest<'bots/list'>);
}
