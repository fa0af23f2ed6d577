/*
 * Answers reads from a map of joined paths, which `loadFiles` fills once. Later changes go through
 * `change`, which updates the map, revokes the file's blob URL and queues the key in `unsaved`;
 * `saveChanges` then stores the queue. `filesReady` must have resolved before files are used, or
 * `allFiles` throws. Outbox keys carry a tab prefix in the database but not in the map.
 */
import { bytesOfBase64, newClientId } from '@wemblix/client/text';

import { checkedNames, type FileEntry, type FilePath } from './filePath';

/**
 * Browser implementation of the app's files. Components read files synchronously while rendering,
 * which IndexedDB doesn't support. So all files are loaded into memory before the app starts, and
 * changes are written to IndexedDB afterwards. Large files are blobs, of which only a handle is in
 * memory. Tabs don't see each other's changes until they reload.
 */
interface StoredFile {
  /** Null for a folder. */
  content: string | Blob | null;
  /**
   * Counts UTF-8 bytes for a text; 0 for a folder.
   */
  bytes: number;
  changedAt: number;
}

const STORE = 'files';
/**
 * Belongs to a session, which is limited to its tab. Another tab would take these files for
 * leftovers of an ended session and delete them.
 */
const TAB_FOLDER = 'documents/outbox';
const TAB_NAME = 'wemblet.tab';
/** There is no way to tell a closed tab from a suspended one. */
const CLOSED_TAB_MS = 7 * 24 * 3_600_000;

let files: Map<string, StoredFile> | undefined;
/**
 * Stays undefined if opening fails, and `saveChanges` then stores nothing.
 */
let database: IDBDatabase | undefined;
let loading: Promise<void> | undefined;
/**
 * Holds the latest change of each key since the last save; undefined stands for a deletion.
 */
const unsaved = new Map<string, StoredFile | undefined>();
const addresses = new Map<string, string>();

export function filesReady(): Promise<void> {
  // Later callers share the first promise, so the files are loaded once.
  loading ??= loadFiles();
  return loading;
}

async function loadFiles() {
  const loaded = new Map<string, StoredFile>();
  const unneeded: string[] = [];
  try {
    const opening = indexedDB.open('wemblix-files', 1);
    opening.onupgradeneeded = () => opening.result.createObjectStore(STORE);
    database = await resultOf(opening);
    const store = database.transaction(STORE).objectStore(STORE);
    // Both lists come from one transaction in key order, so a key and its value have the same
    // index.
    const [keys, values] = await Promise.all([
      resultOf(store.getAllKeys()),
      resultOf(store.getAll()),
    ]);
    for (const [index, stored] of keys.map(String).entries()) {
      const file: StoredFile = values[index];
      // Removes a tab prefix: 'x1:documents/outbox/a' gives 'documents/outbox/a'. Colons after the
      // first slash don't match.
      const key = stored.replace(/^[^/]+:/, '');
      // Adding this tab's prefix again must give the stored key; otherwise the file belongs to
      // another tab. It is then left out, and deleted if it last changed more than 7 days ago.
      if (storedKey(key) === stored) loaded.set(key, file);
      else if (file.changedAt < Date.now() - CLOSED_TAB_MS) unneeded.push(stored);
    }
    if (unneeded.length > 0) {
      const clearing = database.transaction(STORE, 'readwrite').objectStore(STORE);
      for (const stored of unneeded) clearing.delete(stored);
    }
  } catch (error) {
    console.warn('This browser keeps no files; they last until the page is closed', error);
  }
  // Also reached after a failure, so that the app can start with files in memory.
  files = loaded;
}

/**
 * The added slash lets the folder itself match, but not a neighbour such as 'documents/outbox2'.
 */
const storedKey = (key: string): string =>
  `${key}/`.startsWith(`${TAB_FOLDER}/`) ? `${tabName()}:${key}` : key;

/**
 * Session storage survives a reload of the tab, which then finds its files under the same name.
 */
function tabName(): string {
  const name = sessionStorage.getItem(TAB_NAME) ?? newClientId();
  sessionStorage.setItem(TAB_NAME, name);
  return name;
}

const resultOf = <Answer>(request: IDBRequest<Answer>): Promise<Answer> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

function allFiles(): Map<string, StoredFile> {
  // An empty list would read as "nothing saved" and trigger a cleanup.
  if (!files) throw new Error('The files are used before filesReady()');
  return files;
}

/**
 * Names can't contain a slash, so a key splits back into exactly the path it came from.
 */
const keyOf = (path: FilePath) => [path[0], ...checkedNames(path)].join('/');
const isFile = (file: StoredFile | undefined) => !!file && file.content !== null;

/** Changes made in one task are written in a single transaction. */
function change(key: string, file: StoredFile | undefined) {
  if (file) allFiles().set(key, file);
  else allFiles().delete(key);
  const address = addresses.get(key);
  // The URL still shows the old content, so `fileAddress` has to create another one.
  if (address) URL.revokeObjectURL(address);
  addresses.delete(key);
  // Only the first change since the last save schedules the next. The microtask runs after the
  // current code, so it includes the entry set below.
  if (unsaved.size === 0) queueMicrotask(saveChanges);
  unsaved.set(key, file);
}

function saveChanges() {
  const changes = [...unsaved];
  // Cleared even without a database, because `change` schedules a save only when this map is
  // empty.
  unsaved.clear();
  if (!database) return;
  const saving = database.transaction(STORE, 'readwrite');
  saving.onabort = () => console.warn('This browser did not keep a file', saving.error);
  for (const [key, file] of changes) {
    if (file) saving.objectStore(STORE).put(file, storedKey(key));
    else saving.objectStore(STORE).delete(storedKey(key));
  }
  saving.commit();
}

export const fileExists = (path: FilePath): boolean => isFile(allFiles().get(keyOf(path)));

/**
 * The roots have no entry in the map and always count as folders.
 */
export const folderExists = (path: FilePath): boolean =>
  path.length === 1 || allFiles().get(keyOf(path))?.content === null;

/**
 * Returns null for a folder too. Files from `writeBase64` and `copyIn` are blobs and throw.
 */
export function readText(path: FilePath): string | null {
  const content = allFiles().get(keyOf(path))?.content ?? null;
  if (content instanceof Blob) throw new Error(`Not a text: "${keyOf(path)}"`);
  return content;
}

export async function readBase64(path: FilePath): Promise<string | null> {
  const content = allFiles().get(keyOf(path))?.content ?? null;
  if (content === null) return null;
  const reader = new FileReader();
  const done = new Promise((resolve, reject) => {
    reader.onload = resolve;
    reader.onerror = () => reject(reader.error);
  });
  reader.readAsDataURL(new Blob([content]));
  await done;
  const address = String(reader.result);
  // In a data URL, the base64 text follows the first comma.
  return address.slice(address.indexOf(',') + 1);
}

export const writeText = (path: FilePath, text: string): void => write(path, text);

export const writeBase64 = (path: FilePath, base64: string): void =>
  write(path, new Blob([bytesOfBase64(base64)]));

function write(path: FilePath, content: string | Blob) {
  const [root, ...names] = path;
  if (folderExists(path)) throw new Error(`A folder, not a file: "${keyOf(path)}"`);
  // Each parent needs its own entry, since `folderExists` doesn't infer folders from the files in
  // them.
  makeFolder([root, ...names.slice(0, -1)]);
  // The blob measures UTF-8: 'é' has length 1 but takes 2 bytes.
  change(keyOf(path), { content, bytes: new Blob([content]).size, changedAt: Date.now() });
}

export function makeFolder(path: FilePath): void {
  const [root, ...names] = path;
  // Goes from the top down: for 'cache/a/b' it adds 'cache/a', then 'cache/a/b'. Existing folders
  // keep their `changedAt`.
  names.forEach((_, depth) => {
    const folder: FilePath = [root, ...names.slice(0, depth + 1)];
    if (fileExists(folder)) throw new Error(`A file, not a folder: "${keyOf(folder)}"`);
    if (!folderExists(folder))
      change(keyOf(folder), { content: null, bytes: 0, changedAt: Date.now() });
  });
}

const contentOf = (path: FilePath): string | Blob => {
  const content = allFiles().get(keyOf(path))?.content ?? null;
  if (content === null) throw new Error(`No such file: "${keyOf(path)}"`);
  return content;
};

export function moveFile(from: FilePath, to: FilePath): void {
  // Comes before the deletion, so the source remains if the target is refused. Both changes are
  // saved in the same transaction.
  write(to, contentOf(from));
  change(keyOf(from), undefined);
}

export function copyAll(from: FilePath, to: FilePath): void {
  if (!folderExists(from)) {
    // A missing source ends up here as well, and `contentOf` throws before anything is written.
    write(to, contentOf(from));
    return;
  }
  makeFolder(to);
  for (const name of namesIn(from)) copyAll([...from, name], [...to, name]);
}

export function deleteAll(path: FilePath): void {
  const key = keyOf(path);
  for (const other of [...allFiles().keys()]) {
    // The slash spares 'cache/ab' when 'cache/a' is deleted.
    if (other === key || other.startsWith(`${key}/`)) change(other, undefined);
  }
}

export function namesIn(path: FilePath): string[] {
  // For 'cache/a', the key 'cache/a/b' yields 'b', while 'cache/a/b/c' has a further slash and is
  // left out.
  const start = `${keyOf(path)}/`;
  return [...allFiles().keys()]
    .filter((key) => key.startsWith(start) && !key.includes('/', start.length))
    .map((key) => key.slice(start.length));
}

export function filesBelow(path: FilePath): FileEntry[] {
  const start = `${keyOf(path)}/`;
  return [...allFiles()].flatMap(([key, { content, bytes, changedAt }]) => {
    if (content === null || !key.startsWith(start)) return [];
    return { path: [...path, ...key.slice(start.length).split('/')], bytes, changedAt };
  });
}

export const folderBytes = (path: FilePath): number =>
  filesBelow(path).reduce((sum, file) => sum + file.bytes, 0);

export function fileAddress(path: FilePath, mimeType?: string): string {
  const key = keyOf(path);
  // The MIME type of the first call stays in effect until the file changes.
  const known = addresses.get(key);
  if (known) return known;
  const address = URL.createObjectURL(new Blob([contentOf(path)], { type: mimeType }));
  addresses.set(key, address);
  return address;
}

export async function copyIn(address: string, to: FilePath): Promise<void> {
  // Fetched completely before the write, so a rejected fetch leaves the target as it was.
  const file = await (await fetch(address)).blob();
  write(to, file);
}
