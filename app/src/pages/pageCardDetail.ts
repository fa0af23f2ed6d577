import { type PageReadFailure, pageReadFailure } from '@wemblix/client/pages';
import type { PageDetail } from '@wemblix/schema/artifacts';
import type { BlockOfKind } from '@wemblix/schema/thread';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { chatOnScreen } from '../chats/chatOnScreen';
import { useServerReachable } from '../server/reachability';
import { getLatestPage } from './pageReads';

/**
 * Returns the page of a card, or why it could not be loaded; undefined before the first response.
 * Loads only while `isWanted`. Refetches when the chat gains focus, and after an error when the
 * server is reachable again.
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
    let isStale = false;
    const show = (found: PageDetail | PageReadFailure) => {
      if (!isStale) setResult({ pageId, read: found });
    };
    getLatestPage(pageId, { atLeastVersion: version, since }).then(show, (error) =>
      show(pageReadFailure(error)),
    );
    return () => {
      isStale = true;
    };
  }, [isReading, pageId, version, since]);
  return read;
}
