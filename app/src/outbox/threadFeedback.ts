import { copyableMobileMessageText } from '@wemblix/client/messages';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { useOfflineError } from '../ui/offlineError';
import { outbox } from './outboxRunner';
import type { UnsentSend, UnsentSendPayload } from './unsentSend';

/** The user's messages in a conversation by `seq`. */
type OwnMessages = ReadonlyMap<number, ThreadMessage>;

/**
 * Whether the conversation already contains the message. This is possible before the response
 * arrives, or after a lost response while the message is queued for a retry.
 */
function isShown(entry: UnsentSend, seen: OwnMessages = new Map()): boolean {
  const { acceptedSeq, shownBefore, state, payload } = entry;
  if (acceptedSeq !== undefined) return seen.has(acceptedSeq);
  const isUnsent = state === 'pending' || state === 'queued';
  if (!isUnsent || shownBefore === undefined || payload.reroutedToGroup) return false;
  // The user may also send messages from another device.
  return [...seen.values()].some(
    (message) =>
      message.seq > shownBefore &&
      copyableMobileMessageText(message) === payload.plan.trimmed.trim(),
  );
}

/**
 * Unsent messages and errors of a conversation. `seen` is undefined while the screen still shows
 * another conversation; `cursor` is the last processed event.
 */
export function useThreadFeedback(
  threadKey: string,
  newNonce: () => string,
  seen?: OwnMessages,
  cursor = -1,
) {
  const [failure, setFailure] = useState<{ threadKey: string; text: string | null }>({
    threadKey,
    text: null,
  });
  const isOfThisThread = failure.threadKey === threadKey;
  if (!isOfThisThread) setFailure({ threadKey, text: null });

  useEffect(() => outbox.openThread(threadKey), [threadKey]);
  useEffect(() => {
    if (seen) outbox.confirmEchoes(threadKey, { seqs: new Set(seen.keys()), cursor });
  }, [threadKey, seen, cursor]);
  const sends = useSyncExternalStore(outbox.subscribeUnsentSends, outbox.unsentSends);

  /** Ignores errors of requests for a conversation that the screen has left. */
  const setErrorOf = (key: string, text: string | null) =>
    setFailure((current) =>
      current.threadKey === key && current.text !== text ? { threadKey: key, text } : current,
    );

  const error = isOfThisThread ? failure.text : null;
  // Other errors are cleared by the next refresh, but an outage may end without one.
  useOfflineError(error ?? undefined, () => setErrorOf(threadKey, null));

  return {
    error,
    setError: (text: string | null) => setErrorOf(threadKey, text),
    /** Clears the error after a successful reload. */
    refreshed: (key = threadKey) => setErrorOf(key, null),
    unsentSends: sends.filter(
      (entry) => entry.payload.originThreadKey === threadKey && !isShown(entry, seen),
    ),
    sendAttempt: (payload: UnsentSendPayload, spaceId: string | null) =>
      outbox.sendAttempt(payload, newNonce(), spaceId),
    send: outbox.send,
    discard: outbox.discard,
    takeBack: outbox.takeBack,
  };
}
