import type { AppsSnapshot } from '@wemblix/client/integrations';
import * as v from 'valibot';

import { readText, writeText } from '../platform/deviceFiles';
import { type FilePath, fileName } from '../platform/filePath';
import type { IntegrationsScope } from '../server/verifiedScope';

// The apps that a space offers and the user's accounts in them, without any key: shown until the
// server has answered.

const cacheFile = ({ apiBase, userId, spaceId }: IntegrationsScope): FilePath => [
  'cache',
  'integrations-v1',
  fileName(apiBase),
  `user-${fileName(userId)}`,
  `${fileName(spaceId)}.json`,
];

const keyOf = ({ apiBase, userId, spaceId }: IntegrationsScope) =>
  JSON.stringify([apiBase, userId, spaceId]);

/** What the app relies on. A newer server may have told more, or something else. */
const CachedSchema = v.object({
  key: v.string(),
  catalog: v.array(v.object({ connectorId: v.string(), slug: v.string(), name: v.string() })),
  connections: v.array(v.object({ id: v.string() })),
});

/** Null when nothing whole is kept for this server, person and space. */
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

/** A write that was cut short reads as no cache. */
export function writeIntegrationsCache(scope: IntegrationsScope, snapshot: AppsSnapshot): void {
  try {
    writeText(cacheFile(scope), JSON.stringify({ key: keyOf(scope), ...snapshot }));
  } catch {
    // Then the next visit waits for the server.
  }
}
