import { CancelledError, hashKey, type QueryKey, useQuery } from '@tanstack/react-query';
import { errorText, hasServerFailed, isOfflineText, retryDelayMs } from '@wemblix/client/server';
import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';

import { useAppForeground } from '../platform/appForeground';
import { currentApiBase, subscribeApiBase } from '../session/serverAddress';
import { currentUserGeneration, subscribeSessionGeneration } from '../session/sessionToken';
import { shownSpaceId } from '../session/spaceSelection';
import { useAppReturn } from './appReturn';
import { fetchFresh, queryClient, spaceQueryKey } from './queryCache';
import { isServerReachable } from './reachability';
import { type Retriable, useServerReturn } from './serverReturn';

export interface ServerRead<Data> {
  /** The latest data, possibly from the cache. */
  data?: Data;
  /** Localized error of the last request, if it failed. */
  error?: string;
  /** The error itself, for screens whose text depends on the status. */
  cause?: unknown;
  loading: boolean;
  /** Refetches the data. Never rejects, but sets `error`. */
  reload: () => Promise<void>;
  /** Updates the cached data. Restarts a pending request, since its response may be outdated. */
  change: (update: (data: Data) => Data) => void;
  /** Replaces the cached data, for example with the response of another request. */
  show: (data: Data) => void;
}

interface ReadOptions {
  /** Error text if the server returns none. */
  failure?: string;
  /** False until the parameters of the request are known. */
  enabled?: boolean;
  /**
   * False removes the data from the cache when the screen closes: for secrets, and for editors, which
   * must not start with outdated data.
   */
  isKept?: boolean;
  /** If it returns true, cached data is refetched only by `reload`. */
  isStillNew?: () => boolean;
}

/** Query key of the space in which the screen was opened, even if another one is selected later. */
export function useOpenedSpaceKey(...key: QueryKey): QueryKey {
  const [space] = useState(() => spaceQueryKey(shownSpaceId()));
  return [...space, ...key];
}

/** Returns a query of the account, whose key changes with the server and the user. */
export function useAccountQuery<Query>(createQuery: () => Query): Query {
  'use no memo'; // `createQuery` reads both from outside of React.
  useSyncExternalStore(subscribeApiBase, currentApiBase);
  useSyncExternalStore(subscribeSessionGeneration, currentUserGeneration);
  return createQuery();
}

/**
 * Fetches data of the space in which the screen was opened. Returns cached data at once, and refetches
 * it on focus, when the app returns to the foreground, and when the server is reachable again. `key`
 * must contain everything else that the response depends on.
 */
export function useServerRead<Data>(
  key: QueryKey,
  load: (call: { signal: AbortSignal }) => Promise<Data>,
  options?: ReadOptions,
): ServerRead<Data> {
  const queryKey = useOpenedSpaceKey('screen', ...key);
  return useQueryRead({ queryKey, queryFn: load }, options);
}

interface ReadQuery<Data> {
  queryKey: QueryKey;
  queryFn(call: { signal: AbortSignal }): Promise<Data>;
}

/** Like `useServerRead`, for any query. */
export function useQueryRead<Data>(
  query: ReadQuery<Data>,
  { isKept = true, ...refetchOptions }: ReadOptions = {},
): ServerRead<Data> {
  const { queryKey } = query;
  const options = isKept ? query : { ...query, gcTime: 0 };
  const { data, isFetching } = useQuery({ ...options, enabled: false }, queryClient);
  const { error, cause, reload, clearError } = useRefetch(
    { queryKey, data },
    () => fetchFresh(queryClient, options),
    refetchOptions,
  );
  const write = (update: (current?: Data) => Data | undefined) => {
    const isPending = queryClient.isFetching({ queryKey, exact: true }) > 0;
    void queryClient.cancelQueries({ queryKey, exact: true });
    queryClient.setQueryData<Data>(queryKey, update);
    clearError();
    if (isPending) void reload();
  };
  return {
    data,
    error,
    cause,
    loading: isFetching,
    reload,
    change: (update) => write((current) => current && update(current)),
    show: (newData) => write(() => newData),
  };
}

const FIRST_RETRY_MS = 5000;
const MAX_RETRY_MS = 60_000;
/** After a return to the app, the network often needs a moment. */
export const SECOND_ATTEMPT_MS = 3000;

/**
 * Calls `retry` after a moment if `isNeeded`, while the screen is focused and the app is in the
 * foreground.
 */
export function useSecondAttempt(retry: () => unknown, isNeeded = false): void {
  const isFocused = useIsFocused();
  const isInForeground = useAppForeground();
  const isWaiting = isNeeded && isFocused && isInForeground;
  const tryAgain = useEffectEvent(() => void retry());
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => tryAgain(), SECOND_ATTEMPT_MS);
    return () => clearTimeout(timer);
  }, [isWaiting]);
}

interface Failure extends Retriable {
  text: string;
  cause: unknown;
  /** The cached data at the time of the error. */
  cached: unknown;
  /** Hides the error until a second attempt has failed, too. */
  isTentative: boolean;
}

interface RefetchTrigger {
  /** Delay before the next retry after a server error. */
  delayMs?: number;
  isReachable?: boolean;
}

interface RenderedQuery {
  queryKey: QueryKey;
  data: unknown;
}

/**
 * Refetches a query on focus, when the app returns to the foreground, and when the server is reachable
 * again. Retries server errors with an increasing delay.
 */
function useRefetch(
  { queryKey, data }: RenderedQuery,
  refetch: () => Promise<unknown>,
  { failure, enabled = true, isStillNew }: Omit<ReadOptions, 'isKept'> = {},
) {
  const hash = hashKey(queryKey);
  const cachedData = () => queryClient.getQueryData(queryKey);
  // By key, since a request may fail after the key has changed.
  const [failures, setFailures] = useState<Readonly<Record<string, Failure | undefined>>>({});
  const failed = enabled ? failures[hash] : undefined;
  const setFailure = (update: (previous?: Failure) => Failure | undefined) =>
    setFailures((all) => {
      const failure = update(all[hash]);
      return all[hash] === failure ? all : { ...all, [hash]: failure };
    });
  const clearError = () => setFailure(() => undefined);
  const reload = async ({ delayMs = FIRST_RETRY_MS, isAutomatic = false } = {}) => {
    try {
      await refetch();
      clearError();
    } catch (error) {
      if (error instanceof CancelledError) return;
      const text = errorText(error, failure);
      const cached = cachedData();
      const retryMs = hasServerFailed(error) ? retryDelayMs(error, delayMs) : undefined;
      // A gateway that responds may ask for a longer delay.
      const isNetworkError = isOfflineText(text) && retryMs === undefined;
      const mayRecover = isAutomatic && cached !== undefined && isNetworkError;
      setFailure((previous) => {
        // An error that is already shown stays.
        const isShown = previous?.cached === cached && !previous?.isTentative;
        return { text, cause: error, cached, retryMs, isTentative: mayRecover && !isShown };
      });
    }
  };

  const isFocused = useIsFocused();
  const refetchIfStale = useEffectEvent(
    ({ delayMs, isReachable = isServerReachable() }: RefetchTrigger = {}) => {
      // If the server is unreachable, cached data is refetched later.
      const isStale = cachedData() === undefined || (!isStillNew?.() && isReachable);
      if (enabled && isStale) void reload({ delayMs, isAutomatic: true });
    },
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each key needs its own request
  useEffect(() => {
    if (isFocused) refetchIfStale();
  }, [isFocused, enabled, hash]);
  useAppReturn(() => {
    // The first request isn't restarted, since it may be a long download.
    const isFirstPending = !failed && cachedData() === undefined;
    // The connection may have been lost only while the app was in the background.
    if (!isFirstPending) refetchIfStale({ isReachable: true });
  });
  useSecondAttempt(() => reload(), failed?.isTentative);
  const nextDelayMs = failed?.retryMs && Math.min(2 * failed.retryMs, MAX_RETRY_MS);
  useServerReturn(() => refetchIfStale({ delayMs: nextDelayMs }), failed);
  // Another screen may have fetched the data since the error.
  const current = failed?.cached === data && !failed?.isTentative ? failed : undefined;
  return {
    error: current?.text,
    cause: current?.cause,
    reload: () => reload(),
    clearError,
  };
}
