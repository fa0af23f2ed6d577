import { useState } from 'react';

import { useSettled } from '../../ui/settled';

/** How long the first messages wait for the server, which tells from where on they are new. */
const WAIT_MS = 300;

interface UnreadPlace {
  /** The inbox had something new to tell of the conversation. */
  isUnread: boolean;
  /** The server has told it. */
  isKnown: boolean;
  /** There are messages to show. */
  hasMessages: boolean;
}

/**
 * False while the mark above what is new would still come, and push away the messages that are being
 * read. Most conversations have nothing new, and show at once.
 */
export function useUnreadPlace({ isUnread, isKnown, hasMessages }: UnreadPlace): boolean {
  // Opening a conversation reads it: the inbox has forgotten by the time that the mark comes.
  const [wasUnread] = useState(isUnread);
  return useSettled(!wasUnread || isKnown, { patienceMs: WAIT_MS, isRunning: hasMessages });
}
