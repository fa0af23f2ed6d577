import {
  CancelledError,
  hashKey,
  type Query,
  QueryClient,
  type QueryKey,
} from '@tanstack/react-query';
import { t } from '@wemblix/i18n';
import type { ProcedureInput, ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

import { currentApiBase } from '../session/serverAddress';
import { currentUserGeneration, sessionReady } from '../session/sessionToken';
import { selectedSpaceId } from '../session/spaceSelection';
import { type CallArguments, type RpcOptions, rpc } from './procedureCall';
import { captureApiRequestContext } from './requestContext';

/** Cached responses. Each key starts with the server, the user's session and, if any, the space. */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 30_000,
      gcTime: 1_800_000,
      refetchOnWindowFocus: false,
      retry: false,
      // Fail while offline like any other request; by default, queries pause silently.
      networkMode: 'always',
      // Structural sharing copies records without the hidden original names (see `identitySource`).
      structuralSharing: false,
    },
  },
});

interface RpcQuery<Name extends ProcedureName> {
  queryKey: QueryKey;
  queryFn(call: { signal: AbortSignal }): Promise<ProcedureReply<Name>>;
}

const accountScope = () => [`server:${currentApiBase()}`, `session:${currentUserGeneration()}`];
const spaceScope = (spaceId = selectedSpaceId() ?? '') => [...accountScope(), `space:${spaceId}`];

/** Key of data that is the same in all spaces of the account. */
export const accountQueryKey = (name: string): QueryKey => [...accountScope(), name];

/** Key of data that belongs to a space; null for the server's default. */
export const spaceQueryKey = (spaceId: string | null, ...name: QueryKey): QueryKey => [
  ...spaceScope(spaceId ?? ''),
  ...name,
];

/** Query for a space, by default the selected one. */
export const rpcQuery = <Name extends ProcedureName>(
  procedure: Name,
  ...[input, spaceId]: CallArguments<Name, string>
): RpcQuery<Name> => scopedQuery(() => spaceScope(spaceId), procedure, input, spaceId);

/** Query for data that is the same in all spaces of the account. */
export const accountRpcQuery = <Name extends ProcedureName>(
  procedure: Name,
  ...[input]: CallArguments<Name, never>
): RpcQuery<Name> => scopedQuery(accountScope, procedure, input);

function scopedQuery<Name extends ProcedureName>(
  scopeNow: () => string[],
  procedure: Name,
  input: ProcedureInput<Name> | undefined,
  spaceId?: string,
): RpcQuery<Name> {
  const scope = scopeNow();
  // A screen may keep a query of another user. The response must not be cached under its key.
  const requireSameScope = () => {
    if (scopeNow().join('\n') !== scope.join('\n'))
      throw new Error(t('Something went wrong. Try again.'));
  };
  return {
    queryKey: [...scope, procedure, input ?? {}],
    async queryFn({ signal }) {
      await sessionReady();
      requireSameScope();
      const requestContext = await captureApiRequestContext(spaceId);
      const last = [input, { signal, requestContext }] as CallArguments<Name, RpcOptions>;
      const reply = await rpc(procedure, ...last);
      requireSameScope();
      return reply;
    },
  };
}

const isUnused = (query: Query): boolean => query.getObserversCount() === 0;

export const clearQueries = (): void => queryClient.clear();

/**
 * Called when the user gets a new token. Keeps only what open screens show, and refetches it, since
 * the server may have rejected pending requests with the old token.
 */
export function renewQueries(): void {
  queryClient.removeQueries({ predicate: isUnused });
  // Without data, a refetch would wait for the pending request instead of replacing it.
  void queryClient.resetQueries({
    type: 'active',
    predicate: ({ state }) => state.data === undefined,
  });
  void queryClient.invalidateQueries();
}

/** Keeps what open screens show: without its record, an editor would lose unsaved changes. */
export function removeSpaceQueries(spaceIds: readonly string[]): void {
  const spaces = new Set(spaceIds.map((spaceId) => `space:${spaceId}`));
  queryClient.removeQueries({
    predicate: (query) => isUnused(query) && spaces.has(String(query.queryKey[2])),
  });
}

/** The latest forced read of each key. */
const freshReads = new Map<string, Promise<unknown>>();

/**
 * Fetches data even if it is cached. Replaces a pending request, whose caller then gets the newer
 * data, too. With `reuse`, joins the pending request instead.
 */
export async function fetchFresh<Data>(
  client: QueryClient,
  description: { queryKey: QueryKey; queryFn(call: { signal: AbortSignal }): Promise<Data> },
  { reuse = false } = {},
): Promise<Data> {
  const { queryKey } = description;
  // Zero isn't enough if the clock was set back since the last read.
  const staleTime = Number.NEGATIVE_INFINITY;
  const read = () => client.fetchQuery({ ...description, staleTime });
  if (reuse) return read();

  const hash = hashKey(queryKey);
  const fresh = client.cancelQueries({ queryKey, exact: true }).then(read);
  const newer = () => {
    const newest = freshReads.get(hash) as Promise<Data> | undefined;
    return newest === result ? undefined : newest;
  };
  async function newestData(): Promise<Data> {
    try {
      // If a read with cached data is canceled, it resolves to the old data.
      const data = await fresh;
      return await (newer() ?? data);
    } catch (error) {
      const newest = error instanceof CancelledError && newer();
      if (!newest) throw error;
      return await newest;
    } finally {
      if (freshReads.get(hash) === result) freshReads.delete(hash);
    }
  }
  const result = newestData();
  freshReads.set(hash, result);
  return result;
}

/** Writes confirmed data to the cache. Cancels a pending request, which would overwrite it. */
export async function writeSaved<Data>(
  client: QueryClient,
  queryKey: QueryKey,
  updater: (current: Data | undefined) => Data,
): Promise<void> {
  await client.cancelQueries({ queryKey, exact: true });
  client.setQueryData<Data>(queryKey, updater);
}
