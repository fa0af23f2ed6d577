import { useEffect, useState, useSyncExternalStore } from 'react';

import { outbox } from './outboxRunner';
import type { UnsentSend, UnsentSendPayload } from './unsentSend';

/** Does the conversation itself show the message? It can, before the server has answered. */
function isShown(entry: UnsentSend, seenSeqs: ReadonlySet<number> = new Set()): boolean {
  const { acceptedSeq, shownBefore, state, payload } = entry;
  if (acceptedSeq !== undefined) return seenSeqs.has(acceptedSeq);
  if (state !== 'pending' || shownBefore === undefined || payload.reroutedToGroup) return false;
  return [...seenSeqs].some((seq) => seq > shownBefore);
}

/**
 * The outbox as the screen of one conversation sees it, and the screen's one line for errors.
 * `seenSeqs` are the places of the user's own messages that it shows; absent while it shows another
 * conversation's.
 */
export function useThreadFeedback(
  threadKey: string,
  newNonce: () => string,
  seenSeqs?: ReadonlySet<number>,
) {
  const [failure, setFailure] = useState<{ threadKey: string; text: string | null }>({
    threadKey,
    text: null,
  });
  const isOfThisThread = failure.threadKey === threadKey;
  if (!isOfThisThread) setFailure({ threadKey, text: null });

  useEffect(() => outbox.openThread(threadKey), [threadKey]);
  useEffect(() => {
    if (seenSeqs) outbox.confirmEchoes(threadKey, seenSeqs);
  }, [threadKey, seenSeqs]);
  const sends = useSyncExternalStore(outbox.subscribeUnsentSends, outbox.unsentSends);

  /** Whoever has waited may speak of a conversation that the screen has left. */
  const setErrorOf = (key: string, text: string | null) =>
    setFailure((current) =>
      current.threadKey === key && current.text !== text ? { threadKey: key, text } : current,
    );

  return {
    error: isOfThisThread ? failure.text : null,
    setError: (text: string | null) => setErrorOf(threadKey, text),
    /** The conversation could be loaded again. */
    refreshed: (key = threadKey) => setErrorOf(key, null),
    unsentSends: sends.filter(
      (entry) => entry.payload.originThreadKey === threadKey && !isShown(entry, seenSeqs),
    ),
    sendAttempt: (payload: UnsentSendPayload, spaceId?: string | null) =>
      outbox.sendAttempt(payload, newNonce(), spaceId),
    send: outbox.send,
    discard: outbox.discard,
    takeBack: outbox.takeBack,
  };
}
