/*
 * Lists, changes, removes and starts routines, and reports their past runs. The routines are in
 * `world.routines`, their runs among `world.jobs`, and handlers work on these shared lists
 * directly. Handlers that take a routine id look it up with `routineOf`, which throws for an
 * unknown id before anything is changed. A test run goes through `world.once` with the client's
 * nonce and then through `startRoutine`.
 */
import type { Routine, RoutineRun, Run } from '@wemblix/schema/routines';
import { done, type Place, signedIn } from './context';
import { type Job, notFound, type World } from './world';

const DEFAULT_LIMIT = 20;

function routineOf({ routines }: World, routineId: string): Routine {
  const routine = routines.find(({ id }) => id === routineId);
  if (!routine) throw notFound('This routine is gone');
  return routine;
}

/** Runs a routine immediately, in the chat of its bot. */
export function startRoutine({ world, work, spaceId }: Place, routineId: string): Run {
  const routine = routineOf(world, routineId);
  const { botId, prompt } = routine;
  const { thread } = world.chat({ botId }, spaceId);
  const run = work.start({ thread, botId, prompt, trigger: 'routine', routineId });
  routine.lastRunAt = run.createdAt;
  return run;
}

/**
 * `groupId` is null if the thread belongs to no group. `messageId` is the last message of the run,
 * or null as long as it has none or if its thread isn't found.
 */
function routineRun({ threadWithId, groups }: World, { run, lateSince }: Job): RoutineRun {
  const { id, botId, threadId, status, error, createdAt, startedAt, completedAt } = run;
  const thread = threadWithId(threadId);
  const group = [...groups.values()].find((other) => other.threadId === threadId);
  return {
    id,
    botId,
    groupId: group?.id ?? null,
    status,
    error,
    createdAt,
    startedAt,
    lateSince: lateSince ?? null,
    completedAt,
    messageId: thread?.messages().findLast(({ runId }) => runId === id)?.id ?? null,
  };
}

const { routines } = signedIn;

export const routineProcedures = {
  routines: {
    list: routines.list.handler(({ context: { world }, input }) =>
      world.routines.filter(({ botId }) => botId === input.botId),
    ),
    listForMentions: routines.listForMentions.handler(({ context: { world }, input }) =>
      input.botIds.map((botId) => ({
        botId,
        routines: world.routines.filter((routine) => routine.botId === botId),
      })),
    ),
    history: routines.history.handler(({ context: { world }, input }) => {
      const { routineId, before, limit = DEFAULT_LIMIT } = input;
      routineOf(world, routineId);
      // Newest first. `filter` returns a new array, so sorting it leaves the order of `world.jobs`
      // alone.
      const jobs = world.jobs
        .filter(({ run }) => run.routineId === routineId)
        .sort((one, other) => other.run.createdAt.localeCompare(one.run.createdAt));
      // Without a cursor, `findIndex` gives -1 and the page starts at 0. With 45 jobs and a limit
      // of 20, pages start at 0, 20 and 40, and the last has no next cursor because 60 exceeds 45.
      const start = jobs.findIndex(({ run }) => run.id === before?.id) + 1;
      const runs = jobs.slice(start, start + limit).map((job) => routineRun(world, job));
      const last = runs.at(-1);
      const hasMore = start + limit < jobs.length;
      return {
        runs,
        nextCursor: last && hasMore ? { id: last.id, createdAt: last.createdAt } : null,
      };
    }),
    update: routines.update.handler(({ context: { world }, input }) => {
      // `runAt` is split off so that it isn't copied. The remaining fields overwrite those of the
      // stored routine, which is changed in place.
      const { routineId, runAt: _, ...change } = input;
      return Object.assign(routineOf(world, routineId), change, { scheduleDelayed: false });
    }),
    remove: routines.remove.handler(({ context: { world }, input }) => {
      // `routineOf` must throw for an unknown id: `indexOf` would give -1, and `splice` would then
      // remove the last routine.
      world.routines.splice(world.routines.indexOf(routineOf(world, input.routineId)), 1);
      return done;
    }),
    testRun: routines.testRun.handler(({ context, input }) =>
      context.world.once('routines/testRun', input.clientNonce, () => ({
        runId: startRoutine(context, input.routineId).id,
      })),
    ),
  },
};
