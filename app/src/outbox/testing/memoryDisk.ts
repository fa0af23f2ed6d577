/*
 * Holds all entries in one map and counts down the changes that may still happen. The functions
 * that change files call step, which throws once the limit is used up, while reading still works,
 * so a restarted app finds what the stop left behind. Map and limit are shared by everything that
 * imports this module, and emptyDisk resets both.
 */
import { type FilePath, fileName } from '../../platform/filePath';

// In-memory implementation of `platform/deviceFiles`, fast enough for thousands of runs. It can
// simulate a crash, which leaves the current change half done.

type DeviceFiles = typeof import('../../platform/deviceFiles');

/** Contents by path; null for folders. */
const files = new Map<string, string | null>();
let stepsLeft = Number.POSITIVE_INFINITY;

const keyOf = (path: FilePath) => path.join('/');
const pathOf = (key: string) => key.split('/') as unknown as FilePath;

/**
 * With a limit of 2, two changes succeed and the third throws, as do later ones until the limit is
 * set anew.
 */
function step() {
  stepsLeft -= 1;
  if (stepsLeft < 0) throw new Error('The app was stopped');
}

/** Simulates a crash after the given number of changes. */
export function stopAfter(steps: number): void {
  stepsLeft = steps;
}
/**
 * At zero the limit is used up, but no change has been refused yet.
 */
export const isStopped = (): boolean => stepsLeft < 0;
export function emptyDisk(): void {
  files.clear();
  stepsLeft = Number.POSITIVE_INFINITY;
}

function write(path: FilePath, content: string) {
  makeFolder(pathOf(keyOf(path).replace(/\/[^/]*$/, '')));
  // An interrupted write leaves a truncated file.
  if (stepsLeft === 0) files.set(keyOf(path), content.slice(0, content.length / 2));
  step();
  files.set(keyOf(path), content);
}
export const writeText: DeviceFiles['writeText'] = write;
export const writeBase64: DeviceFiles['writeBase64'] = write;

export const makeFolder: DeviceFiles['makeFolder'] = (path) => {
  if (files.has(keyOf(path))) return;
  step();
  path.forEach((_, depth) => void files.set(path.slice(0, depth + 1).join('/'), null));
};

export const readText: DeviceFiles['readText'] = (path) => files.get(keyOf(path)) ?? null;
export const readBase64: DeviceFiles['readBase64'] = async (path) => readText(path);
export const fileExists: DeviceFiles['fileExists'] = (path) => readText(path) !== null;
/**
 * A missing path yields undefined, which the strict comparison tells apart from the null of a
 * folder.
 */
export const folderExists: DeviceFiles['folderExists'] = (path) => files.get(keyOf(path)) === null;
export const fileAddress: DeviceFiles['fileAddress'] = (path) =>
  `file:///${path.map(fileName).join('/')}`;

export const moveFile: DeviceFiles['moveFile'] = (from, to) => {
  const content = readText(from);
  if (content === null) throw new Error(`No such file: "${keyOf(from)}"`);
  // As on Android, neither file exists for a moment.
  deleteAll(to);
  // A stop here leaves the source under its old name, but the old target is already gone.
  step();
  files.delete(keyOf(from));
  files.set(keyOf(to), content);
};

export const deleteAll: DeviceFiles['deleteAll'] = (path) => {
  // Newest first, so that files go before the folder that write made for them. Each entry costs
  // one step.
  for (const key of [...files.keys()].reverse()) {
    // The slash spares siblings: deleting a/b leaves a/bc.
    if (key !== keyOf(path) && !key.startsWith(`${keyOf(path)}/`)) continue;
    step();
    files.delete(key);
  }
};

const below = (path: FilePath) =>
  [...files.keys()].filter((key) => key.startsWith(`${keyOf(path)}/`)).map(pathOf);

export const namesIn: DeviceFiles['namesIn'] = (path) =>
  below(path)
    .filter(({ length }) => length === path.length + 1)
    .map((names) => names.at(-1)!);

/**
 * Sizes are the lengths of the stored strings, which hold base64 content undecoded.
 */
export const filesBelow: DeviceFiles['filesBelow'] = (path) =>
  below(path)
    .filter(fileExists)
    .map((file) => ({ path: file, bytes: readText(file)!.length, changedAt: 0 }));
