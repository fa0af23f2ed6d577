import type { RunStatus } from '@wemblix/schema/shared';
import { isActive, isBackgroundRunTrigger, withoutHeldUpRuns } from '../runs/runStatus';
import { createObservableStore } from '../state/observableStore';
import { isSameValue } from '../state/sameValue';
import {
  initialLogoAvatarSignals,
  LOGO_AVATAR_ACTIVITIES,
  type LogoAvatarActivity,
  type LogoAvatarEvent,
  type LogoAvatarSignals,
  logoAvatarActivity,
  logoAvatarStatusActivity,
  reduceLogoAvatarSignals,
} from './logoAvatarActivity';

interface SnapshotRun {
  id: string;
  botId: string;
  status: RunStatus;
  trigger: string;
}

export interface LogoAvatarSnapshot {
  threadId: string;
  cursor: number;
  /** Only for a bot's own thread. */
  botId?: string | null;
  run?: SnapshotRun | null;
  activeRuns?: readonly SnapshotRun[] | null;
}

interface ThreadEntry {
  /** `seq` of the last event from any feed. */
  cursor: number;
  /** The feeds that follow the thread. The entry is deleted with the last one. */
  owners: Set<string>;
  runs: Map<string, { signals: LogoAvatarSignals; stamp: number }>;
  /** Bots that are idle according to this thread. */
  idleBots: Set<string>;
}

interface Published {
  activities: ReadonlyMap<string, LogoAvatarActivity>;
  /** Bots that only run background work. They appear idle, whatever their status. */
  backgroundOnly: ReadonlySet<string>;
}

export type LogoAvatarActivityStore = ReturnType<typeof createLogoAvatarActivityStore>;

/**
 * The current activity of each bot, combined from its runs in all followed threads. Subscribers are
 * notified only when an activity changes, not for every event.
 */
export function createLogoAvatarActivityStore() {
  const threads = new Map<string, ThreadEntry>();
  const published = createObservableStore<Published>({
    activities: new Map(),
    backgroundOnly: new Set(),
  });
  let lastStamp = 0;

  const publish = () =>
    published.update((current) => {
      const next = activitiesOf([...threads.values()]);
      return isSame(current, next) ? current : next;
    });

  const own = (source: string, threadId: string): ThreadEntry => {
    let entry = threads.get(threadId);
    if (!entry) {
      entry = { cursor: -1, owners: new Set(), runs: new Map(), idleBots: new Set() };
      threads.set(threadId, entry);
    }
    entry.owners.add(source);
    return entry;
  };

  const load = (entry: ThreadEntry, snapshot: LogoAvatarSnapshot) => {
    const { cursor, botId, run, activeRuns } = snapshot;
    if (cursor <= entry.cursor) return;
    entry.cursor = cursor;
    entry.runs.clear();
    entry.idleBots = new Set(botId ? [botId] : []);
    for (const { id, botId, status, trigger } of [...(run ? [run] : []), ...(activeRuns ?? [])]) {
      const background = isBackgroundRunTrigger(trigger);
      const signals = { ...initialLogoAvatarSignals(botId), runId: id, status, cursor, background };
      entry.runs.set(id, { signals, stamp: ++lastStamp });
    }
    publish();
  };

  return {
    subscribe: published.subscribe,

    /** `status` is the fallback if the store has no activity, or only "idle". */
    getActivity(botId: string, status?: string | null): LogoAvatarActivity {
      const { activities, backgroundOnly } = published.getSnapshot();
      const activity = activities.get(botId);
      return activity && (activity !== 'idle' || backgroundOnly.has(botId))
        ? activity
        : logoAvatarStatusActivity(status);
    },

    hydrate(source: string, snapshot: LogoAvatarSnapshot) {
      load(own(source, snapshot.threadId), snapshot);
    },

    reconcile(snapshot: LogoAvatarSnapshot) {
      const entry = threads.get(snapshot.threadId);
      if (entry) load(entry, snapshot);
    },

    apply(source: string, event: LogoAvatarEvent) {
      const { type, threadId, seq, botId, runId } = event;
      if (type === 'heartbeat') return;
      const entry = own(source, threadId);
      if (seq <= entry.cursor) return;
      entry.cursor = seq;

      if (type === 'thread.cleared') {
        for (const { signals } of entry.runs.values()) entry.idleBots.add(signals.botId);
        if (botId) entry.idleBots.add(botId);
        entry.runs.clear();
        publish();
        return;
      }

      if (!botId || !runId) return;
      const before = entry.runs.get(runId)?.signals;
      if (!before && type !== 'run.started') return;
      const known = before ?? initialLogoAvatarSignals(botId);
      const signals = reduceLogoAvatarSignals(known, event);
      if (signals === known) return;
      entry.idleBots.delete(botId);
      entry.runs.set(runId, { signals, stamp: ++lastStamp });
      if (!isActive(signals.status)) forgetEarlierRuns(entry, runId, signals);
      // Most events are pieces of text, which change nothing.
      if (!before || !isSameValue({ ...before, cursor: seq }, signals)) publish();
    },

    resetSource(source: string) {
      for (const [threadId, { owners }] of threads) {
        if (owners.delete(source) && owners.size === 0) threads.delete(threadId);
      }
      publish();
    },

    clear() {
      threads.clear();
      publish();
    },
  };
}

/** Keeps only the last finished run of a bot, separately for foreground and background work. */
function forgetEarlierRuns(entry: ThreadEntry, lastRunId: string, last: LogoAvatarSignals) {
  for (const [runId, { signals }] of entry.runs) {
    if (
      runId !== lastRunId &&
      signals.botId === last.botId &&
      signals.background === last.background &&
      !isActive(signals.status)
    ) {
      entry.runs.delete(runId);
    }
  }
}

function activitiesOf(entries: readonly ThreadEntry[]): Published {
  const activities = new Map<string, LogoAvatarActivity>();
  const backgroundOnly = new Set<string>();
  for (const botId of entries.flatMap((entry) => [...entry.idleBots]))
    activities.set(botId, 'idle');

  const runs = entries.flatMap((entry) => [...entry.runs.values()]);
  for (const botId of new Set(runs.map(({ signals }) => signals.botId))) {
    const foreground = runs
      .filter(({ signals }) => signals.botId === botId && !signals.background)
      .sort((a, b) => b.stamp - a.stamp)
      .map(({ signals }) => signals);
    if (foreground.length === 0) backgroundOnly.add(botId);
    const live = withoutHeldUpRuns(foreground.filter(({ status }) => isActive(status)));
    // Without an active run, the latest one can still show an error.
    const relevant = live.length > 0 ? live : foreground.slice(0, 1);
    const shown = relevant.map(logoAvatarActivity);
    activities.set(botId, LOGO_AVATAR_ACTIVITIES.findLast((it) => shown.includes(it)) ?? 'idle');
  }
  return { activities, backgroundOnly };
}

const isSame = (a: Published, b: Published) =>
  a.activities.size === b.activities.size &&
  a.backgroundOnly.size === b.backgroundOnly.size &&
  [...a.activities].every(([botId, activity]) => b.activities.get(botId) === activity) &&
  [...a.backgroundOnly].every((botId) => b.backgroundOnly.has(botId));

// The app's single store. It receives every fetched thread snapshot and all events of threads that
// are followed live.

const REMEMBERED_CHATS = 100;

type ChatTarget = { groupId?: string | null; botId?: string | null };
const chatOf = ({ groupId, botId }: ChatTarget) =>
  groupId ? `group:${groupId}` : botId && `bot:${botId}`;

/** The last snapshot per chat, from which its next feed is initialized. */
const remembered = new Map<string, { order: number; value: LogoAvatarSnapshot }>();
const store = createLogoAvatarActivityStore();
let lastOrder = 0;
let lastFeed = 0;
let lastSession = '';

export const mobileLogoAvatarActivity: LogoAvatarActivityStore = {
  ...store,
  clear() {
    remembered.clear();
    store.clear();
  },
};

export function syncMobileAvatarSession(apiBase: string, sessionGeneration: number) {
  const session = `${sessionGeneration}:${apiBase}`;
  if (session === lastSession) return;
  lastSession = session;
  mobileLogoAvatarActivity.clear();
}

/** Call before fetching a thread, so that out-of-order responses can be detected. */
export const newMobileAvatarSnapshotRequest = () => ++lastOrder;

export function rememberMobileAvatarSnapshot(
  snapshot: LogoAvatarSnapshot & { groupId?: string | null },
  order = newMobileAvatarSnapshotRequest(),
) {
  const chat = chatOf(snapshot);
  if (!chat) return;
  const { threadId, cursor, botId, run, activeRuns } = snapshot;
  const known = remembered.get(chat);
  if (known && known.order > order) return;
  if (known && known.value.threadId === threadId && known.value.cursor > cursor) return;
  const value = { threadId, cursor, botId, run, activeRuns };
  remembered.set(chat, { order, value });
  store.reconcile(value);
  const [oldest] = remembered.keys();
  if (remembered.size > REMEMBERED_CHATS && oldest) remembered.delete(oldest);
}

/** Starts a feed for a live stream at `cursor`. `source` identifies its events. */
export function beginMobileAvatarFeed(target: ChatTarget, cursor: number) {
  const source = `mobile-avatar-${++lastFeed}`;
  const known = remembered.get(chatOf(target) ?? '')?.value;
  if (known && known.cursor >= cursor) store.hydrate(source, known);
  return { source, threadId: known?.threadId };
}
