import {
  type ModelCatalogEntry,
  type ModelRoleChoice,
  type ModelRoleUpdate,
  type ModelRoleView,
  modelRoleChoiceKey,
} from '@wemblix/schema/models';
import { createObservableStore, createSerialQueue } from '../state';

// The models of one role. A change shows at once and is then sent; those made after it wait their
// turn, since each is meant for the list that the one before it leaves.

export interface ModelRoleTransport {
  load(): Promise<ModelRoleView>;
  /** The models that suit the role. */
  catalog(): Promise<ModelCatalogEntry[]>;
  save(update: ModelRoleUpdate): Promise<ModelRoleView>;
}

export interface ModelRoleSettingsSnapshot {
  /** Null until the first load. */
  settings: ModelRoleView | null;
  catalog: readonly ModelCatalogEntry[];
  busy: boolean;
  /** The last load failed: what is shown may be old, and can't be changed. */
  stale: boolean;
  error: string | null;
}

/** Saves under way. They outlive the screen that asked for them. */
interface SaveChain {
  tail: Promise<void>;
  failures: number;
}
const saveChains = new Map<string, SaveChain>();

async function savesSettled(scopeKey: string) {
  for (let chain = saveChains.get(scopeKey); chain; chain = saveChains.get(scopeKey))
    await chain.tail;
}

/** Runs the save after those before it, unless one of them fails. */
function queueSave(scopeKey: string, save: () => Promise<boolean>): Promise<void> {
  const chain = saveChains.get(scopeKey) ?? { tail: Promise.resolve(), failures: 0 };
  saveChains.set(scopeKey, chain);
  const failuresBefore = chain.failures;
  const tail = chain.tail.then(async () => {
    if (chain.failures === failuresBefore && !(await save())) chain.failures += 1;
    if (chain.tail === tail) saveChains.delete(scopeKey);
  });
  chain.tail = tail;
  return tail;
}

const textOf = (error: unknown, fallback: string) =>
  (error instanceof Error && error.message) || fallback;

/** `scopeKey` names whose settings these are: server, user, space and role. */
export function createModelRoleSettings(
  transport: ModelRoleTransport,
  scopeKey: string,
  initial?: { settings: ModelRoleView; catalog: readonly ModelCatalogEntry[] },
) {
  const store = createObservableStore<ModelRoleSettingsSnapshot>({
    settings: initial?.settings ?? null,
    catalog: initial?.catalog ?? [],
    busy: !initial,
    stale: false,
    error: null,
  });
  const publish = (change: Partial<ModelRoleSettingsSnapshot>) =>
    store.update((state) => ({ ...state, ...change }));
  /** What the server has said last. */
  let confirmed = initial?.settings ?? null;
  let loads = 0;
  let loading: Promise<void> | undefined;

  async function fetch(number: number) {
    try {
      await savesSettled(scopeKey);
      const [settings, catalog] = await Promise.all([transport.load(), transport.catalog()]);
      if (number !== loads) return;
      confirmed = settings;
      publish({ settings, catalog, busy: false, stale: false });
    } catch (error) {
      if (number !== loads) return;
      publish({ busy: false, stale: true, error: textOf(error, 'Could not load models') });
    }
  }

  async function send(update: ModelRoleUpdate, loadsBefore: number): Promise<boolean> {
    try {
      confirmed = await transport.save(update);
      return true;
    } catch (error) {
      // A load that began since then shows what the server has.
      if (loads === loadsBefore)
        publish({ settings: confirmed, error: textOf(error, 'Could not save models') });
      return false;
    }
  }

  /** Waits for the load that runs, and for any that takes its place meanwhile. */
  async function loaded() {
    for (let awaited: unknown; store.getSnapshot().busy && awaited !== loading; ) {
      awaited = loading;
      await awaited;
    }
  }
  // Changes that were made during a load keep their order.
  const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

  return {
    subscribe: store.subscribe,
    snapshot: store.getSnapshot,
    load(): Promise<void> {
      loads += 1;
      publish({ busy: true, error: null });
      loading = fetch(loads);
      return loading;
    },
    /** True once the server has the change. Nothing is sent while the settings are not known. */
    async save(
      change: ModelRoleUpdate | ((shown: ModelRoleView) => ModelRoleUpdate),
    ): Promise<boolean> {
      if (store.getSnapshot().busy) await inTurn(loaded);
      const { settings, busy, stale } = store.getSnapshot();
      if (busy || stale || !settings) return false;
      const update = typeof change === 'function' ? change(settings) : change;
      const loadsBefore = loads;
      publish({ settings: { ...settings, ...update }, error: null });
      let isSaved = false;
      await queueSave(scopeKey, async () => {
        isSaved = await send(update, loadsBefore);
        return isSaved;
      });
      return isSaved;
    },
  };
}
export type ModelRoleController = ReturnType<typeof createModelRoleSettings>;

/**
 * The change that turns the role's models into the list, which begins with the primary one. Without a
 * primary one the list holds fallbacks only.
 */
export function modelRoleListPatch(
  { primary }: ModelRoleView,
  models: readonly ModelRoleChoice[],
): ModelRoleUpdate {
  if (!primary) return { backups: [...models] };
  const [first = null, ...backups] = models;
  const isSamePrimary = first && modelRoleChoiceKey(first) === modelRoleChoiceKey(primary);
  return isSamePrimary ? { backups } : { primary: first, backups };
}
