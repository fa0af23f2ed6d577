import { type AppsSnapshot, withAccount } from '@wemblix/client/integrations';
import { errorText } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type {
  CapabilityInstall,
  Connection,
  McpServer,
  PluginMarketplaceEntry,
} from '@wemblix/schema/integrations';

import { rpc } from '../server/procedureCall';
import { rpcIn } from '../server/spaceCall';
import {
  type IntegrationsScope,
  integrationsCacheScope,
  isIntegrationsScopeCurrent,
  persistedIntegrationsCacheScope,
} from '../server/verifiedScope';
import { readIntegrationsCache, writeIntegrationsCache } from './integrationsCache';
import { loadMarketplace } from './marketplace';

export interface Integrations extends AppsSnapshot {
  /** The space that they belong to. */
  spaceId?: string;
  /** False until the apps are known, from the device or from the server. */
  loaded: boolean;
  /** Tool servers, those of plugins too. */
  servers: readonly McpServer[];
  /** Tool sources and plugins. */
  installs: readonly CapabilityInstall[];
  plugins: readonly PluginMarketplaceEntry[];
  /** "partial" when some plugins are missing. */
  marketplace: 'loading' | 'ready' | 'partial';
  /** The tool server that was just added and still has to be signed in to. */
  newServerId?: string;
  /** What is being done, one thing at a time: its button shows it. */
  busyKey?: string;
  // Why something failed, each shown in its own place.
  error?: string;
  serversError?: string;
  addError?: string;
  removeError?: string;
}
type ErrorField = 'error' | 'serversError' | 'addError' | 'removeError';

/** What belongs to one space. */
const NO_DATA = {
  spaceId: undefined,
  loaded: false,
  catalog: [],
  connections: [],
  servers: [],
  installs: [],
  serversError: undefined,
} satisfies Partial<Integrations>;

interface Action {
  busyKey: string;
  errorField?: ErrorField;
  /** Names the action when the failure has no words of its own. */
  fallback: string;
}

/** For what an action does: calls go to its space, even when another is selected meanwhile. */
interface ActionContext {
  spaceId: string;
  call: typeof rpc;
  /** False when its outcome no longer matters to what is on screen. */
  isCurrent: () => boolean;
}

/** Tells whether something newer has begun. */
function createTurns() {
  let turn = 0;
  return () => {
    turn += 1;
    const own = turn;
    return () => own === turn;
  };
}

/**
 * The integrations of the selected space. They are shown from the device first, and follow when
 * server, session or space change: nothing of the old ones may then appear.
 */
export function createIntegrationsState() {
  const store = createObservableStore<Integrations>({
    ...NO_DATA,
    plugins: [],
    marketplace: 'loading',
  });
  const change = (changes: Partial<Integrations>) =>
    store.update((state) => ({ ...state, ...changes }));
  /** Whose data is shown. */
  let scope: IntegrationsScope | undefined;
  /** From when the screen comes to the front until it leaves it. */
  let visit = new AbortController();
  const [beginReload, beginLoad, beginSideLoad] = [createTurns(), createTurns(), createTurns()];

  const hasMoved = () => scope !== undefined && !isIntegrationsScopeCurrent(scope);

  function clearStaleScope() {
    if (!hasMoved()) return;
    scope = undefined;
    beginLoad();
    beginSideLoad();
    change({ ...NO_DATA, busyKey: undefined });
  }

  /** Tells, after a wait, whether the same data of the same visit is still on screen. */
  function captureConnectionScope(signal: AbortSignal) {
    const own = scope;
    return () => !signal.aborted && own !== undefined && isIntegrationsScopeCurrent(own);
  }

  function adopt(next: IntegrationsScope) {
    const isSame = scope?.userId === next.userId && scope.spaceId === next.spaceId;
    if (scope && !isSame) change(NO_DATA);
    scope = next;
    const cached = isSame ? null : readIntegrationsCache(next);
    change({ spaceId: next.spaceId, ...(cached && { ...cached, loaded: true }) });
  }

  /** What the screen can do without: each part is shown as it comes. */
  function loadSideLists({ signal }: AbortController) {
    const isLatest = beginSideLoad();
    const show = (changes: Partial<Integrations>) => {
      if (isLatest() && !signal.aborted && !hasMoved()) change(changes);
    };
    rpc('mcp/servers/list').then(
      (servers) => show({ servers, serversError: undefined }),
      (failure) => show({ serversError: errorText(failure, t('Could not load MCP servers')) }),
    );
    rpc('capabilities/list').then(
      (installs) => show({ installs }),
      () => {},
    );
    loadMarketplace().then(
      ({ entries, unavailableRegistries }) =>
        show({ plugins: entries, marketplace: unavailableRegistries.length ? 'partial' : 'ready' }),
      () => show({ marketplace: 'partial' }),
    );
  }

  /** False when server, session or space moved meanwhile: then it has to begin anew. */
  async function loadOnce(current: AbortController): Promise<boolean> {
    const { signal } = current;
    let isLatest = () => true;
    clearStaleScope();
    try {
      const next = await integrationsCacheScope();
      if (signal.aborted) return true;
      if (!isIntegrationsScopeCurrent(next)) return false;
      adopt(next);
      isLatest = beginLoad();
      loadSideLists(current);
      change({ error: undefined });
      const catalog = await rpc('connections/catalog', {});
      const connections = await rpc('connections/list');
      if (signal.aborted) return true;
      if (hasMoved()) return false;
      if (isLatest()) applySnapshot({ catalog, connections });
      return true;
    } catch (failure) {
      if (signal.aborted || !isLatest()) return true;
      if (hasMoved()) return false;
      throw failure;
    }
  }

  function applySnapshot(snapshot: AppsSnapshot) {
    change({ ...snapshot, loaded: true });
    if (scope) writeIntegrationsCache(scope, snapshot);
  }

  /** Fails when the apps can't be loaded. */
  async function refresh(): Promise<void> {
    const current = visit;
    while (!current.signal.aborted && !(await loadOnce(current)));
  }

  /** Never fails: `error` tells. */
  async function retryRefresh(): Promise<void> {
    const { signal } = visit;
    const isLatest = beginReload();
    try {
      await refresh();
    } catch (failure) {
      if (!signal.aborted && isLatest() && !hasMoved())
        change({ error: errorText(failure, t('Could not load integrations')) });
    }
  }

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    change,
    refresh,
    retryRefresh,

    /** The screen is in front until the returned function is called. */
    enter(): () => void {
      const current = new AbortController();
      visit = current;
      clearStaleScope();
      persistedIntegrationsCacheScope().then((known) => {
        if (current.signal.aborted) return;
        if (known && isIntegrationsScopeCurrent(known)) adopt(known);
        void retryRefresh();
      });
      return () => current.abort();
    },

    /** Shows a change of one account at once. A list that was asked for earlier no longer counts. */
    updateAccount(account: Connection): void {
      beginLoad();
      applySnapshot(withAccount(store.getSnapshot(), account));
    },

    /** True once it is done, and still matters to what is on screen. */
    async act(
      { busyKey, errorField = 'error', fallback }: Action,
      task: (context: ActionContext) => Promise<void>,
    ): Promise<boolean> {
      const { signal } = visit;
      let isCurrent = () => !signal.aborted;
      change({ busyKey, [errorField]: undefined });
      try {
        // Before anything has loaded, the server has to say first which space it is.
        if (!scope) adopt(await integrationsCacheScope());
        const { spaceId } = scope!;
        isCurrent = captureConnectionScope(signal);
        await task({ spaceId, call: rpcIn(spaceId), isCurrent });
        return isCurrent();
      } catch (failure) {
        if (isCurrent()) change({ [errorField]: errorText(failure, fallback) });
        return false;
      } finally {
        if (store.getSnapshot().busyKey === busyKey) change({ busyKey: undefined });
      }
    },
  };
}
export type IntegrationsState = ReturnType<typeof createIntegrationsState>;
