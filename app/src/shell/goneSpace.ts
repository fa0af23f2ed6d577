import { t } from '@wemblix/i18n';
import { router, useGlobalSearchParams } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { useSplitView } from '../appearance/splitView';
import { getSearchInbox, subscribeSearchInbox } from '../chats/chatDirectory';
import { offerTypedText } from '../composer/openComposers';
import { showAlert } from '../platform/alerts';
import { hasUnsavedWork, subscribeUnsavedWorkEnd } from '../ui/unsavedWork';

/**
 * Closes the screen when its space, or the space of its chat, has been deleted. If there are unsaved
 * changes, it stays open until the user leaves them, so that they can be copied.
 */
export function useLeaveGoneSpace(): void {
  const { spaceId, groupId, botId } = useGlobalSearchParams<Record<string, string>>();
  const { split } = useSplitView();
  const leave = useEffectEvent(() => {
    const isOffered = offerTypedText({ groupId, botId });
    router.dismissTo('/');
    // Beside the inbox, the alert is redundant: the inbox shows that the space is gone.
    if (!isOffered && !split) void showAlert(t("This page isn't available"));
  });

  useEffect(() => {
    /** Id of the screen's space; undefined until the directory contains it. */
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
      // The directory is empty until it is loaded.
      if (!home || spaces.length === 0 || spaces.some(({ id }) => id === home)) return;
      if (hasUnsavedWork()) return;
      home = undefined;
      leave();
    };
    follow();
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Not at once: the changes may end because the user is opening another screen.
    const followSoon = () => {
      clearTimeout(timer);
      timer = setTimeout(follow);
    };
    const unsubscribe = [subscribeSearchInbox(follow), subscribeUnsavedWorkEnd(followSoon)];
    return () => {
      clearTimeout(timer);
      for (const stop of unsubscribe) stop();
    };
  }, [spaceId, groupId, botId]);
}
