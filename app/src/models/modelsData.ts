import { useQuery } from '@tanstack/react-query';
import { t } from '@wemblix/i18n';
import type { Bot } from '@wemblix/schema/bots';
import type { ProcedureName } from '@wemblix/schema/contract';
import type { ModelCatalogEntry, ModelCredential } from '@wemblix/schema/models';
import { useRef, useState } from 'react';

import { fetchFresh, queryClient, type RpcQuery, rpcQuery } from '../server/queryCache';
import { useReading } from '../server/serverRead';

// The same nothing each time, or whatever follows it would begin anew with every drawing.
const NO_MODELS: readonly ModelCatalogEntry[] = [];
const NO_CONNECTIONS: readonly ModelCredential[] = [];
const NO_BOTS: readonly Bot[] = [];

const readsOf = (spaceId?: string) => ({
  me: rpcQuery('me', {}, spaceId),
  catalog: rpcQuery('models/list', {}, spaceId),
  credentials: rpcQuery('models/credentials', {}, spaceId),
  bots: rpcQuery('bots/list', {}, spaceId),
});

/** What the groups of the models screen share. */
export function useModelsData(spaceId: string | undefined, isStillNew: () => boolean) {
  const [reads] = useState(() => readsOf(spaceId));
  const hasLoaded = useRef(false);
  const { data: me } = useQuery({ ...reads.me, enabled: false }, queryClient);
  const { data: catalog = NO_MODELS } = useQuery({ ...reads.catalog, enabled: false }, queryClient);
  const { data: credentials = NO_CONNECTIONS } = useQuery(
    { ...reads.credentials, enabled: false },
    queryClient,
  );
  const { data: bots = NO_BOTS } = useQuery({ ...reads.bots, enabled: false }, queryClient);

  const readAll = () => {
    const reuse = !hasLoaded.current;
    hasLoaded.current = true;
    const read = <Name extends ProcedureName>(query: RpcQuery<Name>) =>
      fetchFresh(queryClient, query, { reuse });
    // The models can be set without the bots.
    const botsRead = read(reads.bots).catch(() => {});
    return Promise.all([read(reads.me), read(reads.catalog), read(reads.credentials), botsRead]);
  };
  const { error, reload } = useReading({ queryKey: reads.me.queryKey, data: me }, readAll, {
    failure: t('Could not load model settings'),
    isStillNew,
  });
  return { me, catalog, credentials, bots, error, reload };
}
