import type { ChatRoute } from '@wemblix/client/chats';
import { chatRecord, chatRoute, type InboxBot, type InboxChat } from '@wemblix/client/inbox';
import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { createInboxBot } from '../chats/newBot';
import { showAlert } from '../platform/alerts';
import { selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { createChatRowActions } from './chatRowActions';
import { createInbox } from './inboxLoad';
import { createOrganizer } from './organizeTarget';
import { createActivityLoad } from './spaceActivity';
import { createSpaceOperations } from './spaceOperations';

/** How an inbox leads to other screens. Functions that stay the same as long as it is open. */
export interface HomeWays {
  openRoute: (route: ChatRoute) => void;
  /** Comes before anything that ends in a chat: false when the user would rather stay where they are. */
  mayOpenChat: () => Promise<boolean>;
  /** False once the user has gone on to another screen, and must not be called away from there. */
  isStillInFront: () => boolean;
  /** The inbox is there to pick the bot that gets what another app has shared. */
  onShareSelect?: (bot: InboxBot) => void;
}

export type Home = ReturnType<typeof createHome>;

/**
 * Everything that one home screen can do. It is made once, since rows that got new handlers would all
 * be drawn anew.
 */
export function createHome({ openRoute, mayOpenChat, isStillInFront, onShareSelect }: HomeWays) {
  const inbox = createInbox();
  const loadActivity = createActivityLoad(inbox);
  let isOpening = false;
  let isCreating = false;

  /** One chat at a time, in its own space. */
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
      try {
        await createInboxBot({
          refreshBots: inbox.refreshBots,
          openChat: (route) => isStillInFront() && openRoute(route),
        });
      } catch (error) {
        inbox.change({ actionError: errorText(error, t('Could not create bot')) });
        // The list may be scrolled away from its top, where the error stands.
        if (inbox.isSameSession())
          void showAlert(t('Could not create bot'), errorText(error, t('Try again.')));
      } finally {
        isCreating = false;
      }
    },
  };
}
