import {
  type ArtifactTarget,
  artifactCacheFileName,
  type ImageSize,
  isInlineImageMimeType,
} from '@wemblix/client/artifacts';
import { conversationKey } from '@wemblix/client/chats';
import {
  createKeyedPromiseCache,
  createSerialQueue,
  type KeyedPromiseCache,
  type SerialQueue,
} from '@wemblix/client/state';
import { Image } from 'react-native';

import {
  deleteAll,
  fileAddress,
  fileExists,
  readText,
  writeBase64,
  writeText,
} from '../platform/deviceFiles';
import { type FilePath, fileName, sibling } from '../platform/filePath';
import { rpc } from '../server/procedureCall';
import { type ApiRequestContext, captureApiRequestContext } from '../server/requestContext';
import { artifactCacheSession } from '../session/fileNamespace';
import { captureRequestScope, type RequestScope } from '../session/requestScope';
import { loadSessionToken, loadVerifiedIntegrationsScope } from '../session/sessionToken';
import { ARTIFACT_DOWNLOAD_TIMEOUT_MS } from './artifactRequests';

// Disk cache for files of the server. The content of an artifact ID never changes, so cached files
// aren't revalidated. Beside each file, another one contains its key. It is deleted before the file
// changes and written last, so a file without it may be incomplete and is ignored.

const FOLDER: FilePath = ['cache', 'artifact-previews'];
/** Files that were opened on a screen. */
const OPENED_FILES: FilePath = ['cache', 'opened-artifacts'];
/** Copies for other apps. */
export const SHARED_FILES: FilePath = ['cache', 'artifact-shares'];

/** Called when the user signs out. */
export function forgetArtifactFiles(): void {
  knownPreviews.clear();
  for (const folder of [FOLDER, OPENED_FILES, SHARED_FILES]) deleteAll(folder);
}

/** The cache of one server, user, session and space. */
interface ArtifactScope {
  origin: RequestScope;
  context: ApiRequestContext;
  folder: FilePath;
  /**
   * Queues for downloads, since several large responses at once slow the phone down. Pictures have
   * their own, so that they don't delay files that the user opens.
   */
  pictures: SerialQueue;
  files: SerialQueue;
  /** Keyed by file key. */
  images: KeyedPromiseCache<FilePath>;
  /** Keyed by URI. */
  imageSizes: KeyedPromiseCache<ImageSize>;
}

let latest: { origin: RequestScope; scope: Promise<ArtifactScope> } | undefined;

/** Returns the shared cache of the current server, session and space. */
function artifactScope(): Promise<ArtifactScope> {
  if (latest?.origin.isCurrent()) return latest.scope;
  const origin = captureRequestScope();
  const opened = { origin, scope: openScope(origin) };
  latest = opened;
  opened.scope.catch(() => {
    if (latest === opened) latest = undefined;
  });
  return opened.scope;
}

async function openScope(origin: RequestScope): Promise<ArtifactScope> {
  const context = await captureApiRequestContext(origin.selectionId);
  const token = await loadSessionToken();
  assertCurrent(origin);
  const userId = await signedInUser(context);
  assertCurrent(origin);
  if (!userId) throw new Error('Missing artifact owner');
  const namespace = await artifactCacheSession(token ?? '');
  assertCurrent(origin);

  const scope: ArtifactScope = {
    origin,
    context,
    folder: [
      ...FOLDER,
      namespace,
      `endpoint-${fileName(origin.apiBase)}`,
      `user-${fileName(userId)}`,
    ],
    pictures: createSerialQueue(),
    files: createSerialQueue(),
    images: createKeyedPromiseCache((key) => cachedFile(scope, key)),
    imageSizes: createKeyedPromiseCache(measureImage),
  };
  return scope;
}

/** Prefers the stored user ID, so that cached files can be opened offline. */
async function signedInUser(requestContext: ApiRequestContext): Promise<string | null | undefined> {
  const confirmed = await loadVerifiedIntegrationsScope();
  return confirmed?.apiBase === requestContext.apiBase
    ? confirmed.userId
    : (await rpc('me', undefined, { requestContext })).userId;
}

/** Called after each `await`. Throws if the server, session or space has changed. */
function assertCurrent(origin: RequestScope) {
  if (!origin.isCurrent()) throw new Error('Artifact session changed');
}

type FileKey = [kind: 'bot' | 'group', ownerId: string, artifactId: string, mimeType: string];

const fileKey = (target: ArtifactTarget, artifactId: string, mimeType: string): string => {
  const owner = 'botId' in target ? ['bot', target.botId] : ['group', target.groupId];
  return JSON.stringify([...owner, artifactId, mimeType]);
};

/** Parses a file key, and returns the path of its file. */
function placeOf(scope: ArtifactScope, key: string) {
  const [kind, ownerId, artifactId, mimeType]: FileKey = JSON.parse(key);
  const target = kind === 'bot' ? { botId: ownerId } : { groupId: ownerId };
  const file: FilePath = [
    ...scope.folder,
    `target-${fileName(conversationKey(target))}`,
    `artifact-${fileName(artifactId)}`,
    `mime-${fileName(mimeType)}`,
    artifactCacheFileName(artifactId, mimeType),
  ];
  return { target, artifactId, mimeType, file };
}

const keyFileOf = (file: FilePath) => sibling(file, '.json');

function writeCachedFile(file: FilePath, key: string, contentBase64: string) {
  const keyFile = keyFileOf(file);
  deleteAll(keyFile);
  writeBase64(file, contentBase64);
  writeText(keyFile, JSON.stringify({ key }));
}

const isCached = (file: FilePath, key: string): boolean =>
  fileExists(file) && storedKey(keyFileOf(file)) === key;

async function cachedFile(scope: ArtifactScope, key: string): Promise<FilePath> {
  const { target, artifactId, mimeType, file } = placeOf(scope, key);
  if (isCached(file, key)) return file;

  const inTurn = isInlineImageMimeType(mimeType) ? scope.pictures : scope.files;
  await inTurn(async () => {
    assertCurrent(scope.origin);
    if (isCached(file, key)) return;
    const input = { ...target, artifactId };
    const { contentBase64 } = await rpc('artifacts/get', input, {
      requestContext: scope.context,
      timeoutMs: ARTIFACT_DOWNLOAD_TIMEOUT_MS,
    });
    assertCurrent(scope.origin);
    writeCachedFile(file, key, contentBase64);
  });
  return file;
}

function storedKey(keyFile: FilePath): unknown {
  try {
    return Object(JSON.parse(readText(keyFile) ?? 'null')).key;
  } catch {
    return undefined;
  }
}

/** Returns the size in pixels, with the orientation of the camera applied. */
const measureImage = (uri: string): Promise<ImageSize> =>
  new Promise((resolve, reject) => {
    Image.getSize(uri, (width, height) => resolve({ width, height }), reject);
  });

/** Returns the cached file of an artifact, and downloads it if it is missing. */
export async function cacheMobileArtifact(
  target: ArtifactTarget,
  artifactId: string,
  mimeType: string,
): Promise<FilePath> {
  const scope = await artifactScope();
  assertCurrent(scope.origin);
  const file = await cachedFile(scope, fileKey(target, artifactId, mimeType));
  assertCurrent(scope.origin);
  return file;
}

async function imageIn(scope: ArtifactScope, key: string): Promise<FilePath> {
  assertCurrent(scope.origin);
  const known = scope.images.get(key);
  const file = await known;
  assertCurrent(scope.origin);
  if (fileExists(file)) return file;
  // The system may delete cached files while the app is running.
  scope.images.forget(key, known);
  const renewed = await scope.images.get(key);
  assertCurrent(scope.origin);
  return renewed;
}

/** Resolves to the URI of a picture for an image view. */
export async function imageArtifactUri(
  target: ArtifactTarget,
  artifactId: string,
  mimeType: string,
): Promise<string> {
  const scope = await artifactScope();
  return fileAddress(await imageIn(scope, fileKey(target, artifactId, mimeType)), mimeType);
}

export interface ImagePreview {
  uri: string;
  size: ImageSize;
}

/** All pictures that the user has seen, so that a chat shows them at once when it opens again. */
const knownPreviews = new Map<string, ImagePreview>();

/** Returns a picture that was shown before. The system may have deleted its file since. */
export const knownImagePreview = (
  ...picture: [target: ArtifactTarget, artifactId: string, mimeType: string]
): ImagePreview | undefined => knownPreviews.get(fileKey(...picture));

/** Resolves to false if a picture is cached, or its download has already started. */
export async function needsImageDownload(
  ...picture: [target: ArtifactTarget, artifactId: string, mimeType: string]
): Promise<boolean> {
  const scope = await artifactScope();
  const key = fileKey(...picture);
  return !scope.images.has(key) && !isCached(placeOf(scope, key).file, key);
}

/** Resolves to the URI and the size of a picture. */
export async function imageArtifactPreview(
  target: ArtifactTarget,
  artifactId: string,
  mimeType: string,
): Promise<ImagePreview> {
  const scope = await artifactScope();
  const key = fileKey(target, artifactId, mimeType);
  const uri = fileAddress(await imageIn(scope, key), mimeType);
  const preview = { uri, size: await scope.imageSizes.get(uri) };
  assertCurrent(scope.origin);
  knownPreviews.set(key, preview);
  return preview;
}

/** Caches a picture that the user has uploaded, so that the chat shows it without a download. */
export async function keepSentPicture(
  target: ArtifactTarget,
  artifactId: string,
  mimeType: string,
  contentBase64: string,
): Promise<void> {
  const scope = await artifactScope();
  assertCurrent(scope.origin);
  const key = fileKey(target, artifactId, mimeType);
  writeCachedFile(placeOf(scope, key).file, key, contentBase64);
  await imageArtifactPreview(target, artifactId, mimeType);
}

/** Resolves to the URI of a recording for an audio player. */
export const audioArtifactUri = async (
  target: ArtifactTarget,
  artifactId: string,
  mimeType: string,
): Promise<string> =>
  fileAddress(await cacheMobileArtifact(target, artifactId, mimeType), mimeType);

/** Writes a copy for one screen. The next copy of the same artifact overwrites it. */
export function writeArtifactCacheFile(
  artifactId: string,
  mimeType: string,
  contentBase64: string,
): FilePath {
  const file: FilePath = [...OPENED_FILES, artifactCacheFileName(artifactId, mimeType)];
  writeBase64(file, contentBase64);
  return file;
}
