import { setTimeout } from 'node:timers/promises';
import { withAbort } from '@wemblix/client/server';
import { createGates } from './gates';

/** Where a test can hold a bot: before its run starts, as it thinks, uses a tool, is half through its text, or is about to send it. */
type WorkMoment = 'queued' | 'thinking' | 'tool' | 'writing' | 'sending';

/** How fast bots work. */
export function createTempo(initialPace: number) {
  const gates = createGates<WorkMoment>();
  let pace = initialPace;
  return {
    setPace(milliseconds: number) {
      pace = milliseconds;
    },
    holdBots: gates.hold,
    /** Lets time pass: one beat is what a bot takes for a few letters. */
    pause: (signal: AbortSignal, beats = 1) =>
      setTimeout(pace * beats, undefined, { signal, ref: false }),
    async reach(moment: WorkMoment, signal: AbortSignal) {
      await withAbort(gates.opened(moment) ?? Promise.resolve(), signal);
    },
  };
}
export type Tempo = ReturnType<typeof createTempo>;
