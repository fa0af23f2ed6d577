/*
 * Finds the current record of a chat with its space's sections and stores both in the inbox state
 * as the target of the options sheet. The shared chat directory is tried first, and the server is
 * asked only if the chat isn't there. Opening and closing share a counter, so a lookup that was
 * overtaken by either has no effect.
 */
import {
  type ChatKind,
  chatRecord,
  type InboxChat,
  type InboxSpace,
  type SpaceContent,
} from '@wemblix/client/inbox';
import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';
import type { BotSection } from '@wemblix/schema/spaces';

import { getSearchInbox } from '../chats/chatDirectory';
import { showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';
import { shownSpaceId } from '../session/spaceSelection';
import type { Inbox } from './inboxLoad';

/** The chat whose options are open, with the sections of its space. */
export interface OrganizeTarget {
  chat: InboxChat;
  spaceId: string;
  sections: readonly BotSection[];
}

/**
 * The kind is compared along with the id, so a bot and a group with equal ids can't be mistaken
 * for each other.
 */
function targetIn(
  { bots, groups, botSections: sections }: SpaceContent,
  { kind, id, spaceId }: { kind: ChatKind; id: string; spaceId: string },
): OrganizeTarget | undefined {
  const bot = kind === 'bot' && bots.find((listed) => listed.id === id);
  if (bot) return { chat: { kind: 'bot', bot }, spaceId, sections };
  const group = kind === 'group' && groups.find((listed) => listed.id === id);
  return group ? { chat: { kind: 'group', group }, spaceId, sections } : undefined;
}

const placeOf = (chat: InboxChat) => {
  const { id, spaceId } = chatRecord(chat);
  // A record without a space counts as part of the shown one. If none is shown either,
  // `findOrganizeTarget` ends without a request.
  return { kind: chat.kind, id, spaceId: spaceId || (shownSpaceId() ?? '') };
};

/** Finds the current version of the chat in the inbox. */
export function listedTarget(
  chat: InboxChat,
  spaces: readonly InboxSpace[],
): OrganizeTarget | undefined {
  const place = placeOf(chat);
  const space = spaces.find(({ id }) => id === place.spaceId);
  return space && targetIn(space, place);
}

/** Fetches the space of a chat that isn't in the inbox. */
async function findOrganizeTarget(chat: InboxChat): Promise<OrganizeTarget | undefined> {
  const listed = listedTarget(chat, getSearchInbox());
  const place = placeOf(chat);
  if (listed || !place.spaceId) return listed;
  const requestContext = await captureApiRequestContext(place.spaceId);
  const { current } = await rpc('spaces/list', undefined, { requestContext });
  // A response for another space is discarded, as its sections wouldn't fit the chat.
  return current.id === place.spaceId ? targetIn(current, place) : undefined;
}

/** Opens and closes the sheet with the options of a chat. */
export function createOrganizer({ change, getSnapshot, isSameSession, loadBots }: Inbox) {
  let lookups = 0;
  return {
    async organizeChat(chat: InboxChat): Promise<void> {
      lookups += 1;
      const lookup = lookups;
      const isCurrent = () => lookup === lookups && isSameSession();
      try {
        const organizing = await findOrganizeTarget(chat);
        if (!organizing || !isCurrent()) return;
        change({ organizing });
        // Refreshes the lists in the background; the sheet is already open and doesn't wait.
        void loadBots();
      } catch (error) {
        // An overtaken lookup fails silently.
        if (isCurrent())
          void showAlert(t('Could not load bots'), errorText(error, t('Try again.')));
      }
    },

    /** Closes the sheet of this target, but not one that was opened later. */
    closeSheet(target: OrganizeTarget): void {
      if (getSnapshot().organizing !== target) return;
      // Also invalidates a lookup that is still pending, which would otherwise reopen the sheet
      // after it was closed.
      lookups += 1;
      change({ organizing: undefined });
    },
  };
}
