import { errorStatus } from '@wemblix/client/server';
import { useNavigation } from 'expo-router';
import { useEffect, useState } from 'react';

import { notifyArchivedChatsChanged } from '../chats/archivedChats';
import { useIsBeingArchived } from '../chats/chatDirectory';
import { useServerReachable } from '../server/serverReachable';
import { returnHome } from '../ui/leaveScreen';
import type { ThreadHistory } from './history/threadHistory';
import type { Roster } from './threadContext';

/** What has become of a chat that no list names any more. */
async function findFate({ rpc, target }: ThreadHistory): Promise<'open' | 'archived' | 'deleted'> {
  const { botId, groupId } = target;
  const archived = await rpc(groupId ? 'groups/listArchived' : 'bots/listArchived');
  if (archived.some(({ id }) => id === (groupId ?? botId))) return 'archived';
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
 * archived bot can be read on, and brought back; of everything else nothing is left to show.
 */
export function useVanishedChat(history: ThreadHistory, roster: Roster, focused: boolean): void {
  const { botId, groupId } = history.target;
  const navigation = useNavigation();
  const isBeingArchived = useIsBeingArchived(history.target);
  const chats: readonly { id: string }[] = groupId ? roster.groups : roster.bots;
  const isListed = chats.some(({ id }) => id === (groupId ?? botId));
  const [wasListed, setWasListed] = useState(isListed);
  if (isListed && !wasListed) setWasListed(true);
  const hasVanished = focused && wasListed && !isListed && !isBeingArchived;
  const reachable = useServerReachable();

  useEffect(() => {
    if (!hasVanished || !reachable) return;
    let isOver = false;
    findFate(history).then(
      (fate) => {
        if (isOver || fate === 'open') return;
        if (fate === 'archived') notifyArchivedChatsChanged();
        if (fate === 'archived' && !history.target.groupId)
          navigation.setParams({ readOnly: '1' } as never);
        else returnHome();
      },
      // Nobody can tell before the server is back.
      () => {},
    );
    return () => {
      isOver = true;
    };
  }, [hasVanished, reachable, history, navigation]);
}
