import { createListeners } from '@wemblix/client/state';
import { useEffect, useState, useSyncExternalStore } from 'react';

import type { ThreadHistory } from './threadHistory';

/** The open chats that have not loaded since they were opened or the app returned, the topmost last. */
const waiting = new Set<ThreadHistory>();
const { subscribe, notify } = createListeners();

/** Called once the chat has its event stream, can't have one, or is left. */
export function endWaiting(history: ThreadHistory): void {
  if (waiting.delete(history)) notify();
}

/**
 * Whether the chat receives events. When the app returns, each chat waits for those above it: if all
 * loaded at once, they would delay the visible one and the user's next message.
 */
export function useIsFollowing(
  history: ThreadHistory,
  focused: boolean,
  foreground: boolean,
): boolean {
  // biome-ignore lint/correctness/useExhaustiveDependencies: waits again when the app has been left.
  useEffect(() => {
    // React runs the effects of lower screens first.
    waiting.add(history);
    return () => endWaiting(history);
  }, [history, foreground]);

  const isNext = useSyncExternalStore(subscribe, () => [...waiting].at(-1) === history);
  const [wasFollowing, setFollowing] = useState(foreground);
  const isFollowing = foreground && (wasFollowing || focused || isNext);
  if (isFollowing !== wasFollowing) setFollowing(isFollowing);
  return isFollowing;
}
