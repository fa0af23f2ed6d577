import { errorText } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { useIsFocused } from 'expo-router';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { isServerReachable } from '../server/reachability';
import { isContextCurrent } from '../server/requestContext';
import { useServerReturn } from '../server/serverReturn';
import { captureRequestScope } from '../session/requestScope';

interface LoadState<Data> {
  /** What the last load that worked has brought; a later failure leaves it. */
  data?: Data;
  /** Why the last load failed, in the user's words. */
  error?: string;
  loading: boolean;
}

export interface SettingsLoad<Data> extends LoadState<Data> {
  /** Loads anew. It never fails: `error` tells. */
  reload: () => Promise<void>;
  /** Shows a change at once. An answer to what was asked before no longer counts. */
  change: (update: (data: Data) => Data) => void;
  /** Shows what the server has just told in answer to something else. */
  show: (data: Data) => void;
}

function createLoader<Data>(load: () => Promise<Data>) {
  const store = createObservableStore<LoadState<Data>>({ loading: false });
  let loads = 0;
  return {
    ...store,
    async reload(fallback?: string) {
      loads += 1;
      const number = loads;
      const session = captureRequestScope();
      const isWanted = () => number === loads && isContextCurrent(session);
      store.update((state) => ({ ...state, loading: true }));
      try {
        const data = await load();
        if (isWanted()) store.set({ data, loading: false });
      } catch (error) {
        if (isWanted())
          store.update(({ data }) => ({ data, error: errorText(error, fallback), loading: false }));
      }
    },
    change(update: (data: Data) => Data) {
      loads += 1;
      store.update(({ data }) => ({ data: data && update(data), loading: false }));
    },
    show(data: Data) {
      loads += 1;
      store.set({ data, loading: false });
    },
  };
}

/**
 * What a settings screen shows: loaded each time that the screen comes to the front, and when the
 * server is back. `load` of the first drawing stays; give the screen a key where it depends on more.
 */
export function useSettingsLoad<Data>(
  load: () => Promise<Data>,
  fallback?: string,
): SettingsLoad<Data> {
  const [loader] = useState(() => createLoader(load));
  const state = useSyncExternalStore(loader.subscribe, loader.getSnapshot);
  const isFocused = useIsFocused();
  useEffect(() => {
    // What is shown already can wait for the server.
    const isWanted = isServerReachable() || loader.getSnapshot().data === undefined;
    if (isFocused && isWanted) void loader.reload(fallback);
  }, [loader, isFocused, fallback]);
  const reload = () => loader.reload(fallback);
  useServerReturn(() => void reload());
  const { change, show } = loader;
  return { ...state, reload, change, show };
}
