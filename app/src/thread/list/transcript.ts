/*
 * Derives the transcript on each render from the loaded messages and the user's local changes.
 * These changes live in component state, so they are gone after a remount.
 */
import {
  NO_TRANSCRIPT_CHANGES,
  type ThreadTranscript,
  threadTranscript,
} from '@wemblix/client/thread';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { useState } from 'react';

/**
 * A shared constant, so that missing messages are the same array on each render.
 */
const NO_MESSAGES: ThreadMessage[] = [];

/** Returns the messages to show, without dismissed choices and collapsed exchanges. */
export function useThreadTranscript(messages = NO_MESSAGES, isGroup: boolean) {
  const [changes, setChanges] = useState(NO_TRANSCRIPT_CHANGES);
  const transcript: ThreadTranscript = threadTranscript(messages, isGroup, changes);
  return {
    transcript,
    dismissChoice: (messageId: string, question: string) =>
      setChanges((current) => {
        const questions = current.dismissedChoices.get(messageId) ?? new Set();
        // Returning the same object lets React skip the update.
        if (questions.has(question)) return current;
        // The map and the set are copied, since the previous state must not be mutated.
        const dismissedChoices = new Map(current.dismissedChoices);
        dismissedChoices.set(messageId, new Set([...questions, question]));
        return { ...current, dismissedChoices };
      }),
    /** Expands the messages that are folded into this one. */
    expandPeerMarker: (messageId: string) =>
      setChanges((current) => {
        const { expandedPeerMarkers: expanded } = current;
        if (expanded.has(messageId)) return current;
        return { ...current, expandedPeerMarkers: new Set([...expanded, messageId]) };
      }),
  };
}
