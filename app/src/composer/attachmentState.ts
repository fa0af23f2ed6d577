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
import { registerUserCache } from '../session/sessionHooks';
import type { MenuAction } from '../ui/menu';

/** The user's limits for the size and number of files. */
export type UploadConfig = Pick<Me, 'maxUploadSizeBytes' | 'maxAttachmentsPerMessage'>;

interface AttachmentState {
  pending: readonly PendingAttachment[];
  /** Lists the files that were skipped, and why. */
  notice: string | null;
  /** True while a share is being read, which disables attaching and sending. */
  isImporting: boolean;
  /** Number of pickers that have closed and whose files are still being read. */
  reading: number;
}

export type AttachmentStore = ObservableStore<AttachmentState>;

const nothingAttached: AttachmentState = {
  pending: [],
  notice: null,
  isImporting: false,
  reading: 0,
};

/** By conversation, the one closed last at the end. Files are kept until they are sent or removed. */
const stores = new Map<string, AttachmentStore>();
registerUserCache(() => stores.clear());

function openStore(threadKey: string): AttachmentStore {
  const store = stores.get(threadKey) ?? createObservableStore(nothingAttached);
  stores.set(threadKey, store);
  return store;
}

/** In characters of base64. More would endanger the app on phones with little memory. */
const MAX_KEPT_LENGTH = 40_000_000;

/** If all files need too much memory, drops those of the conversations closed first. */
function closeStore(threadKey: string, store: AttachmentStore) {
  // The user has changed.
  if (stores.get(threadKey) !== store) return;
  store.update((state) => ({ ...state, notice: null }));
  stores.delete(threadKey);
  stores.set(threadKey, store);
  let length = 0;
  for (const [key, { getSnapshot }] of [...stores].reverse()) {
    for (const { contentBase64 } of getSnapshot().pending) length += contentBase64.length;
    if (length > MAX_KEPT_LENGTH && key !== threadKey) stores.delete(key);
  }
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
  readOnly: boolean,
  uploadConfig: UploadConfig | null,
): ThreadAttachments {
  const { t: translate } = useI18n();
  const threadKey = conversationId(conversation);
  const [store] = useState(() => openStore(threadKey));
  const state = useSyncExternalStore(store.subscribe, store.getSnapshot);
  useEffect(() => () => closeStore(threadKey, store), [threadKey, store]);
  const maxBytes = attachmentMaxBytes(uploadConfig);
  const maxCount = attachmentMaxCount(uploadConfig);

  const attach = async (source: Source): Promise<boolean> => {
    if (!threadKey) return false;
    const pending = attachmentsOf(store, threadKey).length;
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
    }
  };
  useFileDrop(
    threadKey || null,
    ({ files, skipped }) =>
      void attach(({ onChosen, ...limits }) => {
        onChosen();
        return readDroppedFiles(files, limits, skipped);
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
      if (source && !store.getSnapshot().isImporting) attach(source).catch(() => {});
    },
    pickCreativeFile: (mediaTypes) => attach((options) => pickOneFile(options, mediaTypes)),
    shareImporting: state.isImporting,
    importingShare: () => store.getSnapshot().isImporting,
    readingFiles: state.reading > 0,
    store,
  };
}

export const attachmentsOf = (store: AttachmentStore, threadKey: string): PendingAttachment[] =>
  attachmentsForThread(store.getSnapshot().pending, threadKey);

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
