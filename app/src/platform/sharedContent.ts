import { applicationId } from 'expo-application';
import { File } from 'expo-file-system';
import * as Sharing from 'expo-sharing';

/** Host of the link that opens the app when another app shares something with it. */
export const SHARE_LINK = 'expo-sharing';

export interface SharedContent {
  texts: string[];
  files: { uri: string; mimeType?: string }[];
}

/** Returns what another app has shared, until it is cleared. */
export function readSharedContent(): SharedContent {
  const content: SharedContent = { texts: [], files: [] };
  for (const payload of Sharing.getSharedPayloads()) {
    const { value, mimeType } = payload;
    if (isText(payload)) content.texts.push(value);
    else if (!isPrivateFile(value)) content.files.push({ uri: value, mimeType });
  }
  return content;
}

/** Text files are reported as texts as well, with their URI as the value. */
const isText = ({ shareType, value }: Sharing.SharePayload): boolean =>
  (shareType === 'text' || shareType === 'url') && !/^(content|file):\/\/\S+$/.test(value);

/**
 * Resolves to the names of the shared files by URI. Resolving also copies each file and sends a
 * request to each shared web address, so shares with texts or with the app's own files are skipped.
 */
export async function readSharedFileNames(): Promise<ReadonlyMap<string, string>> {
  const names = new Map<string, string>();
  const payloads = Sharing.getSharedPayloads();
  if (payloads.some((payload) => isText(payload) || isPrivateFile(payload.value))) return names;
  for (const { value, originalName } of await Sharing.getResolvedSharedPayloadsAsync())
    if (originalName) names.set(value, originalName);
  return names;
}

export const clearSharedContent = (): void => Sharing.clearSharedPayloads();

/**
 * Shares only contain URIs, and the app can read its own private files: another app must not get
 * those sent to a bot. Copies that the user has shared from here before are allowed.
 */
function isPrivateFile(uri: string): boolean {
  const address = plainAddress(uri);
  // Only at the start of a name: names of screenshots end with the id of the captured app.
  const isOwn = ['/', '@'].some((start) => address.includes(`${start}${applicationId}`));
  const isSharedCopy = /^[^?#]*\/(cache|cached_expo_files)\/artifact-shares\//.test(address);
  // Paths of files that the app itself has open.
  const isOpenFile =
    address.includes('/proc/') || (address.includes('/dev/') && address.includes('/fd/'));
  return isOpenFile || (isOwn && (!isSharedCopy || address.includes('..')));
}

/** Normalizes a URI as its consumers may: percent-decoded, slashes, no whitespace. */
function plainAddress(uri: string): string {
  let address = uri;
  for (let round = 0; round < 3; round += 1) {
    address = address
      .replace(/%([\da-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
      .replace(/[\0- ]/g, '')
      .replaceAll('\\', '/');
  }
  return address;
}

export interface SharedFile {
  mimeType: string;
  /** As reported by the other app, which may not be a valid size. */
  bytes: number | null;
}

export function describeSharedFile(uri: string): SharedFile {
  const file = new File(uri);
  return { mimeType: file.type, bytes: file.size };
}

export function sharedFileName(uri: string): string {
  try {
    return new File(uri).name || 'file';
  } catch {
    return 'file';
  }
}
