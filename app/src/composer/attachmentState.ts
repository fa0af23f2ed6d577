import {
  type AttachmentPickResult,
  type AttachmentSkip,
  attachmentCountSkipReason,
  attachmentsForThread,
  formatAttachmentSkip,
  type PendingAttachment,
  UNSUPPORTED_TYPE,
} from '@wemblix/client/attachments';
import { type Conversation, conversationId } from '@wemblix/client/chats';
import { createObservableStore, type ObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { Me } from '@wemblix/schema/account';
import { attachmentMaxBytes, attachmentMaxCount } from '@wemblix/schema/artifacts';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { useI18n } from '../appearance/language';
import { readDroppedFiles, useFileDrop } from '../attachments/droppedFiles';
import {
  type PickOptions,
  pickDocuments,
  pickFromLibrary,
  takePhoto,
} from '../attachments/filePickers';
import { captureUser } from '../session/requestScope';
import { registerUserCache } from '../session/sessionHooks';
import type { MenuAction } from '../ui/menu';
import { readAttachedFiles, storeAttachedFiles } from './attachedFiles';
import type { ComposerDraftScope } from './composerDrafts';

/** The user's limits for the size and number of files. */
export type UploadConfig = Pick<Me, 'maxUploadSizeBytes' | 'maxAttachmentsPerMessage'>;

interface AttachmentState {
  pending: readonly PendingAttachment[];
  /** Lists the files that were skipped, and why. */
  notice: string | null;
  /** Number of shares that are being read, which disables attaching and sending. */
  importing: number;
  /** Number of pickers that have closed and whose files are still being read. */
  reading: number;
}

export type AttachmentStore = ObservableStore<AttachmentState>;

const nothingAttached: AttachmentState = {
  pending: [],
  notice: null,
  importing: 0,
  reading: 0,
};

interface OpenFiles {
  store: AttachmentStore;
  /** Number of screens and pickers that use them. */
  uses: number;
  /** Returns false if the files could not be stored, or if the user has changed. */
  save: () => boolean;
}

/** By conversation. Once they are stored, they are only in memory while they are used. */
const openFiles = new Map<string, OpenFiles>();
registerUserCache(() => openFiles.clear());

function filesOf(threadKey: string, draftScope: ComposerDraftScope | null): OpenFiles {
  const known = openFiles.get(threadKey);
  if (known) return known;
  const pending = draftScope ? readAttachedFiles(draftScope) : [];
  const store = createObservableStore<AttachmentState>({ ...nothingAttached, pending });
  const isSameUser = captureUser();
  const save = () =>
    draftScope !== null &&
    isSameUser() &&
    storeAttachedFiles(draftScope, store.getSnapshot().pending);
  store.subscribe(save);
  const files = { store, uses: 0, save };
  openFiles.set(threadKey, files);
  return files;
}

/** Returns a function to call once the files are no longer used. */
function holdFiles(threadKey: string, files: OpenFiles): () => void {
  files.uses += 1;
  return () => {
    files.uses -= 1;
    const isUsed = files.uses > 0 || files.store.getSnapshot().importing > 0;
    if (!isUsed && files.save()) openFiles.delete(threadKey);
  };
}

export interface ThreadAttachments {
  pendingAttachments: readonly PendingAttachment[];
  setPendingAttachments: (
    change: (pending: readonly PendingAttachment[]) => readonly PendingAttachment[],
  ) => void;
  /** Attachments of the open conversation. */
  activePendingAttachments: PendingAttachment[];
  attachmentNotice: string | null;
  setAttachmentNotice: (notice: string | null) => void;
  /** Items of the "+" menu, and their handler. */
  attachActions: MenuAction[];
  attachFrom: (actionId: string) => void;
  /** Picks one file of the given types, such as "image". Resolves to true if it was attached. */
  pickCreativeFile: (mediaTypes: readonly string[]) => Promise<boolean>;
  /** Whether a share is being read: at the last render, and currently. */
  shareImporting: boolean;
  importingShare: () => boolean;
  /** True while chosen files are being read, but not while the picker is open. */
  readingFiles: boolean;
  store: AttachmentStore;
}

type Source = (options: Required<PickOptions>) => Promise<AttachmentPickResult>;

const sourcesFor = (chat: Conversation): Record<string, Source> => ({
  library: pickFromLibrary,
  camera: (options) => takePhoto(options, chat),
  file: pickDocuments,
});

/** Needs a different `key` for each conversation. */
export function useThreadAttachments(
  conversation: Conversation,
  draftScope: ComposerDraftScope | null,
  readOnly: boolean,
  uploadConfig: UploadConfig | null,
): ThreadAttachments {
  const { t: translate } = useI18n();
  const threadKey = conversationId(conversation);
  const [files] = useState(() => filesOf(threadKey, draftScope));
  const { store } = files;
  const state = useSyncExternalStore(store.subscribe, store.getSnapshot);
  useEffect(() => holdFiles(threadKey, files), [threadKey, files]);
  const maxBytes = attachmentMaxBytes(uploadConfig);
  const maxCount = attachmentMaxCount(uploadConfig);

  const attach = (source: Source) => attachFiles(threadKey, files, source, { maxBytes, maxCount });
  useFileDrop(
    threadKey || null,
    ({ files: dropped, skipped }) =>
      void attach(({ onChosen, ...limits }) => {
        onChosen();
        return readDroppedFiles(dropped, limits, skipped);
      }),
    { enabled: !readOnly && threadKey !== '', maxBytes, maxFiles: maxCount },
  );

  return {
    pendingAttachments: state.pending,
    setPendingAttachments: (change) =>
      store.update((current) => ({ ...current, pending: change(current.pending) })),
    activePendingAttachments: attachmentsForThread(state.pending, threadKey),
    attachmentNotice: state.notice,
    setAttachmentNotice: (notice) => store.update((current) => ({ ...current, notice })),
    attachActions: [
      {
        id: 'library',
        title: translate('Photo library'),
        image: require('../../assets/pickPhoto.png'),
      },
      { id: 'camera', title: translate('Camera'), image: require('../../assets/pickCamera.png') },
      { id: 'file', title: translate('File'), image: require('../../assets/pickFile.png') },
    ],
    attachFrom(actionId) {
      const source = sourcesFor(conversation)[actionId];
      // Errors are ignored: the user sees that nothing was attached.
      if (source && store.getSnapshot().importing === 0) attach(source).catch(() => {});
    },
    pickCreativeFile: (mediaTypes) => attach((options) => pickOneFile(options, mediaTypes)),
    shareImporting: state.importing > 0,
    importingShare: () => store.getSnapshot().importing > 0,
    readingFiles: state.reading > 0,
    store,
  };
}

export const attachmentsOf = (store: AttachmentStore, threadKey: string): PendingAttachment[] =>
  attachmentsForThread(store.getSnapshot().pending, threadKey);

/** Not in the hook: the React Compiler can't compile `finally`. */
async function attachFiles(
  threadKey: string,
  files: OpenFiles,
  source: Source,
  { maxBytes, maxCount }: Pick<PickOptions, 'maxBytes' | 'maxCount'>,
): Promise<boolean> {
  if (!threadKey) return false;
  const { store } = files;
  const pending = attachmentsOf(store, threadKey).length;
  // The screen may close while a picker is open.
  const release = holdFiles(threadKey, files);
  let isReading = false;
  const count = (change: number) =>
    store.update((current) => ({ ...current, reading: current.reading + change }));
  const onChosen = () => {
    isReading = true;
    count(1);
  };
  try {
    const result = await source({ pending, maxBytes, maxCount, onChosen });
    return addAttachments(store, threadKey, maxCount, result);
  } finally {
    if (isReading) count(-1);
    release();
  }
}

async function pickOneFile(
  options: PickOptions,
  mediaTypes: readonly string[],
): Promise<AttachmentPickResult> {
  const maxCount = Math.min(options.maxCount, options.pending + 1);
  const picked = await pickDocuments({ ...options, maxCount });
  const fits = ({ mimeType }: { mimeType: string }) =>
    mediaTypes.includes(mimeType.split('/', 1)[0] ?? '');
  return {
    attachments: picked.attachments.filter(fits),
    skipped: [
      ...picked.skipped,
      ...picked.attachments
        .filter((file) => !fits(file))
        .map(({ name }) => ({ name, reason: UNSUPPORTED_TYPE })),
    ],
  };
}

/** Checks the limit again, since other files may have been attached while the picker was open. */
export function addAttachments(
  store: AttachmentStore,
  threadKey: string,
  maxCount: number,
  { attachments, skipped }: AttachmentPickResult,
): boolean {
  const state = store.getSnapshot();
  const room = Math.max(0, maxCount - attachmentsOf(store, threadKey).length);
  const added = attachments.slice(0, room).map((file) => ({ ...file, threadKey }));
  const tooMany = attachments.slice(room).map(({ name }) => ({
    name,
    reason: attachmentCountSkipReason(maxCount),
  }));
  store.set({
    ...state,
    pending: [...state.pending, ...added],
    notice: skippedNotice([...skipped, ...tooMany]),
  });
  return added.length > 0;
}

const skippedNotice = (skipped: readonly AttachmentSkip[]): string | null =>
  skipped.length
    ? t('Skipped {items}', {
        items: skipped.map((skip) => formatAttachmentSkip(skip, t)).join(', '),
      })
    : null;
