/*
 * Routes dropped files from the native module to a conversation and turns them into attachments.
 * `useFileDrop` keeps a target in `targets` while its screen is focused, and the last target sets
 * the module's limits. `pendingDrops` is a queue that pairs each start of a drop with the arrival
 * of its files, so both events have to come in the same order. Files without a willing target are
 * released at once; the others are released by `readDroppedFiles`.
 */
import {
  type AttachmentLimits,
  type AttachmentPickResult,
  type AttachmentSkip,
  attachmentCountSkipReason,
  attachmentSkipReason,
  filterPickedAttachments,
  inferAttachmentMimeType,
  PERMISSION_DENIED,
} from '@wemblix/client/attachments';
import { ATTACHMENT_MAX_BYTES, ATTACHMENT_MAX_COUNT } from '@wemblix/schema/artifacts';
import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useRef } from 'react';

import {
  type DroppedFile,
  type FileDropEvent,
  type FileDropModule,
  fileDropModule,
} from '../platform/fileDrop';
import { deleteUri, readUriAsBase64 } from '../platform/pickedFile';
import { useLatestActions } from '../ui/latestActions';
import { contentPreview } from './filePickers';
import { prepareImage } from './prepareImage';

// Dropped files go to the focused conversation. They arrive some time after the drop, when another
// one may be focused, so the target of each drop is stored.

interface FileDropLimits {
  /**
   * When false, the target still covers those below it, so drops are refused rather than passed
   * down.
   */
  enabled: boolean;
  maxBytes: number;
  maxFiles: number;
}

interface DropTarget {
  /** Id of the conversation's group, or else of its bot. */
  key: string;
  onDrop: (event: FileDropEvent) => void;
  limits: FileDropLimits;
}

const DEFAULT_LIMITS: FileDropLimits = {
  enabled: true,
  maxBytes: ATTACHMENT_MAX_BYTES,
  maxFiles: ATTACHMENT_MAX_COUNT,
};

/** The last one is focused. */
const targets: DropTarget[] = [];
/** Target of each drop whose files haven't arrived yet, or null. */
const pendingDrops: (string | null)[] = [];
/**
 * Not empty while listening, which keeps `listen` from registering twice.
 */
let listeners: ReturnType<FileDropModule['addListener']>[] = [];

/**
 * Has to run after each change to `targets` or to a target's limits, because the module only knows
 * what it was last told.
 */
function updateModule() {
  const { enabled, maxBytes, maxFiles } = targets.at(-1)?.limits ?? {
    ...DEFAULT_LIMITS,
    enabled: false,
  };
  fileDropModule()?.setDropTarget(enabled, maxBytes, maxFiles);
}

function listen() {
  const module = fileDropModule();
  if (!module || listeners.length) return;
  listeners = [
    module.addListener('onDropStarted', () => {
      const top = targets.at(-1);
      // A refused drop is queued as null too. Without it, the next arrival would take the wrong
      // entry.
      pendingDrops.push(top?.limits.enabled ? top.key : null);
    }),
    module.addListener('onFilesDropped', (event) => {
      const key = pendingDrops.shift();
      // Compares keys, not objects, so a conversation that was removed and added again in the
      // meantime still gets its files. Null matches no target.
      const target = targets.findLast((each) => each.key === key);
      // Checked again, because the target may have been disabled since the drop started.
      if (!target?.limits.enabled) void releaseAll(event.files);
      else if (event.files.length || event.skipped?.length) target.onDrop(event);
      // The last target may have been removed while this drop was pending, and the listeners were
      // kept for it.
      stopListening();
    }),
  ];
}

function stopListening() {
  // Files of a pending drop still have to be received and released, even if no target is left.
  if (targets.length || pendingDrops.length) return;
  for (const listener of listeners) listener.remove();
  listeners = [];
}

/** Registers a handler for dropped files, which takes precedence over earlier ones. */
export function addDropTarget(
  key: string,
  onDrop: (event: FileDropEvent) => void,
  limits: FileDropLimits = DEFAULT_LIMITS,
): { update: (limits: FileDropLimits) => void; remove: () => void } {
  const target = { key, onDrop, limits };
  targets.push(target);
  listen();
  updateModule();
  return {
    update(changed) {
      target.limits = changed;
      updateModule();
    },
    remove() {
      const index = targets.indexOf(target);
      // A second call finds no index and must not remove another target: `splice(-1, 1)` would
      // take the last one.
      if (index >= 0) targets.splice(index, 1);
      updateModule();
      stopListening();
    },
  };
}

export const releaseDroppedFile = async (uri: string): Promise<void> =>
  fileDropModule()?.release(uri);

/**
 * One failed release doesn't stop the others. Files without an address have nothing to release.
 */
const releaseAll = (files: readonly DroppedFile[]) =>
  Promise.allSettled(files.map(({ uri }) => uri && releaseDroppedFile(uri)));

/** Accepts dropped files while the screen is focused, unless `key` is null. */
export function useFileDrop(
  key: string | null,
  onDrop: (event: FileDropEvent) => void,
  limits: FileDropLimits,
): void {
  const { enabled, maxBytes, maxFiles } = limits;
  // Keeps `onDrop` and `limits` out of the dependencies below, so that a change of either doesn't
  // itself register the target anew.
  const latest = useLatestActions({ onDrop, limits: () => limits });
  const target = useRef<ReturnType<typeof addDropTarget>>(undefined);
  useFocusEffect(
    useCallback(() => {
      if (!key) return;
      const added = addDropTarget(key, latest.onDrop, latest.limits());
      target.current = added;
      return () => {
        added.remove();
        target.current = undefined;
      };
    }, [key, latest]),
  );
  // Compares the three values, so a new `limits` object with the same content causes no update.
  useEffect(
    () => target.current?.update({ enabled, maxBytes, maxFiles }),
    [enabled, maxBytes, maxFiles],
  );
}

/** Reads dropped files. `refused` contains the names of files beyond the maximum number. */
export async function readDroppedFiles(
  files: readonly DroppedFile[],
  limits: AttachmentLimits,
  refused: readonly string[] = [],
): Promise<AttachmentPickResult> {
  const prepared: string[] = [];
  try {
    const read = await filterPickedAttachments(files, limits, async (file, hasRoom) => {
      // Scaling is skipped for files beyond the limit, since they won't be attached.
      const scaled = hasRoom && (await scaledImage(file));
      if (scaled) prepared.push(scaled.uri);
      return readDroppedFile(scaled || file, limits, hasRoom);
    });
    const tooMany = attachmentCountSkipReason(limits.maxCount);
    return {
      ...read,
      skipped: [...refused.map((name) => ({ name, reason: tooMany })), ...read.skipped],
    };
  } finally {
    // Also runs if reading fails. The previews are data URLs, so they don't need these files. The
    // `async` wrapper turns an error thrown by `deleteUri` into a rejection that `allSettled`
    // absorbs.
    await Promise.allSettled([releaseAll(files), ...prepared.map(async (uri) => deleteUri(uri))]);
  }
}

/** Returns null unless the file is an image that needs scaling. */
async function scaledImage({ uri, name, mimeType, width, height }: DroppedFile) {
  const isImage = inferAttachmentMimeType(name, mimeType)?.startsWith('image/');
  if (!isImage || !uri || !width || !height) return null;
  const image = await prepareImage({ uri, name, mimeType, width, height });
  // An unchanged address means that no scaled copy was made, so there is none to delete later.
  return image.uri === uri ? null : { ...image, mimeType: image.mimeType ?? undefined };
}

async function readDroppedFile(file: DroppedFile, limits: AttachmentLimits, hasRoom: boolean) {
  const { uri, name, size = 0 } = file;
  const mimeType = inferAttachmentMimeType(name, file.mimeType);
  const unread = { name, mimeType, size, contentBase64: '' };
  // Checks type and reported size before reading. A missing size counts as 0 here, and `maxBytes`
  // is passed on to the read as well.
  if (!hasRoom || attachmentSkipReason(unread, limits)) return unread;
  const denied: AttachmentSkip = { name, reason: PERMISSION_DENIED };
  if (!uri) return denied;
  const content = await readUriAsBase64(uri, limits.maxBytes).catch(() => null);
  if (!content) return denied;
  // `content` comes after `unread`, so its values replace the empty placeholder.
  return { ...unread, ...content, previewUri: contentPreview(mimeType, content.contentBase64) };
}
