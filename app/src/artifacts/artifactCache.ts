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
import { persistedIntegrationsCacheScope } from '../server/verifiedScope';
import { artifactCacheSession } from '../session/fileNamespace';
import { captureRequestScope, type RequestScope } from '../session/requestScope';
import { loadSessionToken } from '../session/sessionToken';
import { ARTIFACT_DOWNLOAD_TIMEOUT_MS } from './artifactRequests';

// Files of the server that were shown, played or shared once. An artifact's id names fixed content,
// so a kept file is never compared with the server again. Beside each file lies the key of what it
// holds, removed before the file changes and written last: a file without its key is not trusted.

const FOLDER: FilePath = ['cache', 'artifact-previews'];

/** For the end of a session: no later one could find its files, or clear them away. */
export const forgetArtifactFiles = (): void => deleteAll(FOLDER);

/** Under which server, person and session files are read and written. */
interface ArtifactScope {
  asked: RequestScope;
  context: ApiRequestContext;
  folder: FilePath;
  /** One reply at a time: a large one keeps a phone busy. Pictures don't hold up what was tapped. */
  pictures: SerialQueue;
  files: SerialQueue;
  /** By the key of the file. */
  images: KeyedPromiseCache<FilePath>;
  /** By the address of the file. */
  imageSizes: KeyedPromiseCache<ImageSize>;
}

let latest: { asked: RequestScope; scope: Promise<ArtifactScope> } | undefined;

/** One for all who ask under the same server, session and space. */
function artifactScope(): Promise<ArtifactScope> {
  if (latest?.asked.isCurrent()) return latest.scope;
  const asked = captureRequestScope();
  const opened = { asked, scope: openScope(asked) };
  latest = opened;
  opened.scope.catch(() => {
    if (latest === opened) latest = undefined;
  });
  return opened.scope;
}

async function openScope(asked: RequestScope): Promise<ArtifactScope> {
  const context = await captureApiRequestContext(asked.selectionId);
  const token = await loadSessionToken();
  assertCurrent(asked);
  const userId = await signedInUser(context);
  assertCurrent(asked);
  if (!userId) throw new Error('Missing artifact owner');
  const namespace = await artifactCacheSession(token ?? '');
  assertCurrent(asked);

  const scope: ArtifactScope = {
    asked,
    context,
    folder: [
      ...FOLDER,
      namespace,
      `endpoint-${fileName(asked.apiBase)}`,
      `user-${fileName(userId)}`,
    ],
    pictures: createSerialQueue(),
    files: createSerialQueue(),
    images: createKeyedPromiseCache((key) => cachedFile(scope, key)),
    imageSizes: createKeyedPromiseCache(measureImage),
  };
  return scope;
}

/** As the server last confirmed it, so that kept files show without a network; else it is asked. */
async function signedInUser(requestContext: ApiRequestContext): Promise<string | null | undefined> {
  const confirmed = await persistedIntegrationsCacheScope();
  return confirmed?.userId ?? (await rpc('me', undefined, { requestContext })).userId;
}

/** After every wait: what belongs to another server, session or space is neither kept nor shown. */
function assertCurrent(asked: RequestScope) {
  if (!asked.isCurrent()) throw new Error('Artifact session changed');
}

type FileKey = [kind: 'bot' | 'group', ownerId: string, artifactId: string, mimeType: string];

const fileKey = (target: ArtifactTarget, artifactId: string, mimeType: string): string => {
  const owner = 'botId' in target ? ['bot', target.botId] : ['group', target.groupId];
  return JSON.stringify([...owner, artifactId, mimeType]);
};

/** What a key names, and where its file lies. */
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

function keepFile(file: FilePath, key: string, contentBase64: string) {
  const keyFile = keyFileOf(file);
  deleteAll(keyFile);
  writeBase64(file, contentBase64);
  writeText(keyFile, JSON.stringify({ key }));
}

async function cachedFile(scope: ArtifactScope, key: string): Promise<FilePath> {
  const { target, artifactId, mimeType, file } = placeOf(scope, key);
  const isKept = () => fileExists(file) && storedKey(keyFileOf(file)) === key;
  if (isKept()) return file;

  const inTurn = isInlineImageMimeType(mimeType) ? scope.pictures : scope.files;
  await inTurn(async () => {
    assertCurrent(scope.asked);
    if (isKept()) return;
    const input = { ...target, artifactId };
    const { contentBase64 } = await rpc('artifacts/get', input, {
      requestContext: scope.context,
      timeoutMs: ARTIFACT_DOWNLOAD_TIMEOUT_MS,
    });
    assertCurrent(scope.asked);
    keepFile(file, key, contentBase64);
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

/** In pixels, as the picture is drawn: turned the way its camera was held. */
const measureImage = (uri: string): Promise<ImageSize> =>
  new Promise((resolve, reject) => {
    Image.getSize(uri, (width, height) => resolve({ width, height }), reject);
  });

/** A file of a chat on this device, downloaded when it is missing. */
export async function cacheMobileArtifact(
  target: ArtifactTarget,
  artifactId: string,
  mimeType: string,
): Promise<FilePath> {
  const scope = await artifactScope();
  assertCurrent(scope.asked);
  const file = await cachedFile(scope, fileKey(target, artifactId, mimeType));
  assertCurrent(scope.asked);
  return file;
}

async function imageIn(scope: ArtifactScope, key: string): Promise<FilePath> {
  assertCurrent(scope.asked);
  const known = scope.images.get(key);
  const file = await known;
  assertCurrent(scope.asked);
  if (fileExists(file)) return file;
  // The system may empty the cache while the app runs.
  scope.images.forget(key, known);
  const renewed = await scope.images.get(key);
  assertCurrent(scope.asked);
  return renewed;
}

/** Where an image view finds a picture of a chat. */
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

/** Of the pictures seen so far: a row that scrolls back into view has its height at once. */
const knownSizes = new Map<string, ImageSize>();

export const knownImageSize = (
  ...picture: [target: ArtifactTarget, artifactId: string, mimeType: string]
): ImageSize | undefined => knownSizes.get(fileKey(...picture));

/** The same with the picture's own size. */
export async function imageArtifactPreview(
  target: ArtifactTarget,
  artifactId: string,
  mimeType: string,
): Promise<ImagePreview> {
  const scope = await artifactScope();
  const key = fileKey(target, artifactId, mimeType);
  const uri = fileAddress(await imageIn(scope, key), mimeType);
  const size = await scope.imageSizes.get(uri);
  knownSizes.set(key, size);
  assertCurrent(scope.asked);
  return { uri, size };
}

/** Takes over a picture that the user has just uploaded: the chat then shows it without a download. */
export async function keepSentPicture(
  target: ArtifactTarget,
  artifactId: string,
  mimeType: string,
  contentBase64: string,
): Promise<void> {
  const scope = await artifactScope();
  assertCurrent(scope.asked);
  const key = fileKey(target, artifactId, mimeType);
  keepFile(placeOf(scope, key).file, key, contentBase64);
  await imageArtifactPreview(target, artifactId, mimeType);
}

/** Where a player finds a recording of a chat. */
export const audioArtifactUri = async (
  target: ArtifactTarget,
  artifactId: string,
  mimeType: string,
): Promise<string> =>
  fileAddress(await cacheMobileArtifact(target, artifactId, mimeType), mimeType);

/** A copy for one screen, which the next content of the same artifact overwrites. */
export function writeArtifactCacheFile(
  artifactId: string,
  mimeType: string,
  contentBase64: string,
): FilePath {
  const file: FilePath = ['cache', artifactCacheFileName(artifactId, mimeType)];
  writeBase64(file, contentBase64);
  return file;
}
