import type { ModelCredential } from '@wemblix/schema/models';
import { isRetryableError } from '../server';
import { isSameProvider } from './modelIds';

interface NewConnectionOptions {
  provider: string;
  /** Asks the server for the connections that there are now. */
  list: () => Promise<readonly ModelCredential[]>;
}

/**
 * Makes at most one connection. The server may have made it though its answer never came: what has
 * arrived counts, and nothing is made again before the server was asked.
 */
export function createNewConnection({ provider, list }: NewConnectionOptions) {
  /** The connections before a call that may have made another; null when every answer is known. */
  let before: ReadonlySet<string> | null = null;

  /** The connection that an unanswered call has made. */
  const arrivedIn = (connections: readonly ModelCredential[]): ModelCredential | undefined => {
    const known = before;
    const arrived = known
      ? connections.find(
          (other) => isSameProvider(other.provider, provider) && !known.has(other.id),
        )
      : undefined;
    if (arrived) before = null;
    return arrived;
  };

  return {
    arrivedIn,
    /** Fails when it can't be known. */
    findArrived: async () => (before ? arrivedIn(await list()) : undefined),
    async make(
      known: readonly ModelCredential[],
      create: () => Promise<ModelCredential>,
    ): Promise<ModelCredential> {
      before ??= new Set(known.map(({ id }) => id));
      try {
        const connection = await create();
        before = null;
        return connection;
      } catch (error) {
        if (!isRetryableError(error)) {
          before = null;
          throw error;
        }
        const arrived = await list().then(arrivedIn, () => undefined);
        if (!arrived) throw error;
        return arrived;
      }
    },
  };
}
