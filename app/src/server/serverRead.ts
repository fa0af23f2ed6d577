import { CancelledError, type QueryKey, useQuery } from '@tanstack/react-query';
import { errorText, hasServerFailed, retryDelayMs } from '@wemblix/client/server';
import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent, useState } from 'react';

import { shownSpaceId } from '../session/spaceSelection';
import { fetchFresh, queryClient, spaceQueryKey } from './queryCache';
import { isServerReachable } from './reachability';
import { type Retriable, useServerReturn } from './serverReturn';

export interface ServerRead<Data> {
  /** What the last read that worked has brought, be it for an earlier screen. */
  data?: Data;
  /** Why the last read failed, in the user's words. */
  error?: string;
  loading: boolean;
  /** Reads anew. It never fails: `error` tells. */
  reload: () => Promise<void>;
  /** Shows a change at once. An answer to what was asked before no longer counts. */
  change: (update: (data: Data) => Data) => void;
  /** Shows what the server has just told in answer to something else. */
  show: (data: Data) => void;
}

interface ReadOptions {
  /** What to say when the server does not tell why it failed. */
  failure?: string;
  /**
   * False: forgotten with the screen. For secrets, and for what an editor begins with, which must be
   * as the server has it now.
   */
  isKept?: boolean;
  /** Tells, as the screen comes to the front, that what is known can't have changed meanwhile. */
  isStillNew?: () => boolean;
}

/**
 * What a screen shows of the space in which it was opened. What is known stands there at once; it is
 * read anew each time that the screen comes to the front, and when the server is back. `name` tells it
 * from all else that is read of a space; `load` of the first drawing stays. Give the screen a key where
 * they depend on more.
 */
export function useServerRead<Data>(
  name: QueryKey,
  load: () => Promise<Data>,
  options?: ReadOptions,
): ServerRead<Data> {
  const [query] = useState(() => ({
    queryKey: spaceQueryKey(shownSpaceId(), 'screen', ...name),
    queryFn: load,
  }));
  return useQueryRead(query, options);
}

interface ReadQuery<Data> {
  queryKey: QueryKey;
  queryFn(call: { signal: AbortSignal }): Promise<Data>;
}

/** The same for a query that others read, too. It must be the same one in each drawing. */
export function useQueryRead<Data>(
  query: ReadQuery<Data>,
  { isKept = true, ...reading }: ReadOptions = {},
): ServerRead<Data> {
  const { queryKey } = query;
  const options = isKept ? query : { ...query, gcTime: 0 };
  const { data, isFetching } = useQuery({ ...options, enabled: false }, queryClient);
  const { error, reload, forgetError } = useReading(
    { queryKey, data },
    () => fetchFresh(queryClient, options),
    reading,
  );
  const [{ change, show }] = useState(() => {
    const write = (update: (current?: Data) => Data | undefined) => {
      void queryClient.cancelQueries({ queryKey, exact: true });
      queryClient.setQueryData<Data>(queryKey, update);
      forgetError();
    };
    return {
      change: (update: (data: Data) => Data) => write((current) => current && update(current)),
      show: (data: Data) => write(() => data),
    };
  });
  return { data, error, loading: isFetching, reload, change, show };
}

const FIRST_RETRY_MS = 5000;
const LONGEST_RETRY_MS = 60_000;

interface Failure extends Retriable {
  text: string;
  /** What the cache held then. */
  known: unknown;
}

/** What the cache holds under a key, as it is drawn. */
interface ShownQuery {
  queryKey: QueryKey;
  data: unknown;
}

/**
 * Reads what the cache holds under the key each time that the screen comes to the front, and when the
 * server is back. Where the server itself has failed, it is asked again after ever longer pauses.
 */
export function useReading(
  { queryKey, data }: ShownQuery,
  read: () => Promise<unknown>,
  { failure, isStillNew }: Omit<ReadOptions, 'isKept'> = {},
) {
  const known = () => queryClient.getQueryData(queryKey);
  const [failed, setFailed] = useState<Failure>();
  const reload = async (pause = FIRST_RETRY_MS) => {
    try {
      await read();
      setFailed(undefined);
    } catch (error) {
      if (error instanceof CancelledError) return;
      const retryMs = hasServerFailed(error) ? retryDelayMs(error, pause) : undefined;
      setFailed({ text: errorText(error, failure), known: known(), retryMs });
    }
  };

  const isFocused = useIsFocused();
  const readInFront = useEffectEvent(() => {
    // What is shown already can wait for the server.
    if (known() === undefined || (!isStillNew?.() && isServerReachable())) void reload();
  });
  useEffect(() => {
    if (isFocused) readInFront();
  }, [isFocused]);
  const nextPause = failed?.retryMs && Math.min(2 * failed.retryMs, LONGEST_RETRY_MS);
  useServerReturn(() => void reload(nextPause), failed);
  return {
    // Somebody else may have read it since.
    error: failed?.known === data ? failed?.text : undefined,
    reload: () => reload(),
    forgetError: () => setFailed(undefined),
  };
}
