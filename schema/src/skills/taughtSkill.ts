// Skills that a bot learns from a demonstration: the user's actions are recorded on the bot's
// computer and converted to a playbook.
import * as v from 'valibot';
import { Id, number } from '../shared/fields';

/** In chronological order. */
export const TaughtSkillStatusSchema = v.picklist(['recording', 'drafting', 'draft', 'saved']);
export type TaughtSkillStatus = v.InferInput<typeof TaughtSkillStatusSchema>;

export const SkillPlaybookSchema = v.object({
  whenToUse: v.string(),
  inputs: v.array(v.string()),
  steps: v.array(v.string()),
  howToCheck: v.string(),
  whatToReturn: v.string(),
  approvalBoundaries: v.string(),
  failureHandling: v.string(),
});
export type SkillPlaybook = v.InferInput<typeof SkillPlaybookSchema>;

export const TeachRecordingEventSchema = v.object({
  at: v.string(),
  kind: v.picklist(['pointer', 'key', 'clipboard', 'snapshot', 'scroll']),
  x: v.optional(number),
  y: v.optional(number),
  button: v.optional(v.string()),
  type: v.optional(v.string()),
  key: v.optional(v.string()),
  text: v.optional(v.string()),
  summary: v.optional(v.string()),
  /** The step contains sensitive input. */
  sensitive: v.optional(v.boolean()),
});
export type TeachRecordingEvent = v.InferInput<typeof TeachRecordingEventSchema>;

export const TeachSnapshotSchema = v.object({
  at: v.string(),
  summary: v.string(),
  hash: v.optional(v.string()),
});
export type TeachSnapshot = v.InferInput<typeof TeachSnapshotSchema>;

export const TeachRecordingSchema = v.object({
  events: v.array(TeachRecordingEventSchema),
  snapshots: v.array(TeachSnapshotSchema),
  /** Id of the session in which the user controlled the computer. */
  controlLeaseId: v.optional(v.string()),
});
export type TeachRecording = v.InferInput<typeof TeachRecordingSchema>;

export const TaughtSkillSchema = v.object({
  id: Id,
  botId: Id,
  name: v.string(),
  goal: v.string(),
  status: TaughtSkillStatusSchema,
  playbook: SkillPlaybookSchema,
  recording: TeachRecordingSchema,
  startedAt: v.nullable(v.string()),
  expiresAt: v.nullable(v.string()),
  stoppedAt: v.nullable(v.string()),
  createdAt: v.string(),
  updatedAt: v.string(),
});
export type TaughtSkill = v.InferInput<typeof TaughtSkillSchema>;
