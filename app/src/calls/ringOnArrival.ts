/** A ring that came too late would call the user back from somewhere else. */
const RING_WAIT_MS = 10_000;

interface Ring {
  botId: string;
  /** The session in which it was asked for. */
  session: number;
  at: number;
}

let waiting: Ring | undefined;

/** Has the call go on with another bot, as soon as its conversation is open. */
export function ringOnArrival(botId: string, session: number, at = Date.now()): void {
  waiting = { botId, session, at };
}

/** Whether the conversation that has opened is to ring; the answer is given once. */
export function takeRingOnArrival(botId: string, session: number, now = Date.now()): boolean {
  const ring = waiting;
  waiting = undefined;
  return ring?.botId === botId && ring.session === session && now - ring.at <= RING_WAIT_MS;
}
