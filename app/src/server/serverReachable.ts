import { useSyncExternalStore } from 'react';

import { isServerReachable, subscribeServerReachable } from './reachability';

/** Whether the server answers, followed: what could not be loaded is asked for again once it does. */
export const useServerReachable = (): boolean =>
  useSyncExternalStore(subscribeServerReachable, isServerReachable);
