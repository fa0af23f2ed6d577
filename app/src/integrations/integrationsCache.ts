import type { AppsSnapshot } from '@wemblix/client/integrations';
import * as v from 'valibot';

import { readText, writeText } from '../platform/deviceFiles';
import { type FilePath, fileName } from '../platform/filePath';
import type { IntegrationsScope } from '../server/verifiedScope';

// Caches the apps of a space and the user's accounts, without credentials, until the server responds.

const cacheFile = ({ apiBase, userId, spaceId }: IntegrationsScope): FilePath => [
  'cache',
  'integrations-v1',
  fileName(apiBase),
  `user-${fileName(userId)}`,
  `${fileName(spaceId)}.json`,
];

const keyOf = ({ apiBase, userId, spaceId }: IntegrationsScope) =>
  JSON.stringify([apiBase, userId, spaceId]);

/** The fields that the app relies on. Newer servers may send more or other fields. */
const CachedSchema = v.object({
  key: v.string(),
  catalog: v.array(v.object({ connectorId: v.string(), slug: v.string(), name: v.string() })),
  connections: v.array(v.object({ id: v.string() })),
});

/** Returns null if there is no valid cache for this server, user and space. */
export function readIntegrationsCache(scope: IntegrationsScope): AppsSnapshot | null {
  try {
    const cached = JSON.parse(readText(cacheFile(scope)) ?? '');
    if (!v.is(CachedSchema, cached) || cached.key !== keyOf(scope)) return null;
    const { catalog, connections } = cached as unknown as AppsSnapshot;
    return { catalog, connections };
  } catch {
    return null;
  }
}

/** An interrupted write counts as no cache. */
export function writeIntegrationsCache(scope: IntegrationsScope, snapshot: AppsSnapshot): void {
  try {
    writeText(cacheFile(scope), JSON.stringify({ key: keyOf(scope), ...snapshot }));
  } catch {
    // The next visit has to wait for the server.
  }
}
