/*
 * Tests the optimistic settings of a role against a fake server, and the pure functions that
 * compute updates. Requests to load or save wait in `waiting` until a test answers or fails them,
 * which makes any interleaving reproducible. A randomized test checks that the shown state ends up
 * equal to the stored one; the others pin down failed saves, reopening and single patches. Tests
 * flush promises between steps, because a request is sent some microtasks after the call.
 */
import type { ModelRoleChoice, ModelRoleView } from '@wemblix/schema/models';
import { fc } from '../testing/randomCases';
import { createModelRoleSettings, modelRoleListPatch, pickedModelPatch } from '.';

const choice = (modelId: string, own: Partial<ModelRoleChoice> = {}): ModelRoleChoice => ({
  provider: 'anthropic',
  modelId,
  ...own,
});
const view = (primary: string | null, ...backups: string[]): ModelRoleView => ({
  primary: primary === null ? null : choice(primary),
  backups: backups.map((id) => choice(id)),
});

/** A server whose responses and errors are triggered by the test. */
function createServer() {
  let stored = view('start');
  const waiting: ((isFailure: boolean) => void)[] = [];
  const savedModels: string[] = [];
  let saving = 0;
  // `give` runs when the request is answered, not when it is made. A load therefore returns what
  // is stored at that moment, and a failed save changes nothing.
  const answer = <Result>(give: () => Result) =>
    new Promise<Result>((resolve, reject) =>
      waiting.push((isFailure) => (isFailure ? reject(new Error('No')) : resolve(give()))),
    );
  return {
    stored: () => stored,
    savedModels,
    waiting,
    transport: {
      load: () => answer(() => stored),
      catalog: async () => [],
      async save(update: Partial<ModelRoleView>) {
        saving += 1;
        // Fails if a save is sent while another is still unanswered.
        expect(saving).toBe(1);
        try {
          // The `await` matters: without it, `finally` would lower the counter before the answer,
          // and overlapping saves would go unnoticed.
          return await answer(() => {
            savedModels.push(update.primary?.modelId ?? '');
            stored = { ...stored, ...update };
            return stored;
          });
        } finally {
          saving -= 1;
        }
      },
    },
  };
}
const flushPromises = () => new Promise((resolve) => setImmediate(resolve));
let scopes = 0;
/**
 * Pending saves are kept per scope for the whole module, so a shared key would let one test or
 * random run wait for the saves of another.
 */
const nextScope = () => {
  scopes += 1;
  return `scope-${scopes}`;
};

test('after loads, saves and errors in any order, the state equals that of the server', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(fc.constantFrom('load', 'save', 'answer', 'fail'), { maxLength: 14 }),
      async (events) => {
        const server = createServer();
        const role = createModelRoleSettings(server.transport, nextScope());
        // Without initial settings the controller starts busy, so this load has to finish before a
        // save can be sent.
        void role.load();
        await flushPromises();
        let saves = 0;
        for (const event of events) {
          if (event === 'load') void role.load();
          else if (event === 'save') {
            saves += 1;
            void role.save({ primary: choice(`model-${saves}`) });
          } else server.waiting.shift()?.(event === 'fail');
          await flushPromises();
        }
        // An answer can release the next queued save or a waiting load, so the queue is read again
        // after each flush until it stays empty.
        for (let answer = server.waiting.shift(); answer; answer = server.waiting.shift()) {
          answer(false);
          await flushPromises();
        }
        const { settings, busy, stale } = role.snapshot();
        expect(busy).toBe(false);
        // After a failed last load the shown settings may be outdated, so they are compared only
        // if not stale.
        if (!stale) expect(settings).toEqual(server.stored());
        // Saves are sent in the order of the changes.
        const order = server.savedModels.map((id) => Number(id.slice('model-'.length)));
        // Failed or skipped saves leave gaps, such as 1, 3, 4, so only the ascending order is
        // checked.
        expect(order).toEqual([...order].sort((one, other) => one - other));
      },
    ),
    { numRuns: 400 },
  ));

test('a save that is queued behind a failed one is not sent, and the error is shown', async () => {
  const server = createServer();
  const settings = view('start');
  const role = createModelRoleSettings(server.transport, nextScope(), { settings, catalog: [] });
  const saves = [role.save(view('one')), role.save(view('two'))];
  await flushPromises();
  // The second change is shown before either save is answered.
  expect(role.snapshot().settings?.primary?.modelId).toBe('two');
  server.waiting.shift()?.(true);
  expect(await Promise.all(saves)).toEqual([false, false]);
  // Nothing is waiting, so the second save was dropped without a request, and the settings return
  // to the last confirmed ones.
  expect(server.waiting).toEqual([]);
  expect(role.snapshot()).toMatchObject({ settings, error: 'No' });
});

test('reopening a role waits for pending saves', async () => {
  const server = createServer();
  const scope = nextScope();
  const initial = { settings: view('start'), catalog: [] };
  // This controller is discarded at once; its save lives on under the scope that the next
  // controller shares.
  void createModelRoleSettings(server.transport, scope, initial).save(view('new'));
  const reopened = createModelRoleSettings(server.transport, scope);
  const loaded = reopened.load();
  await flushPromises();
  // The one waiting request is the save. The load is sent only after it is answered, which is why
  // a second answer follows.
  expect(server.waiting).toHaveLength(1);
  server.waiting.shift()?.(false);
  await flushPromises();
  server.waiting.shift()?.(false);
  await loaded;
  expect(reopened.snapshot().settings?.primary?.modelId).toBe('new');
});

const FULL = view('a', 'b', 'c');
// A patch without `primary` leaves the stored primary untouched, so the expected objects also
// check that the key is absent where the primary stays.
test.each<[string, object, object]>([
  [
    'moving the primary down keeps its level',
    modelRoleListPatch(FULL, [choice('b'), choice('a', { thinkingLevel: 'high' })]),
    { primary: choice('b'), backups: [choice('a', { thinkingLevel: 'high' })] },
  ],
  ['removing the only one', modelRoleListPatch(view('a'), []), { primary: null, backups: [] }],
  ['removing a fallback', modelRoleListPatch(FULL, [choice('a')]), { backups: [] }],
  [
    'a fallback without a primary',
    pickedModelPatch(view(null), 'fallback', choice('x')),
    { backups: [choice('x')] },
  ],
  [
    'a fallback becomes the primary',
    pickedModelPatch(FULL, 0, choice('c')),
    { primary: choice('c'), backups: [choice('b')] },
  ],
  [
    'a row gets the model of another',
    pickedModelPatch(FULL, 1, choice('c')),
    { backups: [choice('c')] },
  ],
])('%s', (_, patch, expected) => expect(patch).toEqual(expected));
