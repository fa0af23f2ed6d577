import { type ReactNode, useContext, useEffect, useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';

import { useAppForeground } from '../platform/appForeground';
import { UnreadJumpsContext } from './unreadJumpPills';

/** A screen that is being left can still be seen for so long. */
const LEAVING_MS = 1000;

interface NewsAboveProps {
  /** Changes with all that the user does to the news: the rows then make room for them. */
  userDoing: string;
  isInFront: boolean;
  children: ReactNode;
}

/**
 * News that come and go by themselves above the rows of an inbox. The rows stay where their reader sees
 * them. Whoever comes back finds the news on top again.
 */
export function NewsAbove({ userDoing, isInFront, children }: NewsAboveProps) {
  const jumps = useContext(UnreadJumpsContext);
  const view = useRef<View>(null);
  const drawn = useRef<{ userDoing: string; height: number }>(undefined);
  // Before the change can be seen.
  useLayoutEffect(() => {
    const height = view.current?.getBoundingClientRect().height ?? 0;
    const before = drawn.current;
    drawn.current = { userDoing, height };
    if (before?.userDoing === userDoing) jumps?.keepRows(before.height, height);
  });

  const isSeen = useAppForeground() && isInFront;
  useEffect(() => {
    if (isSeen) return;
    const timer = setTimeout(() => jumps?.returnToNews(), LEAVING_MS);
    return () => clearTimeout(timer);
  }, [isSeen, jumps]);
  return <View ref={view}>{children}</View>;
}
