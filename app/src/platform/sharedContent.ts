import { applicationId } from 'expo-application';
import { File } from 'expo-file-system';
import * as Sharing from 'expo-sharing';

/** Where the system leads the app when another one shares something with it: the host of the link. */
export const SHARE_LINK = 'expo-sharing';

export interface SharedContent {
  texts: string[];
  files: { uri: string; mimeType?: string }[];
}

/** What another app has shared, until it is cleared. */
export function readSharedContent(): SharedContent {
  const content: SharedContent = { texts: [], files: [] };
  for (const payload of Sharing.getSharedPayloads()) {
    const { value, mimeType } = payload;
    if (isText(payload)) content.texts.push(value);
    else if (!isPrivateFile(value)) content.files.push({ uri: value, mimeType });
  }
  return content;
}

/** A text file counts as a text too, though only its address is given. */
const isText = ({ shareType, value }: Sharing.SharePayload): boolean =>
  (shareType === 'text' || shareType === 'url') && !/^(content|file):\/\/\S+$/.test(value);

/**
 * The names of the shared files by their addresses, which seldom tell them. The system's answer comes
 * with a copy of each file, and with a visit to each address of the web: so nobody asks for a share
 * that holds texts, or files of our own.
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
 * A share holds no more than addresses, and the app could read its own files at any of them: another
 * app must not have those sent to a bot. Copies that the user had handed out may come back.
 */
function isPrivateFile(uri: string): boolean {
  const address = plainAddress(uri);
  // At the start of a name: screenshots end in the name of the app that they show.
  const isOwn = ['/', '@'].some((start) => address.includes(`${start}${applicationId}`));
  const isSharedCopy = /^[^?#]*\/(cache|cached_expo_files)\/artifact-shares\//.test(address);
  // Both lead to what the app itself has open.
  const isOpenFile =
    address.includes('/proc/') || (address.includes('/dev/') && address.includes('/fd/'));
  return isOpenFile || (isOwn && (!isSharedCopy || address.includes('..')));
}

/** As any reader of the address may take it: decoded, with slashes, without the blanks that URLs drop. */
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
  /** Whatever the other app says, which may be no size at all. */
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
