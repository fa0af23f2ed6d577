import { copyableMobileMessageText } from '@wemblix/client/messages';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { outbox } from './outboxRunner';
import type { UnsentSend, UnsentSendPayload } from './unsentSend';

/** The user's own messages that a conversation shows, by their places in it. */
type OwnMessages = ReadonlyMap<number, ThreadMessage>;

/**
 * Does the conversation itself show the message? It can, before the server has answered, and also when
 * the answer was lost and the message waits for another attempt.
 */
function isShown(entry: UnsentSend, seen: OwnMessages = new Map()): boolean {
  const { acceptedSeq, shownBefore, state, payload } = entry;
  if (acceptedSeq !== undefined) return seen.has(acceptedSeq);
  const isUnderWay = state === 'pending' || state === 'queued';
  if (!isUnderWay || shownBefore === undefined || payload.reroutedToGroup) return false;
  // The user may write the same conversation from another device, too.
  return [...seen.values()].some(
    (message) =>
      message.seq > shownBefore &&
      copyableMobileMessageText(message) === payload.plan.trimmed.trim(),
  );
}

/**
 * The outbox as the screen of one conversation sees it, and the screen's one line for errors.
 * `seen` is absent while it shows another conversation; `cursor` is the last event that it took in.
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
      (entry) => entry.payload.originThreadKey === threadKey && !isShown(entry, seen),
    ),
    sendAttempt: (payload: UnsentSendPayload, spaceId?: string | null) =>
      outbox.sendAttempt(payload, newNonce(), spaceId),
    send: outbox.send,
    discard: outbox.discard,
    takeBack: outbox.takeBack,
  };
}
