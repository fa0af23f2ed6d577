import {
  type ModelCatalogEntry,
  type ModelRoleChoice,
  type ModelRoleUpdate,
  type ModelRoleView,
  modelRoleChoiceKey,
} from '@wemblix/schema/models';
import { createObservableStore, createSerialQueue } from '../state';

// The models of one role. Changes are optimistic and sent one after the other, since each is based
// on the list that results from the previous one.

export interface ModelRoleTransport {
  load(): Promise<ModelRoleView>;
  /** Models that are suitable for the role. */
  catalog(): Promise<ModelCatalogEntry[]>;
  save(update: ModelRoleUpdate): Promise<ModelRoleView>;
}

export interface ModelRoleSettingsSnapshot {
  /** Null until the first successful load. */
  settings: ModelRoleView | null;
  catalog: readonly ModelCatalogEntry[];
  busy: boolean;
  /** The last load failed. The settings may be outdated and can't be changed. */
  stale: boolean;
  error: string | null;
}

/** Pending saves, which outlive the screen that started them. */
interface SaveChain {
  tail: Promise<void>;
  failures: number;
}
const saveChains = new Map<string, SaveChain>();

async function pendingSaves(scopeKey: string) {
  for (let chain = saveChains.get(scopeKey); chain; chain = saveChains.get(scopeKey))
    await chain.tail;
}

/** Runs the save after all pending ones, unless one of them fails. */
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

/** `scopeKey` identifies the settings by server, user, space and role. */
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
  /** The last response of the server. */
  let confirmed = initial?.settings ?? null;
  let loads = 0;
  let loading: Promise<void> | undefined;

  async function fetch(number: number) {
    try {
      await pendingSaves(scopeKey);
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
      // A load that started in the meantime publishes the current state.
      if (loads === loadsBefore)
        publish({ settings: confirmed, error: textOf(error, 'Could not save models') });
      return false;
    }
  }

  /** Waits for the current load, and for any that replaces it. */
  async function loaded() {
    for (let awaited: unknown; store.getSnapshot().busy && awaited !== loading; ) {
      awaited = loading;
      await awaited;
    }
  }
  // Keeps the order of changes that are made during a load.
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
    /** Resolves to true once the change is saved. Without loaded settings, nothing is sent. */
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
 * The update that results in this list of models. It starts with the primary model, if there is
 * one.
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
