import { type PageReadFailure, pageReadFailure } from '@wemblix/client/pages';
import type { PageDetail } from '@wemblix/schema/artifacts';
import type { BlockOfKind } from '@wemblix/schema/thread';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { chatOnScreen } from '../chats/chatOnScreen';
import { useServerReachable } from '../server/serverReachable';
import { getLatestPage } from './pageReads';

/**
 * What a card knows of its page; undefined until the first read. It reads only while it `isWanted`,
 * and anew when its chat comes back on screen, or the server after a failure.
 */
export function usePageCardDetail(
  { pageId, version }: Pick<BlockOfKind<'page'>, 'pageId' | 'version'>,
  isWanted: boolean,
): PageDetail | PageReadFailure | undefined {
  const since = useSyncExternalStore(chatOnScreen.subscribe, chatOnScreen.get);
  const isReachable = useServerReachable();
  const [result, setResult] = useState<{ pageId: string; read: PageDetail | PageReadFailure }>();
  const read = result?.pageId === pageId ? result.read : undefined;

  const isReading = isWanted && (isReachable || read === undefined);
  useEffect(() => {
    if (!isReading) return;
    let isLate = false;
    const show = (found: PageDetail | PageReadFailure) => {
      if (!isLate) setResult({ pageId, read: found });
    };
    getLatestPage(pageId, { atLeastVersion: version, since }).then(show, (error) =>
      show(pageReadFailure(error)),
    );
    return () => {
      isLate = true;
    };
  }, [isReading, pageId, version, since]);
  return read;
}
