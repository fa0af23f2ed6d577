import { errorStatus } from '@wemblix/client/server';
import { useNavigation } from 'expo-router';
import { useEffect, useEffectEvent, useState } from 'react';

import { notifyArchivedChatsChanged } from '../chats/archivedChats';
import { addToArchived } from '../chats/archivedLists';
import { useIsBeingArchived } from '../chats/chatDirectory';
import { offerTypedText } from '../composer/openComposers';
import { useServerReachable } from '../server/reachability';
import { returnHome } from '../ui/leaveScreen';
import type { ThreadHistory } from './history/threadHistory';
import type { Roster } from './threadContext';

type ChatState = 'open' | 'archived' | 'deleted';

/** Finds out why a chat is missing in the lists. */
async function fetchChatState({ rpc, target }: ThreadHistory): Promise<ChatState> {
  const { botId, groupId } = target;
  if (groupId) {
    const groups = await rpc('groups/listArchived');
    if (groups.some(({ id }) => id === groupId)) return 'archived';
  } else {
    const bot = (await rpc('bots/listArchived')).find(({ id }) => id === botId);
    if (bot) {
      addToArchived(bot);
      return 'archived';
    }
  }
  try {
    await rpc('threads/get', target);
    return 'open';
  } catch (error) {
    if (errorStatus(error) === 404) return 'deleted';
    throw error;
  }
}

/**
 * Handles a chat that is archived or deleted while it is open. An archived bot's chat becomes
 * read-only, which also applies to links to archived bots. Any other chat is closed.
 */
export function useVanishedChat(
  history: ThreadHistory,
  roster: Roster,
  { focused, readOnly }: { focused: boolean; readOnly: boolean },
): void {
  const { botId, groupId } = history.target;
  const navigation = useNavigation();
  const isBeingArchived = useIsBeingArchived(history.target);
  const chats: readonly { id: string }[] = groupId ? roster.groups : roster.bots;
  const isListed = chats.some(({ id }) => id === (groupId ?? botId));
  const [wasListed, setWasListed] = useState(isListed);
  if (isListed && !wasListed) setWasListed(true);
  const isMissing = !isListed && (wasListed || (chats.length > 0 && !readOnly));
  const hasVanished = focused && isMissing && !isBeingArchived;
  const reachable = useServerReachable();

  const showState = useEffectEvent((state: ChatState) => {
    const canBeRead = state === 'archived' && !groupId;
    // Setting the route's parameters again would repeat its jump to a message.
    if (state === 'open' || (canBeRead && readOnly)) return;
    if (state === 'archived') notifyArchivedChatsChanged();
    if (canBeRead) navigation.setParams({ readOnly: '1' } as never);
    else if (wasListed) {
      if (state === 'deleted') offerTypedText(history.target);
      returnHome();
    }
  });
  useEffect(() => {
    if (!hasVanished || !reachable) return;
    let isStale = false;
    fetchChatState(history).then(
      (state) => {
        if (!isStale) showState(state);
      },
      // Retried when the server is reachable again.
      () => {},
    );
    return () => {
      isStale = true;
    };
  }, [hasVanished, reachable, history]);
}
