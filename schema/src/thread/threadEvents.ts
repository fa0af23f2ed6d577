import * as v from 'valibot';
import { Id, rules, wholeNumber } from '../shared/fields';

/** What happened in a thread, its run or its bot's surroundings. */
export const ProductEventType = v.picklist([
  'thread.message.created',
  'thread.cleared',
  'thread.message.updated',
  'thread.message.reaction',
  'thread.progress',
  'thread.artifact',
  'thread.ask',
  'thread.choice',
  'thread.meta',
  'thread.computer',
  'thread.subagent',
  'thread.cloud_agent',
  'thread.call.ended',
  'run.started',
  'run.steering.claimed',
  'run.checkpointed',
  'run.waiting_input',
  'run.completed',
  'run.failed',
  'run.cancelled',
  'computer.status',
  'computer.takeover.requested',
  'computer.takeover.granted',
  'computer.takeover.released',
  'computer.command',
  'memory.revised',
  'routine.created',
  'routine.updated',
  'routine.fired',
  'skill.teaching.started',
  'skill.teaching.stopped',
  'skill.draft.created',
  'skill.saved',
  'effect.recorded',
  'agent.tool.called',
  'agent.tool.completed',
  'effect.reconciled',
  'usage.recorded',
  'bot.spawned',
  'bot.updated',
  'bot.archived',
  'bot.deleted',
  'group.created',
  'group.updated',
  'group.handoff',
  'heartbeat',
]);
export type ProductEventType = v.InferInput<typeof ProductEventType>;

/** The payload of a "thread.meta" event that says whether the run's model is thinking. */
export const ThreadActivityPayloadSchema = v.strictObject({
  activity: v.strictObject({ thinking: v.boolean() }),
});
export type ThreadActivityPayload = v.InferInput<typeof ThreadActivityPayloadSchema>;

/** The payload of a "thread.artifact" event. */
export const ThreadArtifactPayloadSchema = v.object({
  artifactId: Id,
  name: v.string(),
  version: wholeNumber(1),
  mimeType: v.string(),
});
export type ThreadArtifactPayload = v.InferInput<typeof ThreadArtifactPayloadSchema>;

/** Does a "thread.meta" event mean to report thinking, rather than a note on the thread? */
export const hasThinkingActivityMarker = ({ activity }: Readonly<Record<string, unknown>>) =>
  typeof activity === 'object' && activity !== null && 'thinking' in activity;

/** One event of a thread's stream, which a client resumes after the last `seq` that it applied. */
export const ProductEventSchema = v.pipe(
  v.object({
    id: Id,
    spaceId: Id,
    threadId: Id,
    botId: Id,
    seq: wholeNumber(0),
    type: ProductEventType,
    runId: v.optional(Id),
    createdAt: v.string(),
    payload: v.record(v.string(), v.unknown()),
  }),
  rules(({ type, runId, payload }, refuse) => {
    if (type !== 'thread.meta' || !hasThinkingActivityMarker(payload)) return;
    if (!runId || !v.is(ThreadActivityPayloadSchema, payload))
      refuse('Invalid run activity', 'payload');
  }),
);
export type ProductEvent = v.InferInput<typeof ProductEventSchema>;
