/*
 * Simulates a server thread with seeded random events and feeds them to the client's event
 * handling. One test delivers the events in order and compares both sides after each step. The
 * other loses, repeats and delays events and refreshes, and compares only after a last refresh.
 * The simulated server changes its own state before it returns an event, so a snapshot taken
 * afterwards is the state that the client should reach.
 */
import type { Run } from '@wemblix/schema/routines';
import type { RunStatus } from '@wemblix/schema/shared';
import type { ProductEvent, ThreadMessage, ThreadSnapshot } from '@wemblix/schema/thread';
import { shippedRandom } from '../avatars/seededChoice';
import { isLiveMessage } from '../chats/liveMessage';
import { aMember, aMessage, anEvent, aRun, aThread } from '../testing';
import { applyMobileThreadEvent } from './applyThreadEvent';
import { mergeThreadHistory } from './historyWindows';
import { mobileThreadRefreshResult } from './refreshRules';

const BOTS = ['bot-mira', 'bot-otto'];
type Change = Partial<ProductEvent> & Pick<ProductEvent, 'type'>;

/** A server thread in which two bots act at random, with an event for each step. */
function busyThread(random: () => number) {
  // Draws from the shared generator, so a seed reproduces the same run. The list must not be
  // empty.
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!;
  // By bot id, so a bot has at most one run. A finished run is removed.
  const runs = new Map<string, Run>();
  let messages: ThreadMessage[] = [];
  let seq = 0;

  // `seq` and `id` come after the spread, so a change can't override them. `next` raises `seq`
  // once per event, which makes it the cursor of the snapshot too.
  const happened = (change: Change) => anEvent({ ...change, seq, id: `event-${seq}` });
  // Stores the message and builds the event from the same fields, so that both sides hold the same
  // content. The `runId` key is left out entirely if the message belongs to no run.
  const sent = (own: Partial<ThreadMessage>) => {
    const message = aMessage({ seq, createdAt: `time-${seq}`, ...own });
    messages.push(message);
    const { id: messageId, role, blocks, createdAt, runId } = message;
    const payload = { messageId, role, blocks, seq };
    return happened({
      type: 'thread.message.created',
      botId: message.botId,
      createdAt,
      payload,
      ...(runId ? { runId } : undefined),
    });
  };

  // A run that isn't running gets only the event that moves it on: a takeover is released to
  // `queued`, and `queued` or `waiting_input` becomes `running`. The random actions below need a
  // running one.
  function work(botId: string, run: Run): ProductEvent {
    const runId = run.id;
    // Also adds a new run to the map, since its first event is always `run.started`.
    const become = (type: Change['type'], status: RunStatus) => {
      runs.set(botId, { ...run, status });
      return happened({ type, botId, runId });
    };
    const step = (type: Change['type'], payload: Change['payload']) =>
      happened({ type, botId, runId, payload });
    if (run.status === 'waiting_takeover') return become('computer.takeover.released', 'queued');
    if (run.status !== 'running') return become('run.started', 'running');

    const subagent = { agentId: `agent-${runId}`, name: 'Scout', task: 'Look' };
    const block = { kind: 'subagent', status: 'completed', ...subagent } as const;
    // Undefined until the run has sent a message; the edit below then becomes a progress reset
    // instead.
    const edited = messages.findLast((message) => message.runId === runId);
    // The choices are functions, and only the chosen one is called. Otherwise every step would
    // send, edit and finish at once.
    return pick([
      () => step('thread.progress', { delta: pick(['One ', 'two. ', '“Three.” ']) }),
      () => step('thread.progress', { text: 'Thinking', activity: true }),
      () => step('agent.tool.called', { name: pick(['web_search', 'read_file']) }),
      () => step('thread.subagent', subagent),
      () => sent({ role: 'bot', botId, runId, blocks: [{ kind: 'text', text: 'So far' }, block] }),
      () => {
        if (!edited) return step('thread.progress', { text: 'Again', reset: true });
        const blocks: ThreadMessage['blocks'] = [{ kind: 'text', text: `Edited ${seq}` }];
        messages = messages.map((other) => (other === edited ? { ...other, blocks } : other));
        return step('thread.message.updated', { messageId: edited.id, blocks });
      },
      () => become('run.waiting_input', 'waiting_input'),
      () => become('computer.takeover.requested', 'waiting_takeover'),
      () => {
        runs.delete(botId);
        return happened({
          type: pick(['run.completed', 'run.failed', 'run.cancelled']),
          botId,
          runId,
        });
      },
    ])();
  }

  return {
    next(): ProductEvent {
      seq += 1;
      if (random() < 0.1) return sent({ botId: pick(BOTS) });
      // The thread is cleared only while no run is active, so no run outlives the messages it has
      // sent.
      if (!runs.size && random() < 0.2) {
        messages = [];
        return happened({ type: 'thread.cleared' });
      }
      const botId = pick(BOTS);
      // The new run isn't stored here; `work` does that when it starts. `seq` makes its id unique.
      return work(botId, runs.get(botId) ?? aRun({ id: `run-${seq}`, botId, status: 'queued' }));
    },
    snapshot(): ThreadSnapshot {
      const activeRuns = [...runs.values()];
      const members = BOTS.map((id) => aMember({ id, status: runs.get(id)?.status ?? 'idle' }));
      const [run = null] = activeRuns;
      const thread = { groupId: 'group-launch', cursor: seq, messages, members, run, activeRuns };
      // The copy keeps later changes of the server out of the snapshot, and keeps `frozen` from
      // freezing arrays that the server still pushes to.
      return structuredClone(aThread(thread));
    },
  };
}

/**
 * Freezes an object before its values, so a cycle ends at the object that is already frozen. An
 * event handler that changes its input then throws instead of passing unnoticed.
 */
function frozen<Value>(value: Value): Value {
  if (typeof value === 'object' && value !== null && !Object.isFrozen(value))
    Object.values(Object.freeze(value)).forEach(frozen);
  return value;
}

/** Applies an event, and compares the result with that for a copy without cached positions. */
function applied(thread: ThreadSnapshot, event: ProductEvent): ThreadSnapshot {
  const next = applyMobileThreadEvent(frozen(thread), event);
  expect(next).toEqual(applyMobileThreadEvent(structuredClone(thread), event));
  // A message applied twice would make the set smaller than the list.
  expect(new Set(next.messages.map(({ id }) => id)).size).toBe(next.messages.length);
  return next;
}

const seeds = Array.from({ length: 25 }, (_, seed) => seed);

test('events in order keep the snapshot equal to the server', () => {
  for (const seed of seeds) {
    const server = busyThread(shippedRandom(seed));
    let thread = server.snapshot();
    for (let step = 0; step < 60; step += 1) {
      thread = applied(thread, server.next());
      const { cursor, messages, members, activeRuns = [] } = server.snapshot();
      // Keyed by id, so the order of the runs doesn't matter.
      const statuses = (runs: Run[] = []) =>
        Object.fromEntries(runs.map(({ id, status }) => [id, status]));
      // The seed is on both sides only so that a failure shows which one to replay.
      expect({ seed, ...thread }).toMatchObject({ seed, cursor, members });
      expect(thread.messages.filter((message) => !isLiveMessage(message))).toEqual(messages);
      expect(statuses(thread.activeRuns)).toEqual(statuses(activeRuns));
      // Text in progress must not outlast its run: with one active run, two such messages would
      // fail.
      const writing = thread.messages.filter(({ id }) => id.startsWith('progress:'));
      expect(writing.length).toBeLessThanOrEqual(activeRuns.length);
    }
  }
});

test('after lost, repeated and late events, a refresh restores the state of the server', () => {
  for (const seed of seeds) {
    const random = shippedRandom(seed);
    const server = busyThread(random);
    let shown = server.snapshot();
    let generation = 0;
    // Takes the snapshot now and returns a function that applies it on arrival. In between, events
    // can change `shown` and another refresh can raise `generation`, so both are read again at
    // that time.
    const refresh = () => {
      generation += 1;
      const request = {
        fetched: server.snapshot(),
        requestGeneration: generation,
        requestEpoch: 0,
      };
      return () => {
        const { commit, snapshot } = mobileThreadRefreshResult({
          ...request,
          onScreen: shown,
          currentGeneration: generation,
          currentEpoch: 0,
        });
        if (commit && snapshot) shown = mergeThreadHistory(shown, snapshot);
      };
    };

    const arrivals: { at: number; arrive: () => void }[] = [];
    for (let step = 0; step < 60; step += 1) {
      const event = server.next();
      const arrive = () => {
        shown = applied(shown, event);
      };
      // About one in five deliveries is delayed by up to 10 steps: at step 5, a second draw of 0.5
      // gives 10. Events can therefore overtake each other.
      const late = () => step + (random() < 0.2 ? random() * 10 : 0);
      // The three draws are independent. An event dropped here can still arrive through the next
      // line, and one that passes both arrives twice.
      if (random() > 0.1) arrivals.push({ at: late(), arrive });
      if (random() < 0.1) arrivals.push({ at: late(), arrive });
      if (random() < 0.1) arrivals.push({ at: late(), arrive: refresh() });
      // `filter` returns a new array, so removing entries from `arrivals` doesn't disturb the
      // loop.
      for (const due of arrivals.filter(({ at }) => at <= step)) {
        arrivals.splice(arrivals.indexOf(due), 1);
        due.arrive();
      }
    }
    // Delivers what is still delayed after the last step, so that nothing can arrive after the
    // final refresh.
    for (const { arrive } of arrivals) arrive();
    // The first call fetches, the second applies at once. Unlike in the other test, the whole
    // snapshot must then match, live messages included.
    refresh()();
    expect({ seed, ...shown }).toEqual({ seed, ...server.snapshot() });
  }
});
