import { useIsFocused } from 'expo-router';
import { type ReactElement, useLayoutEffect, useState, useSyncExternalStore } from 'react';

import { getSearchInbox, subscribeSearchInbox } from '../chats/chatDirectory';
import { useSelectedSpaceId } from '../session/selectedSpace';
import { selectSpace, shownSpaceId } from '../session/spaceSelection';

/** Routes that show a single space. Chats are missing: they select their space themselves. */
const SCREENS_OF_A_SPACE = new Set([
  ...['bot-profile', 'bot-settings', 'bot-model', 'group-settings', 'peer-chat', 'board'],
  ...['artifacts', 'artifact', 'image', 'pages', 'page', 'page-share'],
  ...['routines', 'routine', 'computer', 'new-group'],
]);

export const belongsToSpace = (route: string): boolean => SCREENS_OF_A_SPACE.has(route);

/**
 * Selects the space in which the screen was opened whenever it gains focus, since a notification
 * may have selected another one. This happens before the screen sends requests.
 */
export function SpaceOfScreen({ children }: { children: ReactElement }): ReactElement {
  const isFocused = useIsFocused();
  const [spaceId] = useState(shownSpaceId);
  useLayoutEffect(() => {
    if (!isFocused || !spaceId || spaceId === shownSpaceId()) return;
    if (getSearchInbox().some(({ id }) => id === spaceId)) void selectSpace(spaceId);
  }, [isFocused, spaceId]);
  return children;
}

/** Returns the name of the selected space if there are several. */
export function useNameOfSpace(): string | undefined {
  const spaceId = useSelectedSpaceId();
  return useSyncExternalStore(subscribeSearchInbox, () => {
    const spaces = getSearchInbox();
    return spaces.length > 1 ? spaces.find(({ id }) => id === spaceId)?.name : undefined;
  });
}
