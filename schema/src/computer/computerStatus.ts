import * as v from 'valibot';
import { ComputerModeSchema } from '../bots/bot';
import { SandboxKind } from '../shared/baseTypes';
import { Id, wholeNumber } from '../shared/fields';

/** Stages of an update or recovery, in order. */
export const COMPUTER_UPDATE_STAGES = [
  'preparing',
  'saving',
  'recreating',
  'restoring',
  'reconnecting',
] as const;

/** The progress of an update or recovery. `name` is the name of the bot. */
export const ComputerUpdateSchema = v.object({
  canReleaseReservation: v.optional(v.boolean()),
  action: v.picklist(['update', 'recover']),
  id: Id,
  botId: Id,
  name: v.string(),
  mode: ComputerModeSchema,
  status: v.picklist(['queued', 'running', 'interrupted', 'completed', 'failed']),
  stage: v.picklist(COMPUTER_UPDATE_STAGES),
});
export type ComputerUpdate = v.InferInput<typeof ComputerUpdateSchema>;

export const ComputerStatusSchema = v.object({
  botId: Id,
  mode: ComputerModeSchema,
  kind: SandboxKind,
  state: v.picklist(['stopped', 'booting', 'running', 'suspended', 'error']),
  /** Who controls the screen. */
  controlHolder: v.picklist(['bot', 'user', 'none']),
  controlBotId: v.nullable(Id),
  /** A bot has requested that the user takes over. */
  takeoverRequested: v.boolean(),
  screenAvailable: v.boolean(),
  screenWidth: wholeNumber(1),
  screenHeight: wholeNumber(1),
  homeRevision: v.nullable(v.string()),
  /** Another bot that is using the shared computer. */
  busyBotName: v.nullable(v.string()),
  canUpdate: v.boolean(),
  terminalAvailable: v.boolean(),
  diskFullPercent: v.optional(wholeNumber(0, 100)),
});
export type ComputerStatus = v.InferInput<typeof ComputerStatusSchema>;

/** Why the user returns control. */
export const ComputerReleaseReasonSchema = v.picklist(['done', 'skipped']);
export type ComputerReleaseReason = v.InferInput<typeof ComputerReleaseReasonSchema>;
