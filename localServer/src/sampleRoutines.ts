/*
 * Fills a world with sample routines and invents a month of past runs for one of them.
 * fillRoutines pushes the routines and then hands the numbers routine to addPastRuns, which adds
 * jobs and chat messages that share run ids. The thread of that routine's bot must exist before,
 * since its lookup has no fallback. addRoutine works on its own and adds a single routine with a
 * fresh id.
 */
import { randomUUID } from 'node:crypto';
import { aRoutine, aRun } from '@wemblix/client/testing';
import type { Routine } from '@wemblix/schema/routines';
import type { World } from './world';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

const OVERLOADED =
  '429 {"error":{"message":"The model is overloaded. Try again later.","type":"overloaded"}}';

/** Exceptional runs, by days ago. All other runs succeed and post a message. */
const MISHAPS: Readonly<Record<number, { minutesLate?: number; error?: string; silent?: true }>> = {
  2: { error: OVERLOADED },
  3: { silent: true },
  4: { minutesLate: 150 },
  9: { error: 'Unauthorized: the connection to the network has ended' },
};
const DAYS = 30;

/** Adds a run of the routine for each of the last days. */
function addPastRuns(world: World, { id: routineId, botId, prompt }: Routine) {
  const thread = world.threads.get(botId)!;
  // Eight o'clock local time, to match the cron 0 8 * * * of the routine. setHours returns
  // milliseconds, from which the loop can subtract days.
  const today = new Date().setHours(8, 0, 0, 0);
  // Counts down from 30 to 1, so jobs and messages are added from oldest to newest, and today gets
  // none.
  for (let day = DAYS; day > 0; day -= 1) {
    const { minutesLate = 0, error = null, silent } = MISHAPS[day] ?? {};
    const due = today - day * DAY;
    const startedAt = new Date(due + minutesLate * MINUTE).toISOString();
    const run = aRun({
      id: `run-${routineId}-${day}`,
      botId,
      threadId: thread.id,
      status: error ? 'failed' : 'completed',
      trigger: 'routine',
      routineId,
      error,
      createdAt: startedAt,
      startedAt,
      completedAt: new Date(Date.parse(startedAt) + MINUTE).toISOString(),
    });
    // Day 4 is 150 minutes late: due at 8:00, started at 10:30, with lateSince set to 8:00. Zero
    // minutes leave lateSince undefined.
    const lateSince = minutesLate ? new Date(due).toISOString() : undefined;
    world.jobs.push({ run, prompt, lateSince });
    // Failed and silent runs keep their job but post no message.
    if (error || silent) continue;
    // The remainders vary the numbers without randomness: day 1 gives 37 followers and 23 likes,
    // day 30 gives 30 and 290.
    const text = `**${(37 * day) % 90} new followers**, and ${(23 * day) % 400} likes since yesterday.`;
    const blocks = [{ kind: 'text' as const, text }];
    thread.post({ role: 'bot', botId, runId: run.id, blocks, createdAt: startedAt });
  }
}

/** Routines of every kind, most of them of Wren. */
export function fillRoutines(world: World) {
  // own is spread last, so a routine can override the bot and the time of the last run.
  const ofWren = (own: Partial<Routine> & { id: string }) =>
    aRoutine({ botId: 'bot-wren', lastRunAt: new Date(Date.now() - DAY).toISOString(), ...own });
  const numbers = ofWren({
    id: 'routine-numbers',
    name: 'Numbers of the day',
    prompt: 'Tell me how many people follow us, and what they liked since yesterday.',
    crons: ['0 8 * * *'],
  });
  world.routines.push(
    aRoutine(),
    aRoutine({
      id: 'routine-bills',
      botId: 'bot-otto',
      name: 'Unpaid bills',
      prompt: 'Tell me who still owes us money.',
      crons: ['0 9 * * 5'],
    }),
    numbers,
    ofWren({
      id: 'routine-comments',
      name: 'Answer comments',
      prompt: 'Answer new comments in our tone of voice.',
      crons: ['*/30 * * * *'],
      webhookEnabled: true,
      scheduleDelayed: true,
    }),
    ofWren({
      id: 'routine-thousand',
      name: 'A thousand followers',
      prompt: 'Do what helps until a thousand people follow us.',
      crons: ['0 10 * * 1,3'],
      active: false,
      objective: { kind: 'finite', status: 'completed', deadlineAt: null },
    }),
    ofWren({
      id: 'routine-safety',
      name: 'Watch for impostors',
      prompt: 'Look for accounts that pretend to be us.',
      crons: [],
      messageProvider: 'slack',
      editable: false,
    }),
  );
  addPastRuns(world, numbers);
}

/** Creates the routine that a bot adds on request. */
export function addRoutine(world: World, botId: string): Routine {
  const routine = aRoutine({
    id: randomUUID(),
    botId,
    name: 'News of the morning',
    createdAt: new Date().toISOString(),
  });
  world.routines.push(routine);
  return routine;
}
