import { type ReactNode, useContext, useEffect, useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';

import { useAppForeground } from '../platform/appForeground';
import { UnreadJumpsContext } from './unreadJumpPills';

/** The transition to another screen has finished after this time. */
const LEAVING_MS = 1000;

interface NewsAboveProps {
  /** Changes when the user changes the content above the rows, which then may move. */
  userDoing: string;
  isInFront: boolean;
  children: ReactNode;
}

/**
 * Content above the inbox rows that changes by itself, such as the bots' activity. Keeps the rows
 * in place when its height changes, and scrolls back to the top after the user has left.
 */
export function NewsAbove({ userDoing, isInFront, children }: NewsAboveProps) {
  const jumps = useContext(UnreadJumpsContext);
  const view = useRef<View>(null);
  const rendered = useRef<{ userDoing: string; height: number }>(undefined);
  // Before the browser paints.
  useLayoutEffect(() => {
    const height = view.current?.getBoundingClientRect().height ?? 0;
    const before = rendered.current;
    rendered.current = { userDoing, height };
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
