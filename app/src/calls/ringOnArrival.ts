import { holdCallAudio } from '../voice/callAudioHold';

/** How long the bot that was asked for may take to come on screen. */
const ARRIVAL_LIMIT_MS = 10_000;

interface PendingRing {
  botId: string;
  session: number;
  at: number;
  release: () => void;
}
let pending: PendingRing | undefined;

/** Has a call start as soon as the chat with this bot opens. Nothing else is heard meanwhile. */
export function ringOnArrival(botId: string, session: number, at = Date.now()): void {
  pending?.release();
  const releaseAudio = holdCallAudio();
  const timer = setTimeout(releaseAudio, ARRIVAL_LIMIT_MS);
  const release = () => {
    clearTimeout(timer);
    releaseAudio();
  };
  pending = { botId, session, at, release };
}

/** Whether this chat was opened to begin a call. Either way, no other one begins it any more. */
export function takeRingOnArrival(botId: string, session: number, now = Date.now()): boolean {
  const ring = pending;
  pending = undefined;
  ring?.release();
  return ring?.botId === botId && ring.session === session && now - ring.at <= ARRIVAL_LIMIT_MS;
}
