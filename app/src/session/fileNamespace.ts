import { createSerialQueue } from '@wemblix/client/state';

import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { optionalNativeModule } from '../platform/nativeModule';
import { deleteStored, readStored, writeStored } from '../platform/secureStore';

// Saved chats, unsent messages and previews lie in a folder of their session, named at random. A new
// session gets a new name, and so never finds the files of the one before; a new token of the same
// person takes the name over. The record that ties the name to a token also tells which token that
// one replaced: so the next start learns of a replacement that was cut short.

const NAMESPACE_RECORD = 'wemblet.artifact-cache-session';

interface CacheSession {
  /** Empty once the session is over. */
  token: string;
  namespace: string;
  /** The token that this one replaced. */
  previous?: string;
}

/** Absent until the first use in this run. */
let session: CacheSession | undefined;
/** The device holds the record of `session`. */
let isKept = false;
/** Its token has just replaced another one, whose record the device may still hold. */
let isReplacing = false;
/** Raised when a session ends or its token is replaced: what began before must not revive it. */
let changes = 0;
const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

const newSession = (token: string): CacheSession => ({
  token,
  namespace: `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`,
});

const sessionChanged = () => new Error('Artifact session changed');

/** The name of the folder for a session's files. Fails when that session is over. */
export function artifactCacheSession(token: string): Promise<string> {
  const change = changes;
  return inTurn(async () => {
    if (!token || changes !== change) throw sessionChanged();
    const known = session ?? (await readSession());
    if (changes !== change || session?.previous === token) throw sessionChanged();
    // A record read from the device stands as it is: to write it again could only lose the folder.
    if (known?.token === token && (!session || isKept || isReplacing)) {
      isKept ||= !session;
      session = known;
      return known.namespace;
    }

    const current = known?.token === token ? known : newSession(token);
    const written = await writeSession(current).then(
      () => true,
      () => false,
    );
    if (changes !== change) throw sessionChanged();
    session = current;
    isKept = written;
    return current.namespace;
  });
}

/** Resolves when no later session can find the files of this one; never fails. */
export async function invalidateArtifactCacheSession(): Promise<void> {
  changes += 1;
  const ended = newSession('');
  session = ended;
  isKept = false;
  isReplacing = false;
  await inTurn(() => deleteOrEmpty(NAMESPACE_RECORD, JSON.stringify(ended)));
}

/** Hands the files of a session over to the token that replaces its own. */
export function rotateArtifactCacheSession(previousToken: string, token: string): Promise<void> {
  const isOther = previousToken !== token;
  if (isOther) changes += 1;
  const change = changes;
  return inTurn(async () => {
    const known = session ?? (await readSession());
    if (changes !== change) throw sessionChanged();
    const replaced = known?.token === previousToken ? known : undefined;
    session = {
      token,
      namespace: (replaced ?? newSession(token)).namespace,
      previous: isOther ? previousToken : replaced?.previous,
    };
    isKept = false;
    isReplacing = true;
    await writeSession(session);
    if (changes !== change) return;
    isKept = true;
    isReplacing = false;
  });
}

/** The token that replaced the given one, if the device got as far as noting that. */
export async function rotatedArtifactCacheToken(token: string): Promise<string | null> {
  const stored = await readSession();
  return stored?.previous === token ? stored.token : null;
}

const writeSession = (entry: CacheSession): Promise<void> =>
  writeStored(NAMESPACE_RECORD, JSON.stringify(entry));

/** Null for a record that is no session's. Fails when it can't be read. */
async function readSession(): Promise<CacheSession | null> {
  const text = await readStored(NAMESPACE_RECORD);
  try {
    const { token, namespace, previous } = Object(JSON.parse(text || 'null'));
    const isWhole = typeof token === 'string' && token && /^[a-z\d]+-[a-z\d]+$/.test(namespace);
    if (!isWhole) return null;
    return { token, namespace, previous: typeof previous === 'string' ? previous : undefined };
  } catch {
    return null;
  }
}

/** What the device's network layer has kept of earlier replies. */
export const clearNetworkCache = (): void =>
  optionalNativeModule<{ clear(): void }>('WembletNetworkCache')?.clear();

/** Somebody has signed in on this device before: sign-in is shown first, not sign-up. */
const SIGNED_IN_BEFORE_KEY = 'wemblet.signed-in-before';

export const hasSignedInBefore = (): Promise<boolean> =>
  readStored(SIGNED_IN_BEFORE_KEY).then(
    (mark) => mark === '1',
    () => false,
  );

export const rememberSignedIn = (): Promise<void> =>
  writeStored(SIGNED_IN_BEFORE_KEY, '1').catch(() => {});

export const forgetSignedIn = (): Promise<void> =>
  deleteStored(SIGNED_IN_BEFORE_KEY).catch(() => {});
