import * as v from 'valibot';
import { GroupMemberSchema, GroupSchema } from '../bots/groups';
import { ComputerStatusSchema } from '../computer/computerStatus';
import { RunSchema } from '../routines/run';
import { Id, wholeNumber } from '../shared/fields';
import { ThreadMessageSchema } from './message';

/** A loaded thread: its newest messages and what its live events go on from. */
export const ThreadSnapshotSchema = v.object({
  threadId: Id,
  /** The `seq` of the last event that the snapshot reflects; -1 for none. */
  cursor: wholeNumber(-1),
  /** Oldest first. */
  messages: v.array(ThreadMessageSchema),
  /** Where the next page of older messages ends; null when there are none. */
  olderCursor: v.nullable(wholeNumber(0)),
  botId: v.optional(Id),
  groupId: v.optional(Id),
  groupName: v.optional(v.string()),
  members: v.optional(v.array(GroupMemberSchema)),
  /** The run that works or waits, or the last one if it failed. */
  run: v.nullable(RunSchema),
  /** Every run that has not ended: in a group, several bots can work at once. */
  activeRuns: v.optional(v.array(RunSchema)),
  computer: v.optional(ComputerStatusSchema),
});
export type ThreadSnapshot = v.InferInput<typeof ThreadSnapshotSchema>;

/** A page of a thread's messages, before a position or around a message. */
export const ThreadMessagePageSchema = v.object({
  threadId: Id,
  /** Oldest first. */
  messages: v.array(ThreadMessageSchema),
  olderCursor: v.nullable(wholeNumber(0)),
  /** No durable message up to this `seq` is missing: paging forward moves on past gaps with it. */
  coveredThroughSeq: v.optional(wholeNumber(0)),
});
export type ThreadMessagePage = v.InferInput<typeof ThreadMessagePageSchema>;

export const GroupDetailSchema = v.object({
  ...GroupSchema.entries,
  messages: v.optional(v.array(ThreadMessageSchema)),
});
export type GroupDetail = v.InferInput<typeof GroupDetailSchema>;
