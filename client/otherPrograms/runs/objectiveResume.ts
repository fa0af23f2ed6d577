/*
 * Works out the next run of a routine's objective without changing the routine. Failures come back
 * as a MessageError in the result and are not thrown, so callers must check for "error" first.
 */
import type { ObjectiveStatus } from '@wemblix/schema/routines';
import { MessageError } from '@wemblix/schema/shared';

const RESUME_DELAY_MS = 3000;

interface FiniteObjective {
  objectiveStatus?: ObjectiveStatus | null;
  objectiveDeadlineAt?: Date | null;
  lastRunAt?: Date | null;
}

/** Returns when a routine continues with its one-time objective, or why it can't. */
export function finiteObjectiveResume(
  routine: FiniteObjective,
  now = new Date(),
): { nextRunAt: Date; objectiveStatus: ObjectiveStatus } | { error: MessageError } {
  if (routine.objectiveStatus === 'completed')
    return { error: new MessageError('This finite objective is already completed.') };
  const nextRunAt = new Date(now.getTime() + RESUME_DELAY_MS);
  // The deadline itself is already too late: with exactly 3000 ms left, there is no further run.
  if (routine.objectiveDeadlineAt && nextRunAt >= routine.objectiveDeadlineAt)
    return { error: new MessageError('This objective has reached its deadline.') };
  return { nextRunAt, objectiveStatus: routine.lastRunAt ? 'in_progress' : 'pending' };
}
