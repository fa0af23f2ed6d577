/*
 * Handles calls that bots place to the user, where a call counts as ringing only while its expiry
 * lies after the current server time. That one check decides which waiting call to offer next,
 * whether a response may still be sent, and which request in a chat's messages is live. A request
 * is read only from the first block of a message. The settings at the end fall back to defaults
 * for unusable values.
 */
import type { IncomingBotCall } from '@wemblix/schema/bots';
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { CALL_NOT_RINGING_ERROR } from '../server/knownErrors';
import { serverNow } from '../state';

type Ringing = Pick<IncomingBotCall['incomingCall'], 'callId' | 'expiresAt'>;

/**
 * An expiry that can't be parsed gives NaN, which is never greater than `now`, so such a call
 * isn't ringing. At the exact moment of expiry it has ended, too.
 */
export const callIsRinging = ({ expiresAt }: { expiresAt: string }, now = serverNow()): boolean =>
  Date.parse(expiresAt) > now;

/** Returns the first entry whose call is ringing and was neither answered nor declined. */
export const nextIncomingCall = <Entry extends { incomingCall?: Ringing | null }>(
  entries: readonly Entry[],
  handled: ReadonlySet<string>,
  now?: number,
): Entry | undefined =>
  entries.find(
    ({ incomingCall: call }) => call && !handled.has(call.callId) && callIsRinging(call, now),
  );

export async function respondToIncomingCall<Result>(
  call: { expiresAt: string },
  respond: () => Promise<Result>,
): Promise<Result> {
  // Checked before `respond` starts, so that an expired call sends nothing. As the function is
  // async, the caller gets a rejected promise, not a synchronous throw.
  if (!callIsRinging(call)) throw new Error(CALL_NOT_RINGING_ERROR);
  return respond();
}

type CallRequest = Extract<MessageBlock, { kind: 'call_request' }>;

export const callRequestBlock = ([first]: readonly MessageBlock[]): CallRequest | undefined =>
  first?.kind === 'call_request' ? first : undefined;

/**
 * Any status other than "answered" counts, including "ringing".
 */
export const isUnansweredCall = ({ blocks }: Pick<ThreadMessage, 'blocks'>): boolean => {
  const request = callRequestBlock(blocks);
  return request !== undefined && request.status !== 'answered';
};

/** Returns the call that a bot is currently requesting in its chat. */
export function ringingCall(
  messages: readonly ThreadMessage[],
  now?: number,
): IncomingBotCall['incomingCall'] | undefined {
  for (const { role, blocks } of messages) {
    const request = role === 'bot' ? callRequestBlock(blocks) : undefined;
    // The status alone isn't enough: a request marked "ringing" is skipped once it has expired,
    // and the search goes on with later messages.
    if (request?.status !== 'ringing' || !callIsRinging(request, now)) continue;
    const { callId, reason, opening, expiresAt } = request;
    return { callId, reason, opening, expiresAt };
  }
  return undefined;
}

const above0 = (value: string | undefined, fallback: number) => {
  // A missing variable becomes NaN and an empty one 0, so both give the fallback, as do "-5" and
  // "Infinity". Fractions such as "0.5" are kept.
  const amount = Number(value);
  return Number.isFinite(amount) && amount > 0 ? amount : fallback;
};

/** Reads a server's settings for calls by bots from its environment variables. */
export const phoneCallSettings = (env: Readonly<Record<string, string | undefined>>) => ({
  phoneCallsEnabled: env.PHONE_CALLS_ENABLED === 'true',
  phoneCallCooldownMinutes: above0(env.PHONE_CALL_COOLDOWN_MINUTES, 2),
  phoneCallRingSeconds: above0(env.PHONE_CALL_RING_SECONDS, 45),
});
