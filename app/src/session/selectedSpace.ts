import { useSyncExternalStore } from 'react';

import { shownSpaceId, subscribeSelectedSpace } from './spaceSelection';

/** The selected space, followed: whoever changes it, the component is drawn anew. */
export const useSelectedSpaceId = (): string | null =>
  useSyncExternalStore(subscribeSelectedSpace, shownSpaceId);
