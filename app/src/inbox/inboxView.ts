import { mobileLogoAvatarActivity } from '@wemblix/client/avatars';
import {
  homeInboxItems,
  type InboxItem,
  type InboxSignal,
  type InboxSpace,
  inboxSignal,
  retainInboxValue,
  shareInboxItems,
} from '@wemblix/client/inbox';
import { useEffect, useState } from 'react';

import { useI18n } from '../appearance/language';
import { useSearchInbox } from '../chats/chatDirectory';
import { useSelectedSpaceId } from '../session/selectedSpace';
import type { InboxUser } from './inboxLoad';

/** Returns the spaces and the rows of the list; both are empty without a user. */
export function useInboxView(
  me: InboxUser | undefined,
  { collapsed, isSharing }: { collapsed: ReadonlySet<string>; isSharing: boolean },
): { spaces: readonly InboxSpace[]; items: readonly InboxItem[]; selectedSpaceId?: string } {
  const { t } = useI18n();
  const listedSpaces = useSearchInbox();
  const spaces = me ? listedSpaces : NO_SPACES;
  const selectedSpaceId = useSelectedSpaceId() ?? me?.spaceId;
  const items = isSharing
    ? shareInboxItems(spaces, { collapsed, t })
    : homeInboxItems(spaces, { collapsed, selectedSpaceId, t });
  return { spaces, items, selectedSpaceId };
}

const NO_SPACES: readonly InboxSpace[] = [];

/**
 * Returns the unread state and activity of each row. The array keeps its identity until one of them
 * changes.
 */
export function useInboxSignals(items: readonly InboxItem[]): readonly InboxSignal[] {
  const [signals, setSignals] = useState<readonly InboxSignal[]>([]);
  useEffect(() => {
    const follow = () => setSignals((shown) => retainInboxValue(shown, items.map(inboxSignal)));
    follow();
    return mobileLogoAvatarActivity.subscribe(follow);
  }, [items]);
  return signals;
}
