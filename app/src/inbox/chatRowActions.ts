/*
 * Turns actions on a chat or section into server calls and reloads the inbox afterwards. Read
 * marks and archiving appear at once through entries in the chat directory, which are taken out
 * again when the request is over. The created functions share one queue and the records of section
 * attempts, so they have to come from a single call per inbox. Some of them reject and leave the
 * error to the caller, while others show an alert, but only while the session is still the same.
 */
import { conversationKey } from '@wemblix/client/chats';
import { chatRecord, chatTarget, type InboxChat, type InboxRowAction } from '@wemblix/client/inbox';
import {
  type CreationAttempts,
  createOnce,
  errorText,
  settleDeletion,
} from '@wemblix/client/server';
import { createLatestQueue } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { BotSection } from '@wemblix/schema/spaces';

import {
  archiveBot,
  archiveGroup,
  confirmDeleteBot,
  confirmDeleteGroup,
  followNotifications,
  setBotPaused,
} from '../chats/chatActions';
import { askForChange } from '../chats/chatDirectory';
import { dismissThreadNotifications } from '../notifications/liveNotifications';
import { confirmInAlert, showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';
import { rpcIn } from '../server/spaceCall';
import { selectedSpaceId } from '../session/spaceSelection';
import type { Inbox } from './inboxLoad';

/** Changes of a chat in the list; only bots can be paused and send notifications. */
export interface ChatPatch {
  paused?: boolean;
  pinned?: boolean;
  notifyOnFinish?: boolean;
  /** Null removes the chat from its section. */
  sectionId?: string | null;
}

/** Asks for confirmation before deleting a section. Its chats are kept. */
export const confirmDeleteSection = ({ name }: Pick<BotSection, 'name'>): Promise<boolean> =>
  confirmInAlert({
    title: t('Delete {name}?', { name }),
    message: t('Its bots and groups are kept and leave the section.'),
    confirm: t('Delete'),
    destructive: true,
  });

/** Actions for the chats of an inbox. Changes are optimistic. */
export function createChatRowActions(inbox: Inbox) {
  const { loadBots } = inbox;
  const sendLatest = createLatestQueue<boolean>();
  /** Keyed by chat id. */
  const sectionAttempts: Record<string, CreationAttempts> = {};

  // An entry of false differs from no entry: false shows the chat as read although the loaded data
  // may still say unread, and undefined removes the entry so that the loaded data counts again.
  // The map is copied because the previous state must not change.
  const askUnread = (key: string, unread: boolean | undefined) =>
    askForChange(({ unread: asked }) => {
      const next = new Map(asked);
      if (unread === undefined) next.delete(key);
      else next.set(key, unread);
      return { unread: next };
    });
  const askArchived = (key: string, isArchiving: boolean) =>
    askForChange(({ archiving }) => {
      const next = new Set(archiving);
      if (isArchiving) next.add(key);
      else next.delete(key);
      return { archiving: next };
    });

  // Returns a handler that fits into catch. After a change of session the error is dropped, since
  // it concerns chats that are no longer shown.
  const showError = (title: string) => (error: unknown) => {
    if (inbox.isSameSession()) void showAlert(title, errorText(error, t('Try again.')));
  };

  function markChat(chat: InboxChat, isUnread: boolean): Promise<void> {
    const { id, spaceId } = chatRecord(chat);
    const target = chatTarget(chat.kind, id);
    const key = conversationKey(target);
    // Determined before anything is awaited, so a chat without its own space keeps the one that
    // was selected at the time of the tap.
    const ownSpaceId = spaceId || selectedSpaceId();
    askUnread(key, isUnread);
    const threadId = chat.kind === 'bot' ? chat.bot.threadId : undefined;
    // Not awaited, and a failure is ignored: marking as read must not depend on removing a
    // notification.
    if (!isUnread) dismissThreadNotifications({ ...target, threadId }).catch(() => {});

    // The session is checked after the wait because it may have changed meanwhile. Reloading is
    // part of the queued work, so the list is up to date when that work ends.
    const mark = async (unread: boolean) => {
      const requestContext = await captureApiRequestContext(ownSpaceId);
      if (!inbox.isSameSession()) return;
      await rpc(unread ? 'threads/markUnread' : 'threads/markRead', target, { requestContext });
      await loadBots();
    };
    return sendLatest(key, isUnread, mark, () => askUnread(key, undefined));
  }

  // Handles its own errors, which is why runRowAction adds no catch. On failure the list is
  // reloaded without waiting, and the key is removed in both cases, so a chat that could not be
  // archived comes back.
  async function archiveChat(chat: InboxChat): Promise<void> {
    const { kind } = chat;
    const { id, spaceId } = chatRecord(chat);
    const key = conversationKey(chatTarget(kind, id));
    askArchived(key, true);
    try {
      await (kind === 'bot' ? archiveBot : archiveGroup)(id, spaceId);
    } catch (error) {
      showError(kind === 'bot' ? t('Could not archive bot') : t('Could not update chat'))(error);
      void loadBots();
    }
    askArchived(key, false);
  }

  async function deleteChat(chat: InboxChat): Promise<void> {
    const confirmDelete = chat.kind === 'bot' ? confirmDeleteBot : confirmDeleteGroup;
    await confirmDelete(chatRecord(chat), inbox.isSameSession);
  }

  /** Rejects if the server rejects a part of the patch; the parts after that are not sent. */
  async function updateChat(chat: InboxChat, patch: ChatPatch): Promise<void> {
    const { id, spaceId } = chatRecord(chat);
    // Pausing has its own call, so it must not end up in the general update. A patch of { paused:
    // true, pinned: true } calls setBotPaused first and then sends only pinned.
    const { paused, ...changes } = patch;
    if (paused !== undefined) await setBotPaused(id, paused, spaceId);
    const call = rpcIn(spaceId);
    // A patch with nothing but paused leaves no keys, so no update is sent. A sectionId of null
    // still counts as a key and gets through.
    if (Object.keys(changes).length > 0)
      await (chat.kind === 'bot'
        ? call('bots/update', { botId: id, ...changes })
        : call('groups/update', { groupId: id, ...changes }));
    // The chat still holds the old setting, so the new value has to override it.
    if (chat.kind === 'bot' && patch.notifyOnFinish !== undefined)
      await followNotifications({ ...chat.bot, notifyOnFinish: patch.notifyOnFinish });
    await loadBots();
  }

  // Rejects on failure without a reload; deleteSection turns that into an alert.
  async function removeSection(sectionId: string, spaceId?: string): Promise<void> {
    const call = rpcIn(spaceId);
    await settleDeletion(() => call('botSections/remove', { sectionId }));
    await loadBots();
  }

  return {
    updateChat,
    removeSection,

    /** Creates a section and moves the chat there. */
    async createSection(chat: InboxChat, name: string): Promise<void> {
      const { id, spaceId } = chatRecord(chat);
      const call = rpcIn(spaceId);
      // The record is kept per chat, so a retry for the same chat continues with it instead of
      // starting afresh.
      sectionAttempts[id] ??= {};
      const found = await createOnce<BotSection, undefined>({
        attempts: sectionAttempts[id],
        list: () => call('botSections/list'),
        isAsked: (section) => section.name === name,
        async create() {
          await call('botSections/create', { ...chatTarget(chat.kind, id), name });
        },
      });
      // The create request already names the chat, so afterwards a reload is enough. A section
      // that was found instead doesn't contain the chat yet, so the chat is moved with an update,
      // which reloads by itself.
      await (found ? updateChat(chat, { sectionId: found.id }) : loadBots());
    },

    async renameSection(sectionId: string, name: string, spaceId?: string): Promise<void> {
      await rpcIn(spaceId)('botSections/update', { sectionId, name });
      await loadBots();
    },

    // The following functions show errors themselves and never reject.

    async deleteSection(
      section: Pick<BotSection, 'id' | 'name'> & { spaceId: string },
    ): Promise<void> {
      // The session is checked after the dialog, as it can change while the question is open.
      if (!(await confirmDeleteSection(section)) || !inbox.isSameSession()) return;
      await removeSection(section.id, section.spaceId).catch(
        showError(t('Could not delete section')),
      );
    },

    async runRowAction(action: InboxRowAction, chat: InboxChat): Promise<void> {
      const failed = showError(t('Could not update chat'));
      switch (action) {
        case 'read':
        case 'unread':
          // The row changes before the server replies; this handler reports a failure later.
          return markChat(chat, action === 'unread').catch(failed);
        case 'archive':
          return archiveChat(chat);
        case 'pin':
        case 'unpin':
          return updateChat(chat, { pinned: action === 'pin' }).catch(failed);
        case 'delete':
          return deleteChat(chat).catch(failed);
      }
    },
  };
}
