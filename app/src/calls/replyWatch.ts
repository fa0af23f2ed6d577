/*
 * Turns the events of a bot's chat into calls to `ReplyHandlers`. `keepOpen` runs `follow`, which
 * loads the snapshot the first time and then subscribes from `cursor`. Each event updates the
 * snapshot, from which `speakNewReply` picks the next words. `snapshot`, `cursor` and
 * `lastSpokenId` outlive a single connection, so a new subscription continues where the last one
 * stopped and repeats nothing.
 */
import { latestSpokenCallReply, nextCallWords } from '@wemblix/client/calls';
import { isActive } from '@wemblix/client/runs';
import { keepOpen } from '@wemblix/client/server';
import { applyMobileThreadEvent, isRunTerminalEvent } from '@wemblix/client/thread';
import type { ProductEvent, ThreadSnapshot } from '@wemblix/schema/thread';

import { subscribeThread } from '../server/eventStream';
import { rpc } from '../server/procedureCall';
import type { ApiRequestContext } from '../server/requestContext';

export interface ReplyHandlers {
  onReply(messageId: string, text: string, runId?: string): void;
  /** No further reply of this run will follow. */
  onRunEnded(runId: string, outcome: 'completed' | 'failed' | 'cancelled'): void;
  onCallEnded(end: { callId?: string; farewell?: string }): void;
}
export interface WatchedCall {
  botId: string;
  callId: string;
}

const text = (value: unknown) => (typeof value === 'string' ? value : undefined);

/** Watches the bot's chat for replies to speak in a call, until the returned function is called. */
export function watchReplies(
  { botId, callId }: WatchedCall,
  handlers: ReplyHandlers,
  context: () => Promise<ApiRequestContext>,
): () => void {
  const stopping = new AbortController();
  const { signal } = stopping;
  let snapshot: ThreadSnapshot | undefined;
  let cursor = 0;
  let lastSpokenId: string | undefined;

  /** Speaks a reply that is already in the chat, but nothing from before the user's first turn. */
  async function load(requestContext: ApiRequestContext) {
    snapshot = await rpc('threads/get', { botId }, { requestContext, signal });
    if (signal.aborted) return;
    cursor = snapshot.cursor ?? 0;
    const hasTurns = snapshot.messages.some(
      (message) => message.callId === callId && message.role === 'user',
    );
    if (!hasTurns) {
      // Marks the latest reply, such as a greeting, as spoken, so that the next event does not
      // speak it.
      lastSpokenId = latestSpokenCallReply(snapshot.messages, callId)?.id;
      return;
    }
    speakNewReply();
    reportMissedEnd(snapshot);
  }

  /** The run of the last turn may have ended before the subscription began. */
  function reportMissedEnd({ messages, run, activeRuns = run ? [run] : [] }: ThreadSnapshot) {
    const runId = messages.findLast(
      (message) => message.callId === callId && message.role === 'user',
    )?.runId;
    // For a last turn in "run-1" and no run in the snapshot, this reports "run-1" as completed. If
    // the snapshot still names that run but it is no longer active, it counts as failed.
    if (runId && !activeRuns.some(({ id, status }) => id === runId && isActive(status)))
      handlers.onRunEnded(runId, run?.id === runId ? 'failed' : 'completed');
  }

  function speakNewReply() {
    const words = snapshot && nextCallWords(snapshot, callId, lastSpokenId);
    if (!words) return;
    lastSpokenId = words.id;
    handlers.onReply(words.id, words.text, words.runId);
  }

  function takeEvent(event: ProductEvent) {
    if (signal.aborted) return;
    // Recorded before anything else, so that events without words, such as heartbeats, also move
    // the position for the next subscription.
    if (typeof event.seq === 'number') cursor = event.seq;
    const { type, runId, payload } = event;
    if (type === 'thread.call.ended') {
      handlers.onCallEnded({ callId: text(payload?.callId), farewell: text(payload?.farewell) });
      return;
    }
    snapshot = applyMobileThreadEvent(snapshot, event) ?? snapshot;
    // Must come before `onRunEnded`, which promises that no further reply of the run follows.
    speakNewReply();
    if (runId && isRunTerminalEvent(event))
      handlers.onRunEnded(runId, type.slice('run.'.length) as 'completed');
  }

  async function follow(noteEvent: () => void) {
    const requestContext = await context();
    // If loading fails, `snapshot` stays undefined and the next attempt loads it again.
    if (!snapshot) await load(requestContext);
    if (signal.aborted) return;
    const onEvent = (event: ProductEvent) => {
      noteEvent();
      takeEvent(event);
    };
    await subscribeThread({ botId }, cursor, onEvent, signal, requestContext);
  }
  void keepOpen(follow, signal);
  return () => stopping.abort();
}
