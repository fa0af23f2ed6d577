import { Directory, File, Paths } from 'expo-file-system';

import { checkedNames, type FileEntry, type FilePath } from './filePath';

const rootOf = (path: FilePath) => (path[0] === 'cache' ? Paths.cache : Paths.document);
const fileAt = (path: FilePath) => new File(rootOf(path), ...checkedNames(path));
const folderAt = (path: FilePath) => new Directory(rootOf(path), ...checkedNames(path));

/**
 * Resolves once the functions below can be called: at once on a phone, after loading in browsers.
 */
export const filesReady = async (): Promise<void> => {};

export const fileExists = (path: FilePath): boolean => fileAt(path).exists;

export const folderExists = (path: FilePath): boolean => folderAt(path).exists;

/** Returns null if the file doesn't exist. */
export function readText(path: FilePath): string | null {
  const file = fileAt(path);
  return file.exists ? file.textSync() : null;
}

/** Resolves to null if the file doesn't exist. */
export async function readBase64(path: FilePath): Promise<string | null> {
  const file = fileAt(path);
  return file.exists ? file.base64() : null;
}

/** Creates missing folders, like all writes. Writes in place: records need `replaceText`. */
export const writeText = (path: FilePath, text: string): void => writableFile(path).write(text);

export const writeBase64 = (path: FilePath, base64: string): void =>
  writableFile(path).write(base64, { encoding: 'base64' });

export function makeFolder(path: FilePath): void {
  folderAt(path).create({ intermediates: true, idempotent: true });
}

/** Moves a file, replacing the target. */
export const moveFile = (from: FilePath, to: FilePath): void =>
  fileAt(from).moveSync(writableFile(to), { overwrite: true });

/** Copies a file or a folder recursively, replacing existing files. */
export function copyAll(from: FilePath, to: FilePath): void {
  if (!folderExists(from)) {
    fileAt(from).copySync(writableFile(to), { overwrite: true });
    return;
  }
  makeFolder(to);
  for (const { name } of folderAt(from).list()) copyAll([...from, name], [...to, name]);
}

/** Deletes a file or a folder recursively; does nothing if it doesn't exist. */
export function deleteAll(path: FilePath): void {
  const [folder, file] = [folderAt(path), fileAt(path)];
  if (folder.exists) folder.delete();
  else if (file.exists) file.delete();
}

/** Returns the names of a folder's entries, none if it doesn't exist. */
export function namesIn(path: FilePath): string[] {
  const folder = folderAt(path);
  return folder.exists ? folder.list().map((entry) => entry.name) : [];
}

/** Returns all files below a folder, recursively. */
export function filesBelow(path: FilePath): FileEntry[] {
  const folder = folderAt(path);
  if (!folder.exists) return [];
  return folder.list().flatMap((entry) => {
    const entryPath: FilePath = [...path, entry.name];
    if (entry instanceof Directory) return filesBelow(entryPath);
    return { path: entryPath, bytes: entry.size, changedAt: entry.modificationTime ?? 0 };
  });
}

export const folderBytes = (path: FilePath): number =>
  filesBelow(path).reduce((sum, file) => sum + file.bytes, 0);

/** Returns a URI for image views, players and the share sheet. */
export const fileAddress = (path: FilePath, _mimeType?: string): string => fileAt(path).uri;

/** Copies a file from the URI that a picker, a recorder or another app provided. */
export async function copyIn(address: string, to: FilePath): Promise<void> {
  const [file, copy] = [new File(address), writableFile(to)];
  await file.copy(copy, { overwrite: true });
  // Some apps provide a stream instead of a file, which is copied as an empty file.
  if (copy.size === 0) copy.write(await file.base64(), { encoding: 'base64' });
}

function writableFile(path: FilePath): File {
  const file = fileAt(path);
  const folder = file.parentDirectory;
  if (!folder.exists) folder.create({ intermediates: true });
  return file;
}
