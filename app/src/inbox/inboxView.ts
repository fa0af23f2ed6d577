import { mobileLogoAvatarActivity } from '@wemblix/client/avatars';
import {
  applyAskedChanges,
  homeInboxItems,
  type InboxItem,
  type InboxSignal,
  type InboxSpace,
  inboxSignal,
  inboxSpaces,
  retainInboxValue,
  shareInboxItems,
} from '@wemblix/client/inbox';
import { useEffect, useState } from 'react';

import { useI18n } from '../appearance/language';
import type { InboxState } from './inboxLoad';

/** The spaces as their user sees them, and the rows of the list. */
export function useInboxView(
  state: InboxState,
  { collapsed, isSharing }: { collapsed: ReadonlySet<string>; isSharing: boolean },
): { spaces: readonly InboxSpace[]; items: readonly InboxItem[] } {
  const { t } = useI18n();
  // One by one: most changes of the state leave the lists alone.
  const { bots, groups, botSections, spaces: listed, me, asked } = state;
  const spaces = applyAskedChanges(
    inboxSpaces({ bots, groups, botSections, spaces: listed, me }, t),
    asked,
  );
  const items = isSharing
    ? shareInboxItems(spaces, { collapsed, t })
    : homeInboxItems(spaces, { collapsed, selectedSpaceId: me?.spaceId, t });
  return { spaces, items };
}

/** What each row has to tell; the same list as long as none of it changes. */
export function useInboxSignals(items: readonly InboxItem[]): readonly InboxSignal[] {
  const [signals, setSignals] = useState<readonly InboxSignal[]>([]);
  useEffect(() => {
    const follow = () => setSignals((shown) => retainInboxValue(shown, items.map(inboxSignal)));
    follow();
    return mobileLogoAvatarActivity.subscribe(follow);
  }, [items]);
  return signals;
}
