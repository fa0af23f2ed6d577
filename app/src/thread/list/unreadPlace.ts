import { useState } from 'react';

import { useSettled } from '../../ui/settled';

/** Maximum time to wait for the read state before the messages are shown. */
const WAIT_MS = 300;

interface UnreadPlace {
  /** True if the inbox shows the conversation as unread. */
  isUnread: boolean;
  /** True once the read state has loaded. */
  isKnown: boolean;
  hasMessages: boolean;
}

/**
 * Returns false until the position of the unread marker is known, because inserting it later would
 * shift the messages. Conversations without unread messages don't wait.
 */
export function useUnreadPlace({ isUnread, isKnown, hasMessages }: UnreadPlace): boolean {
  // Opening the conversation marks it as read in the inbox.
  const [wasUnread] = useState(isUnread);
  return useSettled(!wasUnread || isKnown, { patienceMs: WAIT_MS, isRunning: hasMessages });
}
