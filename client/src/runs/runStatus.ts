import type { RunTrigger } from '@wemblix/schema/routines';
import type { RunStatus } from '@wemblix/schema/shared';

type MaybeTrigger = string | null | undefined;

export const WORKING_RUN_STATUSES = ['queued', 'leased', 'running'] as const;
export const WAITING_ON_USER_RUN_STATUSES = ['waiting_input', 'waiting_takeover'] as const;
export const ACTIVE_RUN_STATUSES = [
  ...WORKING_RUN_STATUSES,
  ...WAITING_ON_USER_RUN_STATUSES,
] as const;
/** Runs that keep the next one of their chat from starting. */
export const QUEUE_HOLDING_RUN_STATUSES = [...WORKING_RUN_STATUSES, 'waiting_takeover'] as const;

/** Work that goes on while the bot can be talked to. */
export const BACKGROUND_RUN_TRIGGERS = ['tickets', 'media_background'] as const;
export const NON_BLOCKING_BACKGROUND_RUN_TRIGGERS = ['media_background'] as const;

const NON_CONVERSATIONAL_TRIGGERS: readonly RunTrigger[] = [
  'routine',
  'webhook',
  'created',
  'tickets',
  'bot_message',
  'media_background',
];

const NEXT_STATUSES: Record<RunStatus, readonly RunStatus[]> = {
  queued: ['leased', 'cancelled'],
  leased: ['running', 'queued', 'cancelled'],
  running: ['waiting_input', 'waiting_takeover', 'completed', 'failed', 'cancelled', 'leased'],
  waiting_input: ['queued', 'leased', 'cancelled'],
  waiting_takeover: ['queued', 'leased', 'cancelled'],
  completed: [],
  failed: ['queued'],
  cancelled: [],
};

/** Goes along with a person's new messages when they are taken into work under way. */
export const STEERING_CONTINUATION_PROMPT =
  "Continue the work with the person's new messages: act on them now and keep going until the task they belong to is done. Never stop at saying what you will do next; do it in this turn.";

const isOneOf = (values: readonly string[], value: MaybeTrigger) => values.includes(value ?? '');

export const canTransition = (from: string, to: string): boolean =>
  Object.hasOwn(NEXT_STATUSES, from) && isOneOf(NEXT_STATUSES[from as RunStatus], to);

export function assertTransition(from: string, to: string): void {
  if (!canTransition(from, to)) throw new Error(`Illegal run transition ${from} -> ${to}`);
}

export const isActive = (status: string) => isOneOf(ACTIVE_RUN_STATUSES, status);
export const isRunWorking = (status: string) => isOneOf(WORKING_RUN_STATUSES, status);
export const isRunWaitingOnUser = (status: string) => isOneOf(WAITING_ON_USER_RUN_STATUSES, status);
export const isTerminal = (status: string) => isOneOf(['completed', 'failed', 'cancelled'], status);

export const isBackgroundRunTrigger = (trigger: MaybeTrigger) =>
  isOneOf(BACKGROUND_RUN_TRIGGERS, trigger);
export const isNonBlockingBackgroundRunTrigger = (trigger: MaybeTrigger) =>
  isOneOf(NON_BLOCKING_BACKGROUND_RUN_TRIGGERS, trigger);
export const isConversationalRun = (trigger: MaybeTrigger) =>
  !isOneOf(NON_CONVERSATIONAL_TRIGGERS, trigger);
export const runReadsThreadHistory = (trigger: MaybeTrigger) =>
  !isOneOf(['created', 'routine'], trigger);

/**
 * Whether a new message is taken into the run under way instead of waiting for it. Work for an
 * outside chat hears only that chat: both origins must be the same.
 */
export function messageSteersRun(
  runTrigger: MaybeTrigger,
  messageTrigger: MaybeTrigger,
  runOrigin?: unknown,
  messageOrigin?: unknown,
): boolean {
  if (runTrigger === 'webhook' || !isConversationalRun(messageTrigger)) return false;
  if (runTrigger !== 'messaging') return true;
  return messageTrigger === 'messaging' && runOrigin === messageOrigin;
}

/** Whether a new message need not wait behind a run that waits for its user at the computer. */
export const messageBypassesTakeoverWait = (
  run: { status: string; trigger?: string | null },
  onlyBackgroundWork = true,
): boolean =>
  run.status === 'waiting_takeover' && !(onlyBackgroundWork && isConversationalRun(run.trigger));

export const nextFence = (fence: number) => fence + 1;
