/**
 * A place among the app's own files: "documents" stay until the app is removed, the "cache" may be
 * emptied by the system at any time. Each further entry is the name of one level.
 */
export type FilePath = readonly [root: 'documents' | 'cache', ...names: string[]];

export interface FileEntry {
  path: FilePath;
  bytes: number;
  /** In milliseconds; 0 where the device doesn't tell. */
  changedAt: number;
}

/** Any text as the name of one level: an address or an id can't lead to another folder. */
export const fileName = (text: string): string => encodeURIComponent(text);

/** Refuses what would lead out of its folder; a slash in an id is a bug of the caller, or worse. */
export function checkedNames([, ...names]: FilePath): string[] {
  for (const name of names) {
    if (!name || name === '.' || name === '..' || /[/\\\0]/.test(name)) {
      throw new Error(`Not a file name: "${name}"`);
    }
  }
  return names;
}

/** The same place with an ending more, such as a file's temporary copy beside it. */
export function sibling(path: FilePath, ending: string): FilePath {
  const [root, ...names] = path;
  return [root, ...names.slice(0, -1), `${names.at(-1)}${ending}`];
}
