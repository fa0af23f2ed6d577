/*
 * Turns drag and drop on the page into the events of `FileDropModule`. A drop notifies `starts` at
 * once, then describes the files and passes them to `arrivals`. Both document handlers read
 * `target`, which `setDropTarget` replaces, and they stay attached while either set has a
 * listener.
 */
import type { DroppedFile, FileDropEvent, FileDropModule } from './fileDrop';

export type { DroppedFile, FileDropEvent, FileDropModule };

const starts = new Set<() => void>();
const arrivals = new Set<(event: FileDropEvent) => void>();
let target = { enabled: false, maxFiles: 0 };

const holdsFiles = ({ dataTransfer }: DragEvent) => dataTransfer?.types.includes('Files');

/** Without `preventDefault`, the browser would open the file in place of the app. */
function allowDrop(event: DragEvent) {
  if (!holdsFiles(event) || !event.dataTransfer) return;
  event.preventDefault();
  // With 'none', the browser refuses the drop and fires no `drop` event, so `takeFiles` doesn't
  // check `enabled`.
  event.dataTransfer.dropEffect = target.enabled ? 'copy' : 'none';
}

async function takeFiles(event: DragEvent) {
  if (!holdsFiles(event)) return;
  event.preventDefault();
  // Files and limit are read before the first `await`: the browser empties `dataTransfer` after
  // the event, and `target` may change meanwhile.
  const dropped = [...(event.dataTransfer?.files ?? [])];
  const { maxFiles } = target;
  for (const listener of starts) listener();
  // With a maximum of 2 and three files, two are described and the third is only named in
  // `skipped`.
  const files = await Promise.all(dropped.slice(0, maxFiles).map(describe));
  const skipped = dropped.slice(maxFiles).map(({ name }) => name);
  for (const listener of arrivals) listener({ files, skipped });
}

async function describe(file: File): Promise<DroppedFile> {
  const { name, size, type: mimeType } = file;
  // Decoding gives the dimensions. An image that can't be decoded is still delivered, without
  // them.
  const picture =
    mimeType.startsWith('image/') && (await createImageBitmap(file).catch(() => null));
  const { width, height } = picture || {};
  if (picture) picture.close();
  // The URL keeps the file available until `release` revokes it.
  return { uri: URL.createObjectURL(file), name, size, mimeType, width, height };
}

function listen<Listener>(listeners: Set<Listener>, listener: Listener) {
  // Adding the same function twice has no effect.
  document.addEventListener('dragover', allowDrop);
  document.addEventListener('drop', takeFiles);
  listeners.add(listener);
  return {
    remove() {
      listeners.delete(listener);
      // Both sets share the document handlers, so these stay until the last listener of either is
      // gone.
      if (starts.size || arrivals.size) return;
      document.removeEventListener('dragover', allowDrop);
      document.removeEventListener('drop', takeFiles);
    },
  };
}

const browserDrops: FileDropModule = {
  setDropTarget(enabled, _maxBytes, maxFiles) {
    target = { enabled, maxFiles };
  },
  addListener: (name, listener) =>
    name === 'onDropStarted'
      ? listen(starts, listener as () => void)
      : listen(arrivals, listener as (event: FileDropEvent) => void),
  release: async (uri) => URL.revokeObjectURL(uri),
};

export const fileDropModule = (): FileDropModule => browserDrops;
