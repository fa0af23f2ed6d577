/*
 * These tests drive the activity store through its public calls and check which activity a bot
 * shows afterwards. The first group builds a fresh store per test and feeds it events or a
 * snapshot. The second group uses the app's shared store, where remembered snapshots, feeds and
 * sessions interact, so it is cleared before each test. The last table checks which avatars take
 * on an activity.
 */
import {
  beginMobileAvatarFeed,
  botAvatarActivity,
  createLogoAvatarActivityStore,
  type LogoAvatarSnapshot,
  mobileLogoAvatarActivity,
  newMobileAvatarSnapshotRequest,
  rememberMobileAvatarSnapshot,
  syncMobileAvatarSession,
} from './index';

/** Creates a store and a function that emits events with increasing `seq`. */
function createFeed() {
  const store = createLogoAvatarActivityStore();
  let seq = 0;
  // One counter serves all threads and sources. That is enough because the store compares `seq`
  // only with the cursor of the event's own thread, and gaps don't matter.
  const emit = (type: string, payload = {}, { runId = 'r1', threadId = 't', source = 'f' } = {}) =>
    store.apply(source, { threadId, seq: ++seq, botId: 'b', runId, type, payload });
  return { store, emit, shown: () => store.getActivity('b') };
}

const call = (name: string) => ['agent.tool.called', { name, executionId: name }] as const;
const done = (executionId: string) => ['agent.tool.completed', { executionId }] as const;
const progress = (payload: object) => ['thread.progress', payload] as const;
const thinking = ['thread.meta', { activity: { thinking: true } }] as const;

test('updates the activity with each event of a run', () => {
  const { emit, shown } = createFeed();
  // The order matters, as each step builds on the signals left by the steps before. `run.started`
  // has to come first, since the store ignores other events of an unknown run. Completing
  // `read_file` leads back to "computer" because `shell` is still open, and a delta of one space
  // doesn't count as writing yet.
  const story = [
    [['run.started'], 'working'],
    [thinking, 'thinking'],
    [call('shell'), 'computer'],
    [call('read_file'), 'reading'],
    [thinking, 'reading'],
    [done('read_file'), 'computer'],
    [done('shell'), 'working'],
    [call('make_coffee'), 'working'],
    [done('make_coffee'), 'working'],
    [progress({ streaming: true, delta: ' ' }), 'working'],
    [progress({ streaming: true, text: 'Hello' }), 'writing'],
    [progress({ streaming: true, text: 'Reads', activity: true }), 'working'],
    [['computer.takeover.requested'], 'waiting'],
    [['computer.takeover.released'], 'working'],
    [['run.waiting_input'], 'waiting'],
    [['run.failed'], 'error'],
  ] as const;
  for (const [[type, payload], activity] of story) {
    emit(type, payload);
    // Type and payload are part of the comparison so that a failure shows which step broke.
    expect([type, payload, shown()]).toEqual([type, payload, activity]);
  }
});

test('shows the busiest of several runs, but never background work', () => {
  const { store, emit, shown } = createFeed();
  emit('run.started', { trigger: 'tickets' }, { runId: 'r0' });
  // The status "running" would normally replace "idle", but a bot with nothing except background
  // runs is in `backgroundOnly`, which blocks the fallback.
  expect(store.getActivity('b', 'running')).toBe('idle');
  emit('run.started');
  emit('run.waiting_input');
  // The second run is in another thread, which has its own entry and cursor, so this also covers
  // merging the runs of several threads.
  emit('run.started', {}, { runId: 'r2', threadId: 'group' });
  emit(...call('read_file'), { runId: 'r2', threadId: 'group' });
  expect(shown()).toBe('reading');
  emit('run.completed', {}, { runId: 'r2', threadId: 'group' });
  expect(shown()).toBe('waiting');
});

test.each([
  ['waiting_takeover', 'waiting'],
  ['waiting_input', 'working'],
] as const)('a new message beside a run with the status "%s" shows "%s"', (status, activity) => {
  const store = createLogoAvatarActivityStore();
  const run = { id: 'r1', botId: 'b', status, trigger: 'user' };
  // `r1` occurs both as `run` and in `activeRuns`, but the store keys runs by id, so it counts
  // once. The queued `r2` stands for the new message.
  const activeRuns = [run, { ...run, id: 'r2', status: 'queued' } as const];
  store.hydrate('f', { threadId: 't', cursor: 1, botId: 'b', run, activeRuns });
  expect(store.getActivity('b')).toBe(activity);
});

test('the given status overrides "idle", but not "error"', () => {
  const { store, emit } = createFeed();
  emit('run.started');
  emit('run.completed');
  // A completed run leaves the bot at "idle", which is only a default, so the status passed by the
  // caller decides.
  expect(store.getActivity('b', 'running')).toBe('working');
  emit('run.started', {}, { runId: 'r2' });
  emit('run.failed', {}, { runId: 'r2' });
  expect(store.getActivity('b', 'completed')).toBe('error');
  // Clearing removes the failed run and lists its bot as idle, so the error doesn't outlive the
  // messages that it belonged to.
  emit('thread.cleared');
  expect(store.getActivity('b')).toBe('idle');
});

test('applies each event once, and notifies listeners only of changes', () => {
  const { store, emit, shown } = createFeed();
  const listener = jest.fn();
  store.subscribe(listener);
  emit('run.started');
  emit(...progress({ streaming: true, delta: 'a' }));
  emit(...progress({ streaming: true, delta: 'b' }));
  // The start and the first delta change the activity to "working" and then "writing". The second
  // delta leaves it at "writing", so there are two calls for three events.
  expect(listener).toHaveBeenCalledTimes(2);
  const late = { threadId: 't', seq: 1, botId: 'b', runId: 'r1', type: 'run.failed', payload: {} };
  // The cursor is already 3, so the event with `seq` 1 is dropped and the run doesn't fail. Its
  // source still becomes an owner of the thread, because ownership is recorded before the cursor
  // is checked.
  store.apply('second', late);
  expect(shown()).toBe('writing');
  // The thread survives this reset, as "second" still follows it. Only the reset of the last owner
  // deletes the entry, which causes the third notification.
  store.resetSource('f');
  expect(shown()).toBe('writing');
  store.resetSource('second');
  expect([shown(), listener.mock.calls.length]).toEqual(['idle', 3]);
});

describe("the app's store", () => {
  const snapshot = (cursor: number, status: 'running' | 'failed', threadId = 't') => {
    const run = { id: 'r1', botId: 'b', status, trigger: 'user' };
    return { threadId, cursor, botId: 'b', run } satisfies LogoAvatarSnapshot;
  };
  const shown = () => mobileLogoAvatarActivity.getActivity('b');
  beforeEach(() => mobileLogoAvatarActivity.clear());

  test('a new feed starts with the last snapshot, unless it is too old', () => {
    rememberMobileAvatarSnapshot(snapshot(5, 'running'));
    // Remembering a snapshot updates only threads that a feed already follows, so nothing is shown
    // yet.
    expect(shown()).toBe('idle');
    // The snapshot at cursor 5 lacks an event that a stream from 6 won't deliver, so it isn't
    // loaded. Its thread id is still returned.
    expect(beginMobileAvatarFeed({ botId: 'b' }, 6).threadId).toBe('t');
    expect(shown()).toBe('idle');
    const { source } = beginMobileAvatarFeed({ botId: 'b' }, 5);
    expect(shown()).toBe('working');
    // The feed now owns the thread, so a newer snapshot (8 after 5) reaches the store directly.
    rememberMobileAvatarSnapshot(snapshot(8, 'failed'));
    expect(shown()).toBe('error');
    mobileLogoAvatarActivity.resetSource(source);
    expect(shown()).toBe('idle');
  });

  test('ignores a stale response', () => {
    const [early, late] = [newMobileAvatarSnapshotRequest(), newMobileAvatarSnapshotRequest()];
    rememberMobileAvatarSnapshot(snapshot(3, 'running', 'new'), late);
    // The higher cursor 9 doesn't help, since cursors are comparable only within one thread. The
    // request order decides, and `early` was numbered before `late`.
    rememberMobileAvatarSnapshot(snapshot(9, 'failed', 'old'), early);
    expect(beginMobileAvatarFeed({ botId: 'b' }, 0).threadId).toBe('new');
  });

  test('evicts the oldest snapshot first', () => {
    // The loop stores 101 chats, one more than the limit, so exactly `g0` has to go. The group id
    // takes precedence over the shared bot id, otherwise all snapshots would overwrite each other.
    for (let i = 0; i <= 100; i++) {
      rememberMobileAvatarSnapshot({ ...snapshot(1, 'running', `t${i}`), groupId: `g${i}` });
    }
    expect(beginMobileAvatarFeed({ groupId: 'g0' }, 0).threadId).toBeUndefined();
    expect(beginMobileAvatarFeed({ groupId: 'g1' }, 0).threadId).toBe('t1');
  });

  test('clears everything on a new session', () => {
    syncMobileAvatarSession('https://a.example', 1);
    rememberMobileAvatarSnapshot(snapshot(5, 'running'));
    beginMobileAvatarFeed({ botId: 'b' }, 0);
    // Repeating the same session must not clear anything. Only the changed generation below does.
    syncMobileAvatarSession('https://a.example', 1);
    expect(shown()).toBe('working');
    syncMobileAvatarSession('https://a.example', 2);
    expect(shown()).toBe('idle');
    expect(beginMobileAvatarFeed({ botId: 'b' }, 0).threadId).toBeUndefined();
  });
});

test.each([
  ['#abc', 'wemblet', 'working'],
  ['#abc::shape_2', 'mesoamerica', 'working'],
  ['#abc', 'classic', 'working'],
  ['#abc::shape_2', 'classic', 'idle'],
  ['#abc', 'organic', 'idle'],
  ['data:image/png;base64,AAAA', 'wemblet', 'idle'],
])('the avatar %s of the set "%s" shows "%s"', (color, avatarSet, activity) => {
  expect(botAvatarActivity({ color, avatarSet }, 'working')).toBe(activity);
  // Archiving overrides the activity even for the avatars that showed "working" above.
  const archived = { color, avatarSet, archivedAt: '2024-01-01T00:00:00Z' };
  expect(botAvatarActivity(archived, 'working')).toBe('idle');
});
