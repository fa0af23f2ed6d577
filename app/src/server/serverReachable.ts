import { useSyncExternalStore } from 'react';

import { steadyReachable } from './reachability';

/** Whether the server answers, followed: what could not be loaded is asked for again once it does. */
export const useServerReachable = (): boolean =>
  useSyncExternalStore(steadyReachable.subscribe, steadyReachable.get);
