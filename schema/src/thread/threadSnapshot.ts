import * as v from 'valibot';
import { GroupMemberSchema, GroupSchema } from '../bots/groups';
import { ComputerStatusSchema } from '../computer/computerStatus';
import { RunSchema } from '../routines/run';
import { Id, wholeNumber } from '../shared/fields';
import { ThreadMessageSchema } from './message';

/** A thread with its latest messages, and the position from which to subscribe to events. */
export const ThreadSnapshotSchema = v.object({
  threadId: Id,
  /** `seq` of the last event that the snapshot includes, or -1 if there is none. */
  cursor: wholeNumber(-1),
  /** Oldest first. */
  messages: v.array(ThreadMessageSchema),
  /** Cursor of the previous page; null if there are no older messages. */
  olderCursor: v.nullable(wholeNumber(0)),
  botId: v.optional(Id),
  groupId: v.optional(Id),
  groupName: v.optional(v.string()),
  members: v.optional(v.array(GroupMemberSchema)),
  /** The active run, or the last one if it failed. */
  run: v.nullable(RunSchema),
  /** All active runs. In a group, several bots can work at the same time. */
  activeRuns: v.optional(v.array(RunSchema)),
  computer: v.optional(ComputerStatusSchema),
});
export type ThreadSnapshot = v.InferInput<typeof ThreadSnapshotSchema>;

/** A page of messages before a position or around a message. */
export const ThreadMessagePageSchema = v.object({
  threadId: Id,
  /** Oldest first. */
  messages: v.array(ThreadMessageSchema),
  olderCursor: v.nullable(wholeNumber(0)),
  /** The page is complete up to this `seq`. Continue from here, since numbers can have gaps. */
  coveredThroughSeq: v.optional(wholeNumber(0)),
});
export type ThreadMessagePage = v.InferInput<typeof ThreadMessagePageSchema>;

export const GroupDetailSchema = v.object({
  ...GroupSchema.entries,
  messages: v.optional(v.array(ThreadMessageSchema)),
});
export type GroupDetail = v.InferInput<typeof GroupDetailSchema>;
