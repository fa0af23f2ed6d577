import { holdCallAudio } from '../voice/callAudioHold';

/** How long the bot's chat may take to open. */
const ARRIVAL_LIMIT_MS = 10_000;

interface PendingRing {
  botId: string;
  session: number;
  at: number;
  release: () => void;
}
let pending: PendingRing | undefined;

/** Starts a call as soon as the chat with this bot opens. Reserves the device's audio until then. */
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

/** Returns true if this chat was opened to start a call. Clears the request in any case. */
export function takeRingOnArrival(botId: string, session: number, now = Date.now()): boolean {
  const ring = pending;
  pending = undefined;
  ring?.release();
  return ring?.botId === botId && ring.session === session && now - ring.at <= ARRIVAL_LIMIT_MS;
}
