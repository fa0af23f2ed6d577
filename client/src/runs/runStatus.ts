import type { RunTrigger } from '@wemblix/schema/routines';
import type { RunStatus } from '@wemblix/schema/shared';

type MaybeTrigger = string | null | undefined;

export const WORKING_RUN_STATUSES = ['queued', 'leased', 'running'] as const;
export const WAITING_ON_USER_RUN_STATUSES = ['waiting_input', 'waiting_takeover'] as const;
export const ACTIVE_RUN_STATUSES = [
  ...WORKING_RUN_STATUSES,
  ...WAITING_ON_USER_RUN_STATUSES,
] as const;
/** Runs that block the next run of their chat. */
export const QUEUE_HOLDING_RUN_STATUSES = [...WORKING_RUN_STATUSES, 'waiting_takeover'] as const;

/** Runs during which the chat stays usable. */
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

/** Appended to new messages that steer a run in progress. */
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

/** Omits queued runs that can't start, because their bot waits for the user at its computer. */
export const withoutHeldUpRuns = <Run extends { botId: string; status: string }>(
  runs: readonly Run[],
): Run[] => {
  const waiting = runs.filter(({ status }) => status === 'waiting_takeover');
  return runs.filter(
    (run) => run.status !== 'queued' || !waiting.some(({ botId }) => botId === run.botId),
  );
};

export const isBackgroundRunTrigger = (trigger: MaybeTrigger) =>
  isOneOf(BACKGROUND_RUN_TRIGGERS, trigger);
export const isNonBlockingBackgroundRunTrigger = (trigger: MaybeTrigger) =>
  isOneOf(NON_BLOCKING_BACKGROUND_RUN_TRIGGERS, trigger);
export const isConversationalRun = (trigger: MaybeTrigger) =>
  !isOneOf(NON_CONVERSATIONAL_TRIGGERS, trigger);
export const runReadsThreadHistory = (trigger: MaybeTrigger) =>
  !isOneOf(['created', 'routine'], trigger);

/**
 * Whether a new message is added to the run in progress instead of queued behind it. A run for an
 * external chat accepts messages only from that chat, so both origins must match.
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

/** Whether a new message can start its run while another waits for a takeover of the computer. */
export const messageBypassesTakeoverWait = (
  run: { status: string; trigger?: string | null },
  onlyBackgroundWork = true,
): boolean =>
  run.status === 'waiting_takeover' && !(onlyBackgroundWork && isConversationalRun(run.trigger));

export const nextFence = (fence: number) => fence + 1;
