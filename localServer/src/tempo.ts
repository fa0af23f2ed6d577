import { setTimeout } from 'node:timers/promises';
import { withAbort } from '@wemblix/client/server';
import { createGates } from './gates';

/** Where a test can pause a bot: before the run starts, and in several phases of the reply. */
type WorkMoment = 'queued' | 'thinking' | 'tool' | 'writing' | 'sending';

/** The speed of simulated bots. */
export function createTempo(initialPace: number) {
  const gates = createGates<WorkMoment>();
  let pace = initialPace;
  return {
    setPace(milliseconds: number) {
      pace = milliseconds;
    },
    holdBots: gates.hold,
    /** Waits for a number of beats. One beat is the time for a chunk of a reply. */
    pause: (signal: AbortSignal, beats = 1) =>
      setTimeout(pace * beats, undefined, { signal, ref: false }),
    async reach(moment: WorkMoment, signal: AbortSignal) {
      await withAbort(gates.opened(moment) ?? Promise.resolve(), signal);
    },
  };
}
export type Tempo = ReturnType<typeof createTempo>;
