import { type AppsSnapshot, withAccount } from '@wemblix/client/integrations';
import { captureSession, errorText } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type {
  CapabilityInstall,
  Connection,
  McpServer,
  PluginMarketplaceEntry,
} from '@wemblix/schema/integrations';

import { showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { rpcIn } from '../server/spaceCall';
import {
  type IntegrationsScope,
  integrationsCacheScope,
  isIntegrationsScopeCurrent,
  persistedIntegrationsCacheScope,
} from '../server/verifiedScope';
import { repeatIfUnseen } from '../ui/busyAction';
import { readIntegrationsCache, writeIntegrationsCache } from './integrationsCache';
import { loadMarketplace } from './marketplace';

export interface Integrations extends AppsSnapshot {
  /** Space of the data. */
  spaceId?: string;
  /** Whether apps have been loaded from cache or server. */
  loaded: boolean;
  /** MCP servers, including those of plugins. */
  servers: readonly McpServer[];
  /** Tool sources and plugins. */
  installs: readonly CapabilityInstall[];
  plugins: readonly PluginMarketplaceEntry[];
  /** "partial" if some registries are unavailable. */
  marketplace: 'loading' | 'ready' | 'partial';
  /** The MCP server that was just added and needs authorization. */
  newServerId?: string;
  /** Key of the running action, whose button is busy. There is only one at a time. */
  busyKey?: string;
  // Errors, each shown in its own place.
  error?: string;
  serversError?: string;
  addError?: string;
  removeError?: string;
}
type ErrorField = 'error' | 'serversError' | 'addError' | 'removeError';

/** Initial values of everything that belongs to a space. */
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
  /** Error text if the error has no user-facing message. */
  fallback: string;
  /** Leaving the screen cancels the action. Other actions continue, and show errors in an alert. */
  isCancelable?: boolean;
}

/**
 * Context of an action. Its requests use the space in which it began, even if another one is selected.
 */
interface ActionContext {
  spaceId: string;
  call: typeof rpc;
  /** False if the result is no longer relevant for the screen. */
  isCurrent: () => boolean;
}

/** Each call of the returned function starts a turn and returns a check whether it is the latest one. */
function createTurns() {
  let turn = 0;
  return () => {
    turn += 1;
    const own = turn;
    return () => own === turn;
  };
}

/**
 * Store for the integrations of the selected space. Shows cached data first. Resets when server,
 * session or space change, so that no data of the previous one is left.
 */
export function createIntegrationsState() {
  const store = createObservableStore<Integrations>({
    ...NO_DATA,
    plugins: [],
    marketplace: 'loading',
  });
  const change = (changes: Partial<Integrations>) =>
    store.update((state) => ({ ...state, ...changes }));
  /** Server, user and space of the current data. */
  let scope: IntegrationsScope | undefined;
  /** Aborted when the screen loses focus. */
  let visit = new AbortController();
  const [beginReload, beginLoad, beginSideLoad] = [createTurns(), createTurns(), createTurns()];

  const isStale = () => scope !== undefined && !isIntegrationsScopeCurrent(scope);

  function clearStaleScope() {
    if (!isStale()) return;
    scope = undefined;
    beginLoad();
    beginSideLoad();
    change({ ...NO_DATA, busyKey: undefined });
  }

  /** The returned function checks whether the same data is still on the focused screen. */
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

  /** Loads optional data. Each part is shown when it arrives. */
  function loadSideLists({ signal }: AbortController) {
    const isLatest = beginSideLoad();
    const show = (changes: Partial<Integrations>) => {
      if (isLatest() && !signal.aborted && !isStale()) change(changes);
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

  /**
   * Resolves to false if server, session or space have changed meanwhile: then it has to be repeated.
   */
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
      if (isStale()) return false;
      if (isLatest()) applySnapshot({ catalog, connections });
      return true;
    } catch (failure) {
      if (signal.aborted || !isLatest()) return true;
      if (isStale()) return false;
      throw failure;
    }
  }

  function applySnapshot(snapshot: AppsSnapshot) {
    change({ ...snapshot, loaded: true });
    if (scope) writeIntegrationsCache(scope, snapshot);
  }

  /** Never rejects: sets `error` instead. */
  async function retryRefresh(): Promise<void> {
    const current = visit;
    const { signal } = current;
    const isLatest = beginReload();
    try {
      while (!signal.aborted && !(await loadOnce(current)));
    } catch (failure) {
      if (!signal.aborted && isLatest() && !isStale())
        change({ error: errorText(failure, t('Could not load integrations')) });
    }
  }

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    change,
    retryRefresh,

    /** Call this when the screen gains focus, and the returned function when it loses it. */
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

    /** Shows the change of an account at once, and ignores pending responses. */
    updateAccount(account: Connection): void {
      beginLoad();
      applySnapshot(withAccount(store.getSnapshot(), account));
    },

    /** Resolves to true if the action succeeded and is still relevant for the screen. */
    async act(
      { busyKey, errorField = 'error', fallback, isCancelable }: Action,
      task: (context: ActionContext) => Promise<void>,
    ): Promise<boolean> {
      const { signal } = visit;
      const isSameSession = captureSession();
      let isCurrent = () => !signal.aborted;
      change({ busyKey, [errorField]: undefined });
      try {
        // If nothing has loaded yet, request the space first.
        if (!scope) adopt(await integrationsCacheScope());
        const { spaceId } = scope!;
        isCurrent = captureConnectionScope(signal);
        await task({ spaceId, call: rpcIn(spaceId), isCurrent });
        return isCurrent();
      } catch (failure) {
        if (isCurrent()) {
          const error = errorText(failure, fallback);
          change({ [errorField]: error });
          repeatIfUnseen(error);
        } else if (!isCancelable && isSameSession())
          void showAlert(fallback, errorText(failure, t('Try again.')));
        return false;
      } finally {
        if (store.getSnapshot().busyKey === busyKey) change({ busyKey: undefined });
      }
    },
  };
}
export type IntegrationsState = ReturnType<typeof createIntegrationsState>;
