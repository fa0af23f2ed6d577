import type { Run } from '@wemblix/schema/routines';
import { type Place, signedIn } from './context';
import { notFound } from './world';

/** Lets a bot carry out a routine at once, in its own chat. */
export function startRoutine({ world, work, spaceId }: Place, routineId: string): Run {
  const routine = world.routines.find(({ id }) => id === routineId);
  if (!routine) throw notFound('This routine is gone');
  const { botId, prompt } = routine;
  const { thread } = world.chat({ botId }, spaceId);
  return work.start({ thread, botId, prompt, trigger: 'routine', routineId });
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
    testRun: routines.testRun.handler(({ context, input }) =>
      context.world.once('routines/testRun', input.clientNonce, () => ({
        runId: startRoutine(context, input.routineId).id,
      })),
    ),
  },
};
