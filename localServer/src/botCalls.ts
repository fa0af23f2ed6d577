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
  /** Says in the chat what became of it. */
  settle(outcome: Outcome): void;
}

/** The bots that ring for their user. */
export function createBotCalls() {
  const ringing = new Map<string, Ringing>();
  const news = new EventEmitter().setMaxListeners(0);
  const tell = () => ({
    type: 'incoming.calls' as const,
    payload: { calls: [...ringing.values()].map(({ entry }) => entry) },
  });

  function settle(callId: string, outcome: Outcome): IncomingBotCall {
    const call = ringing.get(callId);
    if (!call) throw new ORPCError('CONFLICT', { message: 'This call is no longer ringing.' });
    ringing.delete(callId);
    call.settle(outcome);
    news.emit('calls');
    return call.entry;
  }
  return {
    /** Has a bot ring, and gives the id of its call. */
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
        settle: (status) => thread.edit(message.id, [{ ...request, status }]),
      });
      setTimeout(() => ringing.has(callId) && settle(callId, 'missed'), seconds * 1000).unref();
      news.emit('calls');
      return callId;
    },
    settle,
    async *follow(signal: AbortSignal | undefined) {
      yield tell();
      while (!signal?.aborted) {
        const silence = AbortSignal.timeout(HEARTBEAT_MS);
        const end = signal ? AbortSignal.any([signal, silence]) : silence;
        const isNews = await once(news, 'calls', { signal: end }).then(
          () => true,
          () => false,
        );
        yield isNews ? tell() : { type: 'heartbeat' as const };
      }
    },
  };
}

/** Closes a call in the chat: what was said in it is folded there. */
export function closeCall(thread: Thread, callId: string) {
  const said = thread.messages().filter((message) => message.callId === callId);
  const [first] = said;
  const isClosed = said.some(({ blocks }) => blocks[0]?.kind === 'voice_call');
  if (!first || isClosed) return;
  const durationSeconds = Math.round((Date.now() - Date.parse(first.createdAt)) / 1000);
  const marker = { kind: 'voice_call', callId, title: '', farewell: '', durationSeconds } as const;
  thread.post({ role: 'bot', callId, blocks: [marker] });
}
