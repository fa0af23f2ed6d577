import * as v from 'valibot';
import { Id, rules, wholeNumber } from '../shared/fields';

/** Types of events in a thread, including those of its runs and bots. */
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

/** Payload of a "thread.meta" event with the thinking state of the model. */
export const ThreadActivityPayloadSchema = v.strictObject({
  activity: v.strictObject({ thinking: v.boolean() }),
});
export type ThreadActivityPayload = v.InferInput<typeof ThreadActivityPayloadSchema>;

/** Payload of a "thread.artifact" event. */
export const ThreadArtifactPayloadSchema = v.object({
  artifactId: Id,
  name: v.string(),
  version: wholeNumber(1),
  mimeType: v.string(),
});
export type ThreadArtifactPayload = v.InferInput<typeof ThreadArtifactPayloadSchema>;

/** Does a "thread.meta" event contain a thinking state? */
export const hasThinkingActivityMarker = ({ activity }: Readonly<Record<string, unknown>>) =>
  typeof activity === 'object' && activity !== null && 'thinking' in activity;

/** An event of a thread. Clients resume the stream after the `seq` of the last event. */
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
