/*
 * Folds the events of a bot's runs into a small state and derives from it the one activity its
 * mascot shows. `reduceLogoAvatarSignals` filters the events and `changesOf` turns each remaining
 * one into a partial update, which `logoAvatarActivity` later reads. Start from
 * `initialLogoAvatarSignals` and apply events in ascending `seq`, since one that arrives after a
 * later one is dropped. `botAvatarActivity` is the last step, for bots whose avatar may not show
 * activities.
 */
import { parseBotAvatarValue } from '@wemblix/schema/bots';
import type { RunStatus } from '@wemblix/schema/shared';
import { hasThinkingActivityMarker } from '@wemblix/schema/thread';
import { isBackgroundRunTrigger, isRunWaitingOnUser, isRunWorking } from '../runs/runStatus';

/** The activities of a mascot, in ascending priority. */
export const LOGO_AVATAR_ACTIVITIES = [
  'idle',
  'error',
  'waiting',
  'working',
  'thinking',
  'reading',
  'writing',
  'computer',
] as const;
export type LogoAvatarActivity = (typeof LOGO_AVATAR_ACTIVITIES)[number];

/**
 * Tools missing here count as plain `working`.
 */
const TOOL_ACTIVITIES = new Map<string, LogoAvatarActivity>([
  ['computer_observe', 'computer'],
  ['computer_act', 'computer'],
  ['browser_navigate', 'computer'],
  ['browser_snapshot', 'computer'],
  ['browser_act', 'computer'],
  ['user_computer_shell', 'computer'],
  ['user_browser_tab', 'computer'],
  ['user_computer_observe', 'computer'],
  ['user_computer_act', 'computer'],
  ['shell', 'computer'],
  ['open_path', 'computer'],
  ['launch_app', 'computer'],
  ['read_file', 'reading'],
  ['web_fetch', 'reading'],
  ['read_history', 'reading'],
  ['skill_read', 'reading'],
  ['write_file', 'writing'],
]);

/** The state of a run from which the activity is derived. */
export interface LogoAvatarSignals {
  botId: string;
  /** Undefined until the first event of the run. */
  runId?: string;
  status: RunStatus | 'idle';
  /** The bot is streaming visible text. */
  composing: boolean;
  thinking: boolean;
  /** Running tool calls, the latest one last. */
  tools: readonly { name: string; executionId: string }[];
  /** `seq` of the last applied event. */
  cursor: number;
  /** Background work is not shown by the avatar. */
  background: boolean;
}

export interface LogoAvatarEvent {
  threadId: string;
  seq: number;
  botId?: string | null;
  runId?: string | null;
  type: string;
  payload: Record<string, unknown>;
}

/** Whether the bot has an animated mascot. Other avatars don't show activities. */
export function usesLogoAvatar(bot: { color: string; avatarSet?: string | null }): boolean {
  const { kind } = parseBotAvatarValue(bot.color);
  if (kind === 'image') return false;
  if (bot.avatarSet === 'classic') return kind !== 'shape';
  return bot.avatarSet === 'wemblet' || bot.avatarSet === 'mesoamerica';
}

/** Returns "idle" if the bot's avatar can't show activities. */
export function botAvatarActivity(
  bot: { archivedAt?: string | null; color: string; avatarSet?: string | null },
  activity: LogoAvatarActivity,
): LogoAvatarActivity {
  return bot.archivedAt || !usesLogoAvatar(bot) ? 'idle' : activity;
}

export function logoAvatarNeedsAttention(activity: LogoAvatarActivity): boolean {
  'worklet';
  return activity === 'waiting';
}

/**
 * An empty status, or one that neither run check accepts, gives `idle`.
 */
export function logoAvatarStatusActivity(status?: string | null): LogoAvatarActivity {
  if (!status) return 'idle';
  if (status === 'failed') return 'error';
  if (isRunWaitingOnUser(status)) return 'waiting';
  return isRunWorking(status) ? 'working' : 'idle';
}

/**
 * The cursor of -1 lets an event with `seq` 0 through.
 */
export const initialLogoAvatarSignals = (botId: string): LogoAvatarSignals => ({
  botId,
  status: 'idle',
  composing: false,
  thinking: false,
  tools: [],
  cursor: -1,
  background: false,
});

export function logoAvatarActivity(signals: LogoAvatarSignals): LogoAvatarActivity {
  if (signals.background) return 'idle';
  const activity = logoAvatarStatusActivity(signals.status);
  if (activity !== 'working') return activity;
  // Only the latest running tool counts. With `read_file` and then `shell` running, the result is
  // `computer`; once `shell` completes, it is `reading`. A running tool also hides `composing` and
  // `thinking`.
  const tool = signals.tools.at(-1)?.name;
  if (tool) return TOOL_ACTIVITIES.get(tool) ?? 'working';
  if (signals.composing) return 'writing';
  return signals.thinking ? 'thinking' : 'working';
}

/** Applies an event. Returns the same object if the event is old or belongs to another bot. */
export function reduceLogoAvatarSignals(
  signals: LogoAvatarSignals,
  event: LogoAvatarEvent,
): LogoAvatarSignals {
  if (event.botId !== signals.botId || event.seq <= signals.cursor) return signals;
  // The cursor advances even if `changesOf` returns nothing, so a new object is returned for
  // events without an effect too.
  return { ...signals, cursor: event.seq, ...changesOf(signals, event) };
}

const AT_REST = { tools: [], composing: false, thinking: false } as const;

function changesOf(
  signals: LogoAvatarSignals,
  { type, runId, payload }: LogoAvatarEvent,
): Partial<LogoAvatarSignals> {
  if (type === 'run.started') {
    const background =
      typeof payload.trigger === 'string' && isBackgroundRunTrigger(payload.trigger);
    // `background` is set only here and therefore holds until the next run starts. Without a run
    // ID, the later events of the run are ignored by the check below.
    return { runId: runId ?? undefined, status: 'running', ...AT_REST, background };
  }
  // Keeps late events of an earlier run from changing the current one, and ignores everything
  // before the first `run.started`.
  if (!signals.runId || runId !== signals.runId) return {};

  // Leaves out the call of this event, so that a repeated `executionId` replaces its entry and
  // moves to the end instead of appearing twice.
  const otherTools = () =>
    signals.tools.filter(({ executionId }) => executionId !== payload.executionId);
  switch (type) {
    case 'run.completed':
      return { status: 'completed', ...AT_REST };
    case 'run.cancelled':
      return { status: 'cancelled', ...AT_REST };
    case 'run.failed':
      return { status: 'failed', ...AT_REST };
    case 'run.waiting_input':
      return { status: 'waiting_input', ...AT_REST };
    case 'computer.takeover.requested':
    case 'computer.takeover.granted':
      return { status: 'waiting_takeover', ...AT_REST };
    case 'computer.takeover.released':
      // Only `run.started` sets `running`, so tools and text after a release are shown only if
      // `isRunWorking` accepts `queued`.
      return { status: 'queued', ...AT_REST };
    case 'agent.tool.called': {
      const { name, executionId } = payload;
      if (typeof name !== 'string' || typeof executionId !== 'string') return {};
      const tools = [...otherTools(), { name, executionId }];
      return { composing: false, thinking: false, tools };
    }
    case 'agent.tool.completed':
      return { thinking: false, tools: otherTools() };
    case 'thread.message.created':
      return payload.role === 'bot' ? { composing: false, thinking: false } : {};
    case 'thread.progress':
      return { thinking: false, composing: streamsText(payload) };
    case 'thread.meta': {
      if (!hasThinkingActivityMarker(payload)) return {};
      const marker = (payload.activity as { thinking: unknown }).thinking;
      if (typeof marker !== 'boolean') return {};
      // A marker can't turn thinking on while a tool is running or the run isn't working.
      const thinking = marker && isRunWorking(signals.status) && signals.tools.length === 0;
      // `composing` must be cleared when thinking starts because `logoAvatarActivity` checks it
      // first. A false marker leaves it as it is.
      return thinking ? { thinking, composing: false } : { thinking };
    }
    default:
      return {};
  }
}

/** Whether a progress event contains text of the reply rather than a status update. */
function streamsText({ streaming, activity, delta, text }: Record<string, unknown>): boolean {
  // Falls back to `text` only if `delta` is null or undefined, not if it is empty. A chunk of mere
  // whitespace doesn't count as text and so ends `composing`.
  const words = delta ?? text;
  return streaming === true && activity !== true && typeof words === 'string' && /\S/.test(words);
}
