import { useSyncExternalStore } from 'react';

import { steadyReachable } from './reachability';

/** Rerenders when the throttled reachability of the server changes. */
export const useServerReachable = (): boolean =>
  useSyncExternalStore(steadyReachable.subscribe, steadyReachable.get);
