import type { AppsSnapshot } from '@wemblix/client/integrations';
import { ConnectionCatalogItemSchema, ConnectionSchema } from '@wemblix/schema/integrations';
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

/** Null when nothing whole is kept for this server, person and space. */
export function readIntegrationsCache(scope: IntegrationsScope): AppsSnapshot | null {
  const CachedSchema = v.object({
    key: v.literal(keyOf(scope)),
    catalog: v.array(ConnectionCatalogItemSchema),
    connections: v.array(ConnectionSchema),
  });
  try {
    const text = readText(cacheFile(scope));
    if (text === null) return null;
    const { catalog, connections } = v.parse(CachedSchema, JSON.parse(text));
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
