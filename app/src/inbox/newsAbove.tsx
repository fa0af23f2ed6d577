import { type ReactNode, useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { View } from 'react-native';

import { useAppForeground } from '../platform/appForeground';
import { UnreadJumpsContext } from './unreadJumpPills';

/** The transition to another screen has finished after this time. */
const LEAVING_MS = 1000;

interface NewsAboveProps {
  /** The data of the content: a new object for each response, undefined before the first one. */
  news: unknown;
  /** Changes when the user changes the content above the rows, which then may move. */
  userDoing: string;
  isInFront: boolean;
  children: ReactNode;
}

/**
 * Content above the inbox rows that changes by itself, such as the bots' activity. Keeps the rows
 * in place when its height changes, and scrolls back to the top after the user has left.
 */
export function NewsAbove({ news, userDoing, isInFront, children }: NewsAboveProps) {
  const jumps = useContext(UnreadJumpsContext);
  const view = useRef<View>(null);
  const rendered = useRef<{ userDoing: string; isLoaded: boolean; height: number }>(undefined);
  // When the content is opened again, it shows the old data until the server responds.
  const [oldNews] = useState(news);
  const isLoaded = news !== undefined && news !== oldNews;
  // Before the browser paints.
  useLayoutEffect(() => {
    const height = view.current?.getBoundingClientRect().height ?? 0;
    const before = rendered.current;
    rendered.current = { userDoing, isLoaded, height };
    if (before?.userDoing === userDoing) jumps?.keepRows(before.height, height, before.isLoaded);
  });

  const isSeen = useAppForeground() && isInFront;
  useEffect(() => {
    if (isSeen) return;
    const timer = setTimeout(() => jumps?.returnToNews(), LEAVING_MS);
    return () => clearTimeout(timer);
  }, [isSeen, jumps]);
  return <View ref={view}>{children}</View>;
}
