import { errorStatus } from '@wemblix/client/server';
import { useNavigation } from 'expo-router';
import { useEffect, useEffectEvent, useState } from 'react';

import { notifyArchivedChatsChanged } from '../chats/archivedChats';
import { addToArchived } from '../chats/archivedLists';
import { useIsBeingArchived } from '../chats/chatDirectory';
import { offerTypedText } from '../composer/openComposers';
import { useServerReachable } from '../server/serverReachable';
import { returnHome } from '../ui/leaveScreen';
import type { ThreadHistory } from './history/threadHistory';
import type { Roster } from './threadContext';

type Fate = 'open' | 'archived' | 'deleted';

/** What has become of a chat that no list names. */
async function findFate({ rpc, target }: ThreadHistory): Promise<Fate> {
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
 * A chat may be archived or deleted while it is open: in the inbox beside it, or by somebody else. An
 * archived bot can be read on, and brought back; of everything else nothing is left to show. An old
 * link may lead to an archived bot, too.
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

  const showFate = useEffectEvent((fate: Fate) => {
    const canBeRead = fate === 'archived' && !groupId;
    // New parameters, be they the same, would lead back to the message at which the chat was opened.
    if (fate === 'open' || (canBeRead && readOnly)) return;
    if (fate === 'archived') notifyArchivedChatsChanged();
    if (canBeRead) navigation.setParams({ readOnly: '1' } as never);
    else if (wasListed) {
      if (fate === 'deleted') offerTypedText(history.target);
      returnHome();
    }
  });
  useEffect(() => {
    if (!hasVanished || !reachable) return;
    let isOver = false;
    findFate(history).then(
      (fate) => {
        if (!isOver) showFate(fate);
      },
      // Nobody can tell before the server is back.
      () => {},
    );
    return () => {
      isOver = true;
    };
  }, [hasVanished, reachable, history]);
}
