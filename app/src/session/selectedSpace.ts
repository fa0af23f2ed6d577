import { useSyncExternalStore } from 'react';

import { shownSpaceId, subscribeSelectedSpace } from './spaceSelection';

/** Returns the selected space and rerenders when it changes. */
export const useSelectedSpaceId = (): string | null =>
  useSyncExternalStore(subscribeSelectedSpace, shownSpaceId);
