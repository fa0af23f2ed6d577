import { CancelledError, hashKey, type QueryKey, useQuery } from '@tanstack/react-query';
import { errorText, hasServerFailed, retryDelayMs } from '@wemblix/client/server';
import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent, useState } from 'react';

import { shownSpaceId } from '../session/spaceSelection';
import { fetchFresh, queryClient, spaceQueryKey } from './queryCache';
import { isServerReachable } from './reachability';
import { type Retriable, useServerReturn } from './serverReturn';

export interface ServerRead<Data> {
  /** Data of the last successful read, possibly from the cache. */
  data?: Data;
  /** Why the last read failed, in the user's words. */
  error?: string;
  /** The error itself, for screens that word it by its status. */
  cause?: unknown;
  loading: boolean;
  /** Refetches. Never rejects: `error` has the reason. */
  reload: () => Promise<void>;
  /** Updates the cached data. A read under way is restarted, since its response may predate this. */
  change: (update: (data: Data) => Data) => void;
  /** Replaces the cached data with what another response contained. */
  show: (data: Data) => void;
}

interface ReadOptions {
  /** The error text where the server gives none. */
  failure?: string;
  /** False while what the read depends on is still unknown. */
  enabled?: boolean;
  /**
   * False drops the data with the screen: for secrets, and for what an editor starts with, which must
   * be up to date.
   */
  isKept?: boolean;
  /** True skips the refetch of cached data on focus and when the server is back. */
  isStillNew?: () => boolean;
}

/**
 * Reads from the space in which the screen was opened, whichever is selected later. Cached data is
 * shown at once and refetched on focus and when the server is back. As in any query, `name` holds
 * everything that the response depends on: another name is another read.
 */
export function useServerRead<Data>(
  name: QueryKey,
  load: (call: { signal: AbortSignal }) => Promise<Data>,
  options?: ReadOptions,
): ServerRead<Data> {
  const [space] = useState(() => spaceQueryKey(shownSpaceId(), 'screen'));
  return useQueryRead({ queryKey: [...space, ...name], queryFn: load }, options);
}

interface ReadQuery<Data> {
  queryKey: QueryKey;
  queryFn(call: { signal: AbortSignal }): Promise<Data>;
}

/** The same for a query that is shared with others. */
export function useQueryRead<Data>(
  query: ReadQuery<Data>,
  { isKept = true, ...reading }: ReadOptions = {},
): ServerRead<Data> {
  const { queryKey } = query;
  const options = isKept ? query : { ...query, gcTime: 0 };
  const { data, isFetching } = useQuery({ ...options, enabled: false }, queryClient);
  const { error, cause, reload, forgetError } = useReading(
    { queryKey, data },
    () => fetchFresh(queryClient, options),
    reading,
  );
  const write = (update: (current?: Data) => Data | undefined) => {
    const isReading = queryClient.isFetching({ queryKey, exact: true }) > 0;
    void queryClient.cancelQueries({ queryKey, exact: true });
    queryClient.setQueryData<Data>(queryKey, update);
    forgetError();
    if (isReading) void reload();
  };
  return {
    data,
    error,
    cause,
    loading: isFetching,
    reload,
    change: (update) => write((current) => current && update(current)),
    show: (shown) => write(() => shown),
  };
}

const FIRST_RETRY_MS = 5000;
const LONGEST_RETRY_MS = 60_000;

interface Failure extends Retriable {
  text: string;
  cause: unknown;
  /** What the cache held then. */
  known: unknown;
}

/** A cache entry as it is rendered. */
interface ShownQuery {
  queryKey: QueryKey;
  data: unknown;
}

/**
 * Refetches a cache entry on focus and when the server is back. After a server error it retries with
 * an increasing delay.
 */
function useReading(
  { queryKey, data }: ShownQuery,
  read: () => Promise<unknown>,
  { failure, enabled = true, isStillNew }: Omit<ReadOptions, 'isKept'> = {},
) {
  const hash = hashKey(queryKey);
  const known = () => queryClient.getQueryData(queryKey);
  // By key: a read may end after another key has taken its place.
  const [failures, setFailures] = useState<Readonly<Record<string, Failure | undefined>>>({});
  const failed = enabled ? failures[hash] : undefined;
  const note = (failure?: Failure) =>
    setFailures((all) => (all[hash] === failure ? all : { ...all, [hash]: failure }));
  const reload = async (pause = FIRST_RETRY_MS) => {
    try {
      await read();
      note();
    } catch (error) {
      if (error instanceof CancelledError) return;
      const retryMs = hasServerFailed(error) ? retryDelayMs(error, pause) : undefined;
      note({ text: errorText(error, failure), cause: error, known: known(), retryMs });
    }
  };

  const isFocused = useIsFocused();
  const refresh = useEffectEvent((pause?: number) => {
    // Cached data can wait for the server to be back.
    const isWanted = known() === undefined || (!isStillNew?.() && isServerReachable());
    if (enabled && isWanted) void reload(pause);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another key is another read.
  useEffect(() => {
    if (isFocused) refresh();
  }, [isFocused, enabled, hash]);
  const nextPause = failed?.retryMs && Math.min(2 * failed.retryMs, LONGEST_RETRY_MS);
  useServerReturn(() => refresh(nextPause), failed);
  // Another screen may have read it since.
  const current = failed?.known === data ? failed : undefined;
  return {
    error: current?.text,
    cause: current?.cause,
    reload: () => reload(),
    forgetError: () => note(),
  };
}
