import { Directory, File, Paths } from 'expo-file-system';

import { checkedNames, type FileEntry, type FilePath } from './filePath';

const rootOf = (path: FilePath) => (path[0] === 'cache' ? Paths.cache : Paths.document);
const fileAt = (path: FilePath) => new File(rootOf(path), ...checkedNames(path));
const folderAt = (path: FilePath) => new Directory(rootOf(path), ...checkedNames(path));

/** The files can be used once this resolves: at once on the phone, after a read in the browser. */
export const filesReady = async (): Promise<void> => {};

export const fileExists = (path: FilePath): boolean => fileAt(path).exists;

export const folderExists = (path: FilePath): boolean => folderAt(path).exists;

/** Null when there is no such file. */
export function readText(path: FilePath): string | null {
  const file = fileAt(path);
  return file.exists ? file.textSync() : null;
}

/** Null when there is no such file. */
export async function readBase64(path: FilePath): Promise<string | null> {
  const file = fileAt(path);
  return file.exists ? file.base64() : null;
}

/** Makes missing folders, as every write does. Written in place: see `replaceText` for records. */
export const writeText = (path: FilePath, text: string): void => writableFile(path).write(text);

export const writeBase64 = (path: FilePath, base64: string): void =>
  writableFile(path).write(base64, { encoding: 'base64' });

export function makeFolder(path: FilePath): void {
  folderAt(path).create({ intermediates: true, idempotent: true });
}

/** Moves a file onto another place, where it replaces what is there. */
export const moveFile = (from: FilePath, to: FilePath): void =>
  fileAt(from).moveSync(writableFile(to), { overwrite: true });

/** Copies a file, or a folder with all that it holds, over what is there. */
export function copyAll(from: FilePath, to: FilePath): void {
  if (fileExists(from)) {
    fileAt(from).copySync(writableFile(to), { overwrite: true });
    return;
  }
  makeFolder(to);
  for (const { name } of folderAt(from).list()) copyAll([...from, name], [...to, name]);
}

/** Deletes a file, or a folder with all that it holds. What is not there is no error. */
export function deleteAll(path: FilePath): void {
  const [folder, file] = [folderAt(path), fileAt(path)];
  if (folder.exists) folder.delete();
  else if (file.exists) file.delete();
}

/** The names in a folder, none when it is missing. */
export function namesIn(path: FilePath): string[] {
  const folder = folderAt(path);
  return folder.exists ? folder.list().map((entry) => entry.name) : [];
}

/** Every file below a folder, at any depth. */
export function filesBelow(path: FilePath): FileEntry[] {
  const folder = folderAt(path);
  if (!folder.exists) return [];
  return folder.list().flatMap((entry) => {
    const place: FilePath = [...path, entry.name];
    if (entry instanceof Directory) return filesBelow(place);
    return { path: place, bytes: entry.size, changedAt: entry.modificationTime ?? 0 };
  });
}

export const folderBytes = (path: FilePath): number =>
  filesBelow(path).reduce((sum, file) => sum + file.bytes, 0);

/** The address under which an image view, a player or the share sheet finds the file. */
export const fileAddress = (path: FilePath, _mimeType?: string): string => fileAt(path).uri;

/** Takes in a file that a picker, a recorder or another app left at an address. */
export async function copyIn(address: string, to: FilePath): Promise<void> {
  const [file, copy] = [new File(address), writableFile(to)];
  await file.copy(copy, { overwrite: true });
  // Some apps hand out no file but a stream, which is copied as an empty file.
  if (copy.size === 0) copy.write(await file.base64(), { encoding: 'base64' });
}

function writableFile(path: FilePath): File {
  const file = fileAt(path);
  const folder = file.parentDirectory;
  if (!folder.exists) folder.create({ intermediates: true });
  return file;
}
