import type { InboxBot } from '@wemblix/client/inbox';
import { settleChange, settleDeletion } from '@wemblix/client/server';
import { createListeners } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';

import { afterChatNotifyChange } from '../notifications/liveNotifications';
import { askInAlert, confirmInAlert } from '../platform/alerts';
import type { rpc } from '../server/procedureCall';
import { isContextCurrent } from '../server/requestContext';
import { rpcIn } from '../server/spaceCall';
import { captureRequestScope } from '../session/requestScope';
import { snapshotSessionToken } from '../session/sessionToken';
import { showFailure } from '../ui/failureAlert';
import { notifyArchivedChatsChanged } from './archivedChats';
import { removeFromSearchInbox } from './chatDirectory';
import { forgetListedChat, forgetSavedCopies, forgetSavedThread } from './savedChats';

// Actions for bots and groups. Requests use the space of the chat, without selecting it.

/** Defaults to the selected space. */
type OwnSpace = string | null | undefined;

interface NamedChat {
  id: string;
  name: string;
  spaceId?: OwnSpace;
}

/** After a lost response, checks whether the chat is archived. */
async function archive(id: string, request: Promise<unknown>, list: () => Promise<Archive>) {
  await settleChange(request, async () => (await list()).some((chat) => chat.id === id));
  unlist(id);
}
type Archive = readonly { id: string }[];

/** Removes a chat from the inbox, and from its saved copy, which an offline start would show. */
function unlist(id: string) {
  removeFromSearchInbox(id);
  forgetListedChat(id);
  notifyArchivedChatsChanged();
}

export function archiveBot(botId: string, spaceId?: OwnSpace): Promise<void> {
  const call = rpcIn(spaceId);
  return archive(botId, call('bots/archive', { botId }), () => call('bots/listArchived'));
}

export function archiveGroup(groupId: string, spaceId?: OwnSpace): Promise<void> {
  const call = rpcIn(spaceId);
  return archive(groupId, call('groups/archive', { groupId }), () => call('groups/listArchived'));
}

export async function restoreArchivedBot(botId: string, spaceId?: OwnSpace): Promise<void> {
  const call = rpcIn(spaceId);
  await settleChange(
    call('bots/restore', { botId }),
    async () => !(await call('bots/get', { botId })).archivedAt,
  );
  notifyArchivedChatsChanged();
}

export async function setBotPaused(
  botId: string,
  paused: boolean,
  spaceId?: OwnSpace,
): Promise<void> {
  const call = rpcIn(spaceId);
  await settleChange(
    call(paused ? 'bots/pause' : 'bots/resume', { botId }),
    async () => Boolean((await call('bots/get', { botId })).pausedAt) === paused,
  );
}

/** Updates this device's notifications after a bot was muted or unmuted. Never rejects. */
export async function followNotifications({
  id: botId,
  threadId,
  notifyOnFinish: notify,
}: Pick<InboxBot, 'id' | 'threadId' | 'notifyOnFinish'>): Promise<void> {
  const session = captureRequestScope();
  const token = await snapshotSessionToken();
  if (!token.ok || !isContextCurrent(session)) return;
  const { apiBase, selectionId } = session;
  await afterChatNotifyChange(apiBase, token.value, selectionId ?? '', { botId, threadId, notify });
}

// --- Deleting

/**
 * Deletes a bot after a confirmation. Shows errors while `isCurrent` returns true. Resolves to true
 * if the bot was deleted.
 */
export async function confirmDeleteBot(
  { id: botId, name, spaceId }: NamedChat,
  isCurrent?: () => boolean,
): Promise<boolean> {
  const answer = await askInAlert({
    title: t('Delete {name}?', { name }),
    message: t(
      'Its conversation, files, and routines will be permanently deleted. What should happen to its memories?',
    ),
    buttons: [
      { text: t('Cancel'), answer: null, style: 'cancel' },
      { text: t('Keep memories'), answer: { deleteMemories: false }, style: 'destructive' },
      { text: t('Delete memories too'), answer: { deleteMemories: true }, style: 'destructive' },
    ],
  });
  if (!answer) return false;
  const call = rpcIn(spaceId);
  const isDeleted = await showFailure(
    () => settleDeletion(() => call('bots/remove', { botId, ...answer })),
    t('Could not delete bot'),
    isCurrent,
  );
  if (isDeleted) forgetChat({ botId });
  return isDeleted;
}

/** Like `confirmDeleteBot`, for a group. Its bots and their chats are kept. */
export async function confirmDeleteGroup(
  { id: groupId, name, spaceId }: NamedChat,
  isCurrent?: () => boolean,
): Promise<boolean> {
  const isConfirmed = await confirmInAlert({
    title: t('Delete {name}?', { name }),
    message: t('Bots and their own chats stay.'),
    confirm: t('Delete'),
    destructive: true,
  });
  if (!isConfirmed) return false;
  const call = rpcIn(spaceId);
  const isDeleted = await showFailure(
    () => settleDeletion(() => call('groups/remove', { groupId })),
    t('Could not delete group'),
    isCurrent,
  );
  if (isDeleted) forgetChat({ groupId });
  return isDeleted;
}

function forgetChat(chat: { botId: string } | { groupId: string }) {
  forgetSavedCopies(chat);
  unlist('botId' in chat ? chat.botId : chat.groupId);
}

// --- Clearing

/** Deletes all messages of a conversation after a confirmation. Shows errors. */
export async function confirmClearConversation(botId: string, spaceId?: OwnSpace): Promise<void> {
  const isConfirmed = await confirmInAlert({
    title: t('Clear conversation?'),
    message: t(
      'This removes every message and stops current work. The bot, computer, memory, and routines are kept.',
    ),
    confirm: t('Clear'),
    destructive: true,
  });
  if (!isConfirmed) return;
  await showFailure(
    () => clearConversation(botId, rpcIn(spaceId)),
    t('Could not clear conversation'),
  );
}

/**
 * Deletes all messages. Doesn't retry, since that would also delete messages sent after the first request.
 */
export async function clearConversation(botId: string, call: typeof rpc): Promise<void> {
  await settleChange(
    call('threads/clear', { botId }),
    async () => (await call('threads/get', { botId })).messages.length === 0,
  );
  notifyConversationCleared(botId);
}

const clearings = createListeners<[botId: string]>();

/** Calls the listener whenever a conversation with a bot is cleared in the app. */
export const onConversationCleared = clearings.subscribe;

/** Clears the cached conversation and notifies open screens. */
export function notifyConversationCleared(botId: string): void {
  forgetSavedThread(botId);
  clearings.notify(botId);
}
