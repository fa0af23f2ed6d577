import { t } from '@wemblix/i18n';

import { useServerRead } from '../server/serverRead';
import { rpcIn } from '../server/spaceCall';

// The same nothing each time, or whatever follows it would begin anew with every drawing.
const NOTHING = { me: undefined, catalog: [], connections: [] };

/** What the bots of a space can choose their models from: nothing, or all of it. */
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
