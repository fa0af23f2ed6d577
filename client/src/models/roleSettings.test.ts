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

/** A server whose answers come when they are told to, and fail when they are told to. */
function createServer() {
  let stored = view('start');
  const waiting: ((isFailure: boolean) => void)[] = [];
  const savedModels: string[] = [];
  let saving = 0;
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
        expect(saving).toBe(1);
        try {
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
const settle = () => new Promise((resolve) => setImmediate(resolve));
let scopes = 0;
const nextScope = () => {
  scopes += 1;
  return `scope-${scopes}`;
};

test('loads, saves and failures in any order leave on screen what the server has', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(fc.constantFrom('load', 'save', 'answer', 'fail'), { maxLength: 14 }),
      async (events) => {
        const server = createServer();
        const role = createModelRoleSettings(server.transport, nextScope());
        void role.load();
        await settle();
        let saves = 0;
        for (const event of events) {
          if (event === 'load') void role.load();
          else if (event === 'save') {
            saves += 1;
            void role.save({ primary: choice(`model-${saves}`) });
          } else server.waiting.shift()?.(event === 'fail');
          await settle();
        }
        for (let answer = server.waiting.shift(); answer; answer = server.waiting.shift()) {
          answer(false);
          await settle();
        }
        const { settings, busy, stale } = role.snapshot();
        expect(busy).toBe(false);
        if (!stale) expect(settings).toEqual(server.stored());
        // In the order in which they were made.
        const order = server.savedModels.map((id) => Number(id.slice('model-'.length)));
        expect(order).toEqual([...order].sort((one, other) => one - other));
      },
    ),
    { numRuns: 400 },
  ));

test('a save behind a failed one is never sent, and the failure is told', async () => {
  const server = createServer();
  const settings = view('start');
  const role = createModelRoleSettings(server.transport, nextScope(), { settings, catalog: [] });
  const saves = [role.save(view('one')), role.save(view('two'))];
  await settle();
  expect(role.snapshot().settings?.primary?.modelId).toBe('two');
  server.waiting.shift()?.(true);
  expect(await Promise.all(saves)).toEqual([false, false]);
  expect(server.waiting).toEqual([]);
  expect(role.snapshot()).toMatchObject({ settings, error: 'No' });
});

test('a role that is opened again waits for the saves of before', async () => {
  const server = createServer();
  const scope = nextScope();
  const initial = { settings: view('start'), catalog: [] };
  void createModelRoleSettings(server.transport, scope, initial).save(view('new'));
  const reopened = createModelRoleSettings(server.transport, scope);
  const loaded = reopened.load();
  await settle();
  expect(server.waiting).toHaveLength(1);
  server.waiting.shift()?.(false);
  await settle();
  server.waiting.shift()?.(false);
  await loaded;
  expect(reopened.snapshot().settings?.primary?.modelId).toBe('new');
});

const FULL = view('a', 'b', 'c');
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
