import { t } from '@wemblix/i18n';

import { useServerRead } from '../server/serverRead';
import { rpcIn } from '../server/spaceCall';

// A constant, because a new object would rerun dependent effects in every render.
const NOTHING = { me: undefined, catalog: [], connections: [] };

/** Returns the models and connections of a space. They are empty until all of them have loaded. */
export function useModelsData(spaceId: string | null, isStillNew?: () => boolean) {
  const { data, error, reload } = useServerRead(
    ['models', spaceId],
    async () => {
      const call = rpcIn(spaceId);
      const [me, catalog, connections] = await Promise.all([
        call('me'),
        call('models/list'),
        call('models/credentials'),
      ]);
      return { me, catalog, connections };
    },
    { failure: t('Could not load model settings'), isStillNew },
  );
  return { ...(data ?? NOTHING), error, reload };
}
