import { createSerialQueue } from '@wemblix/client/state';

import { deleteOrEmpty } from '../platform/deleteOrEmpty';
import { optionalNativeModule } from '../platform/nativeModule';
import { deleteStored, readStored, writeStored } from '../platform/secureStore';

// Saved chats, unsent messages and previews are stored in a folder per session, with a random name.
// A new session gets a new name and never finds the files of the previous one; when the token of a
// session is rotated, the name stays. The record that maps the token to the name also contains the
// previous token, so that the next start can complete an interrupted rotation.

const NAMESPACE_RECORD = 'wemblet.artifact-cache-session';

interface CacheSession {
  /** Empty once the session has ended. */
  token: string;
  namespace: string;
  /** The token before the rotation. */
  previous?: string;
}

/** Undefined until the first use in this run. */
let session: CacheSession | undefined;
/** Whether the record of `session` is stored. */
let isStored = false;
/** The token has just been rotated; the stored record may still contain the previous one. */
let isReplacing = false;
/** Incremented when a session ends or its token is rotated, to detect stale operations. */
let changes = 0;
const inTurn = createSerialQueue(Number.POSITIVE_INFINITY);

const newSession = (token: string): CacheSession => ({
  token,
  namespace: `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`,
});

const sessionChanged = () => new Error('Artifact session changed');

/** Resolves to the folder name for a session's files. Rejects if that session has ended. */
export function artifactCacheSession(token: string): Promise<string> {
  const change = changes;
  return inTurn(async () => {
    if (!token || changes !== change) throw sessionChanged();
    const known = session ?? (await readSession());
    if (changes !== change || session?.previous === token) throw sessionChanged();
    // Don't rewrite a record that was read from the device: a failed write would lose the folder.
    if (known?.token === token && (!session || isStored || isReplacing)) {
      isStored ||= !session;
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
    isStored = written;
    return current.namespace;
  });
}

/** Makes the files of this session unreachable for later ones. Never rejects. */
export async function invalidateArtifactCacheSession(): Promise<void> {
  changes += 1;
  const ended = newSession('');
  session = ended;
  isStored = false;
  isReplacing = false;
  await inTurn(() => deleteOrEmpty(NAMESPACE_RECORD, JSON.stringify(ended)));
}

/** Keeps the files of a session when its token is rotated. */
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
    isStored = false;
    isReplacing = true;
    await writeSession(session);
    if (changes !== change) return;
    isStored = true;
    isReplacing = false;
  });
}

/** Returns the successor of a token if the device has stored that rotation. */
export async function rotatedArtifactCacheToken(token: string): Promise<string | null> {
  const stored = await readSession();
  return stored?.previous === token ? stored.token : null;
}

const writeSession = (entry: CacheSession): Promise<void> =>
  writeStored(NAMESPACE_RECORD, JSON.stringify(entry));

/** Returns null for an invalid record. Rejects if it can't be read. */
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

export const clearNetworkCache = (): void =>
  optionalNativeModule<{ clear(): void }>('WembletNetworkCache')?.clear();

/** Set once a user has signed in on this device: the app then opens sign-in instead of sign-up. */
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
