import { useIsFocused } from 'expo-router';
import { type ReactElement, useLayoutEffect, useState } from 'react';

import { getSearchInbox } from '../chats/chatDirectory';
import { selectSpace, shownSpaceId } from '../session/spaceSelection';

/** What shows one space. Chats see to theirs by themselves, since a link can open them in any. */
const SCREENS_OF_A_SPACE = new Set([
  ...['bot-profile', 'bot-settings', 'bot-model', 'group-settings', 'peer-chat', 'board'],
  ...['artifacts', 'artifact', 'image', 'pages', 'page', 'page-share'],
  ...['routines', 'routine', 'computer'],
]);

export const belongsToSpace = (route: string): boolean => SCREENS_OF_A_SPACE.has(route);

/**
 * The space in which a screen was opened is selected again when somebody comes back to the screen: a
 * notification may have led them to a chat of another one. It comes before all that the screen asks for.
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
