import { Directory, File, Paths } from 'expo-file-system';

// Extends the in-memory file system of the tests: it can simulate a crash, which leaves the current
// change half done and makes every later one fail.

let stepsLeft = Number.POSITIVE_INFINITY;

/** Counts an atomic change. Returns false if the crash happens before it. */
function step(): boolean {
  stepsLeft -= 1;
  return stepsLeft >= 0;
}

function mustStep() {
  if (!step()) throw new Error('The app was stopped');
}

interface DiskEntry {
  uri: string;
  exists: boolean;
}

const onDisk = {
  file: Object.getPrototypeOf(File.prototype),
  folder: Object.getPrototypeOf(Directory.prototype),
};
const { write, create, delete: deleteFile, moveSync, copySync } = onDisk.file;
const { create: createFolder, delete: deleteFolder } = onDisk.folder;

onDisk.file.write = function (this: DiskEntry, content: string | Uint8Array, options: object) {
  if (step()) return write.call(this, content, options);
  write.call(this, content.slice(0, content.length / 2), options);
  throw new Error('The app was stopped');
};

onDisk.file.create = function (this: DiskEntry, options: object) {
  mustStep();
  create.call(this, options);
};

onDisk.file.delete = function (this: DiskEntry) {
  mustStep();
  deleteFile.call(this);
};

// Android deletes the target before it moves or copies a file onto it.
for (const [name, relocate] of Object.entries({ moveSync, copySync })) {
  onDisk.file[name] = function (this: DiskEntry, target: File, options: { overwrite?: boolean }) {
    if (target.exists && options.overwrite) target.delete();
    mustStep();
    relocate.call(this, target, options);
  };
}

onDisk.folder.create = function (this: DiskEntry, options: object) {
  mustStep();
  createFolder.call(this, options);
};

onDisk.folder.delete = function (this: Directory) {
  for (const entry of this.list()) entry.delete();
  mustStep();
  deleteFolder.call(this);
};

export function emptyDisk(): void {
  stepsLeft = Number.POSITIVE_INFINITY;
  for (const root of [Paths.document, Paths.cache]) {
    for (const entry of root.list()) entry.delete();
  }
}

/**
 * Runs `work` repeatedly from the same state, with a crash at the first write, then at the second,
 * and so on until it completes. After each run, `check` sees the files as the next start of the app
 * would.
 */
export async function stopAtEveryWrite(story: {
  before?: () => unknown;
  work: () => unknown;
  check: (finished: boolean) => unknown;
}): Promise<void> {
  for (let steps = 0, finished = false; !finished; steps += 1) {
    emptyDisk();
    await story.before?.();
    stepsLeft = steps;
    try {
      await story.work();
    } catch (error) {
      if (stepsLeft >= 0) throw error;
    }
    finished = stepsLeft >= 0;
    stepsLeft = Number.POSITIVE_INFINITY;
    await story.check(finished);
  }
}
