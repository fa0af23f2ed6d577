import type { ChatRoute } from '@wemblix/client/chats';
import { chatRecord, chatRoute, type InboxBot, type InboxChat } from '@wemblix/client/inbox';
import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { createInboxBot } from '../chats/newBot';
import { showAlert } from '../platform/alerts';
import { selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { hasUnsavedWork } from '../ui/unsavedWork';
import { createChatRowActions } from './chatRowActions';
import { createInbox } from './inboxLoad';
import { createOrganizer } from './organizeTarget';
import { createActivityLoad } from './spaceActivity';
import { createSpaceOperations } from './spaceOperations';

/** Navigation callbacks of an inbox. They must not change while it is mounted. */
export interface HomeNavigation {
  openRoute: (route: ChatRoute) => void;
  /**
   * Called before opening or creating a chat. Resolves to false if the user wants to stay on the
   * current screen.
   */
  mayOpenChat: () => Promise<boolean>;
  /** False if the user has opened another screen, which must not be replaced. */
  isStillInFront: () => boolean;
  /** Set if the inbox is used to select the bot that receives shared content. */
  onShareSelect?: (bot: InboxBot) => void;
}

export type Home = ReturnType<typeof createHome>;

/** All actions of a home screen. Created once, since new handlers would rerender all rows. */
export function createHome({
  openRoute,
  mayOpenChat,
  isStillInFront,
  onShareSelect,
}: HomeNavigation) {
  const inbox = createInbox();
  const loadActivity = createActivityLoad(inbox);
  let isOpening = false;
  let isCreating = false;

  /** Opens one chat at a time, and selects its space. */
  async function openChat(chat: InboxChat): Promise<void> {
    if (!(await mayOpenChat()) || isOpening || inbox.isSpaceUncertain()) return;
    isOpening = true;
    const { spaceId } = chatRecord(chat);
    const isThere =
      !spaceId || spaceId === selectedSpaceId() || (await selectSpace(spaceId).catch(() => false));
    isOpening = false;
    if (!inbox.isSameSession() || !isStillInFront()) return;
    if (!isThere) void showAlert(t('Could not switch spaces'), t('Try again.'));
    else if (onShareSelect && chat.kind === 'bot') onShareSelect(chat.bot);
    else openRoute(chatRoute(chat));
  }

  return {
    inbox,
    loadActivity,
    openChat,
    ...createSpaceOperations(inbox, loadActivity),
    ...createChatRowActions(inbox),
    ...createOrganizer(inbox),

    async openRoute(route: ChatRoute): Promise<void> {
      if (await mayOpenChat()) openRoute(route);
    },

    refresh: () => Promise.all([inbox.refreshBots(), loadActivity()]),

    async createBot(): Promise<void> {
      if (!(await mayOpenChat()) || isCreating || inbox.isSpaceUncertain()) return;
      isCreating = true;
      // Anything that is still unsaved now may be discarded, since the user has just been asked.
      const mayDiscard = hasUnsavedWork();
      try {
        await createInboxBot({
          refreshBots: inbox.refreshBots,
          openChat: (route) => {
            if (isStillInFront() && (mayDiscard || !hasUnsavedWork())) openRoute(route);
          },
        });
      } catch (error) {
        inbox.change({ actionError: errorText(error, t('Could not create bot')) });
        // The error above the list may be scrolled out of view.
        if (inbox.isSameSession())
          void showAlert(t('Could not create bot'), errorText(error, t('Try again.')));
      } finally {
        isCreating = false;
      }
    },
  };
}
