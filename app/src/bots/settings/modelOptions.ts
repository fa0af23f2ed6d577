/*
 * Loads the account, the model catalog and the connections of a space, and offers them to
 * components as one object. `useModelOptions` starts the read and fills in empty lists until data
 * arrives, so callers can render without checking for undefined.
 */
import type { BotModelOptions } from '@wemblix/client/bots';
import { t } from '@wemblix/i18n';
import type { ProcedureName } from '@wemblix/schema/contract';

import { fetchFresh, queryClient, type RpcQuery, rpcQuery } from '../../server/queryCache';
import { useServerRead } from '../../server/serverRead';
import type { LoadedModelOptions } from './botEdits';

interface ReadOptions {
  /** Takes what has been read a moment ago. */
  reuse?: boolean;
}

async function readModelOptions(
  space: string | null,
  { reuse }: ReadOptions,
): Promise<BotModelOptions> {
  const spaceId = space ?? undefined;
  // With `reuse`, an answer may come from the query cache; otherwise `fetchFresh` is used for all
  // three queries.
  const read = <Name extends ProcedureName>(query: RpcQuery<Name>) =>
    reuse ? queryClient.fetchQuery(query) : fetchFresh(queryClient, query);
  const [me, catalog, connections] = await Promise.all([
    read(rpcQuery('me', undefined, spaceId)),
    read(rpcQuery('models/list', undefined, spaceId)),
    read(rpcQuery('models/credentials', undefined, spaceId)),
  ]);
  return { me, catalog, connections };
}

const NOTHING: BotModelOptions = { catalog: [], connections: [] };

/** What the bots of a space can choose their model from; nothing until it is loaded. */
export function useModelOptions(
  spaceId: string | null,
  read: ReadOptions = {},
): { options: LoadedModelOptions; error?: string } {
  // After an error `isLoaded` is false even if data is present, so callers must check it before
  // treating an empty list as final.
  const { data, error } = useServerRead(
    ['modelOptions', spaceId],
    () => readModelOptions(spaceId, read),
    { failure: t('Could not load model settings') },
  );
  return { options: { ...(data ?? NOTHING), isLoaded: data !== undefined && !error }, error };
}
