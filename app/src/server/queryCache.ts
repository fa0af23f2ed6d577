import { CancelledError, hashKey, QueryClient, type QueryKey } from '@tanstack/react-query';
import { t } from '@wemblix/i18n';
import type { ProcedureInput, ProcedureName, ProcedureReply } from '@wemblix/schema/contract';

import { currentApiBase } from '../session/serverAddress';
import { currentSessionGeneration, sessionReady } from '../session/sessionToken';
import { selectedSpaceId } from '../session/spaceSelection';
import { type CallArguments, type RpcOptions, rpc } from './procedureCall';
import { captureApiRequestContext } from './requestContext';

/** What screens have read from the server. Each key begins with whose data it is. */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 30_000,
      gcTime: 1_800_000,
      refetchOnWindowFocus: false,
      retry: false,
      // Fail while offline, like any call; the default waits without a word.
      networkMode: 'always',
      // Sharing rebuilds records, and would lose the names that lie hidden beside those on display.
      structuralSharing: false,
    },
  },
});

interface RpcQuery<Name extends ProcedureName> {
  queryKey: QueryKey;
  queryFn(call: { signal: AbortSignal }): Promise<ProcedureReply<Name>>;
}

const accountScope = () => [`server:${currentApiBase()}`, `session:${currentSessionGeneration()}`];
const spaceScope = (spaceId = selectedSpaceId() ?? '') => [...accountScope(), `space:${spaceId}`];

/** The key of something that is the same in every space of the account. */
export const accountQueryKey = (name: string): QueryKey => [...accountScope(), name];

/** The key of something that belongs to a space; null for the server's own choice. */
export const spaceQueryKey = (spaceId: string | null, ...name: QueryKey): QueryKey => [
  ...spaceScope(spaceId ?? ''),
  ...name,
];

/** A read of a space, by default of the selected one. */
export const rpcQuery = <Name extends ProcedureName>(
  procedure: Name,
  ...[input, spaceId]: CallArguments<Name, string>
): RpcQuery<Name> => scopedQuery(() => spaceScope(spaceId), procedure, input, spaceId);

/** A read that is the same in every space of the account. */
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
  // A screen may hold on to a query of another session, whose data must not come under its key.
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

export const clearQueries = (): void => queryClient.clear();

export function removeSpaceQueries(spaceIds: readonly string[]): void {
  const spaces = new Set(spaceIds.map((spaceId) => `space:${spaceId}`));
  queryClient.removeQueries({ predicate: ({ queryKey }) => spaces.has(String(queryKey[2])) });
}

/** The newest forced read of each key. */
const freshReads = new Map<string, Promise<unknown>>();

/**
 * Reads anew whatever is cached. It overtakes a read under way, whose caller then gets the newer data
 * as well; with `reuse` it joins that read instead.
 */
export async function fetchFresh<Data>(
  client: QueryClient,
  description: { queryKey: QueryKey; queryFn(call: { signal: AbortSignal }): Promise<Data> },
  { reuse = false } = {},
): Promise<Data> {
  const { queryKey } = description;
  // Zero would do, but for a clock that was set back since the last read.
  const staleTime = Number.NEGATIVE_INFINITY;
  const read = () => client.fetchQuery({ ...description, staleTime });
  if (reuse) return read();

  const hash = hashKey(queryKey);
  const fresh = client.cancelQueries({ queryKey, exact: true }).then(read);
  freshReads.set(hash, fresh);
  const newer = () => {
    const newest = freshReads.get(hash) as Promise<Data> | undefined;
    return newest === fresh ? undefined : newest;
  };
  try {
    // Cancelled, a read with cached data gives that data back as if it were new.
    const data = await fresh;
    return await (newer() ?? data);
  } catch (error) {
    const newest = error instanceof CancelledError && newer();
    if (!newest) throw error;
    return await newest;
  } finally {
    if (freshReads.get(hash) === fresh) freshReads.delete(hash);
  }
}

/** Puts into the cache what the server has just confirmed; a read under way would overwrite it. */
export async function writeSaved<Data>(
  client: QueryClient,
  queryKey: QueryKey,
  updater: (current: Data | undefined) => Data,
): Promise<void> {
  await client.cancelQueries({ queryKey, exact: true });
  client.setQueryData<Data>(queryKey, updater);
}
