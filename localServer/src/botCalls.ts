/*
 * Tracks the calls that are ringing now and streams them to clients. The map in createBotCalls is
 * the shared state: ring adds an entry and posts its card in the thread, while resolve takes the
 * entry out and rewrites the card with the outcome. Both emit the same event, which wakes the
 * generators in follow that are waiting for it. closeCall needs none of this state and works on
 * the messages of the thread alone.
 */
import { randomUUID } from 'node:crypto';
import { EventEmitter, once } from 'node:events';
import { ORPCError } from '@orpc/server';
import type { Bot, IncomingBotCall } from '@wemblix/schema/bots';
import type { Thread } from './thread';

const RING_SECONDS = 45;
const HEARTBEAT_MS = 15_000;

type Outcome = 'answered' | 'declined' | 'missed';
interface Ringing {
  entry: IncomingBotCall;
  /** Updates the card in the chat. */
  updateCard(outcome: Outcome): void;
}

/** Incoming calls of bots. */
export function createBotCalls() {
  const ringing = new Map<string, Ringing>();
  // Each waiting follower adds a listener, so the usual warning about too many listeners is turned
  // off.
  const news = new EventEmitter().setMaxListeners(0);
  const snapshot = () => ({
    type: 'incoming.calls' as const,
    payload: { calls: [...ringing.values()].map(({ entry }) => entry) },
  });

  // Removing the entry makes the first outcome final: an answer that comes after the timeout finds
  // nothing and gets CONFLICT.
  function resolve(callId: string, outcome: Outcome): IncomingBotCall {
    const call = ringing.get(callId);
    if (!call) throw new ORPCError('CONFLICT', { message: 'This call is no longer ringing.' });
    ringing.delete(callId);
    call.updateCard(outcome);
    news.emit('calls');
    return call.entry;
  }
  return {
    /** Starts a call and returns its id. */
    ring(bot: Bot, thread: Thread, opening: string, seconds = RING_SECONDS): string {
      const { id, spaceId, name, color, avatarSet } = bot;
      const callId = randomUUID();
      const expiresAt = new Date(Date.now() + seconds * 1000).toISOString();
      const incomingCall = { callId, reason: 'Something to tell', opening, expiresAt };
      const request = { kind: 'call_request', ...incomingCall } as const;
      const blocks = [{ ...request, status: 'ringing' as const }];
      const message = thread.post({ role: 'bot', callId, blocks });
      ringing.set(callId, {
        entry: { id, spaceId, name, color, avatarSet, incomingCall },
        updateCard: (status) => thread.edit(message.id, [{ ...request, status }]),
      });
      // The check matters because resolve throws for a call that was already settled, and nothing
      // would catch that inside a timer. With unref, a ringing call doesn't keep the process
      // alive.
      setTimeout(() => ringing.has(callId) && resolve(callId, 'missed'), seconds * 1000).unref();
      news.emit('calls');
      return callId;
    },
    resolve,
    async *follow(signal: AbortSignal | undefined) {
      yield snapshot();
      while (!signal?.aborted) {
        const silence = AbortSignal.timeout(HEARTBEAT_MS);
        const end = signal ? AbortSignal.any([signal, silence]) : silence;
        // The wait rejects when its signal aborts, so false stands for 15 seconds without news or
        // for a client that left.
        const isNews = await once(news, 'calls', { signal: end }).then(
          () => true,
          () => false,
        );
        yield isNews ? snapshot() : { type: 'heartbeat' as const };
      }
    },
  };
}

/** Adds the card of an ended call, which groups the messages of the call. */
export function closeCall(thread: Thread, callId: string) {
  const said = thread.messages().filter((message) => message.callId === callId);
  const [first] = said;
  const isClosed = said.some(({ blocks }) => blocks[0]?.kind === 'voice_call');
  // Without messages there is no start time, and an existing marker means that the call is closed,
  // so repeated calls add one card at most.
  if (!first || isClosed) return;
  // Counts from the first message with this call id: 90,400 ms give 90 seconds.
  const durationSeconds = Math.round((Date.now() - Date.parse(first.createdAt)) / 1000);
  const marker = { kind: 'voice_call', callId, title: '', farewell: '', durationSeconds } as const;
  thread.post({ role: 'bot', callId, blocks: [marker] });
}
