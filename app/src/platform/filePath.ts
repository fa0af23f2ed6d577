/**
 * Path of a file of the app. "documents" persists until the app is uninstalled; the system may
 * clear "cache" at any time. Each further item is the name of one folder or file.
 */
export type FilePath = readonly [root: 'documents' | 'cache', ...names: string[]];

export interface FileEntry {
  path: FilePath;
  bytes: number;
  /** In milliseconds since the epoch; 0 if unknown. */
  changedAt: number;
}

/** Encodes any text, such as a URL or an id, as a single file name. */
export const fileName = (text: string): string => encodeURIComponent(text);

/** Throws for names that would lead out of their folder. */
export function checkedNames([, ...names]: FilePath): string[] {
  for (const name of names) {
    if (!name || name === '.' || name === '..' || /[/\\\0]/.test(name)) {
      throw new Error(`Not a file name: "${name}"`);
    }
  }
  return names;
}

/** Appends a suffix to the file name, such as ".tmp". */
export function sibling(path: FilePath, suffix: string): FilePath {
  const [root, ...names] = path;
  return [root, ...names.slice(0, -1), `${names.at(-1)}${suffix}`];
}
