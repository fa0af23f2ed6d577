import { t } from '@wemblix/i18n';
import { router, useGlobalSearchParams } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { useSplitView } from '../appearance/splitView';
import { getSearchInbox, subscribeSearchInbox } from '../chats/chatDirectory';
import { offerTypedText } from '../composer/openComposers';
import { showAlert } from '../platform/alerts';

/** Leaves a screen about a space, or about a chat in it, once somebody has deleted the space. */
export function useLeaveGoneSpace(): void {
  const { spaceId, groupId, botId } = useGlobalSearchParams<Record<string, string>>();
  const { split } = useSplitView();
  const leave = useEffectEvent(() => {
    const isOffered = offerTypedText({ groupId, botId });
    router.dismissTo('/');
    // The inbox beside the screen says it all, and may be where the user has deleted the space.
    if (!isOffered && !split) void showAlert(t("This page isn't available"));
  });

  useEffect(() => {
    /** The space that the screen belongs to, once a list has named it. */
    let home: string | undefined;
    const follow = () => {
      const spaces = getSearchInbox();
      const named = spaces.find(
        ({ id, groups, bots }) =>
          id === spaceId ||
          groups.some((group) => group.id === groupId) ||
          bots.some((bot) => bot.id === botId),
      );
      home = named?.id ?? home;
      // Without any space, nobody has told yet.
      if (!home || spaces.length === 0 || spaces.some(({ id }) => id === home)) return;
      home = undefined;
      leave();
    };
    follow();
    return subscribeSearchInbox(follow);
  }, [spaceId, groupId, botId]);
}
