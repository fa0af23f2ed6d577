import { createObservableStore } from '@wemblix/client/state';
import { attachmentMaxBytes, attachmentMaxCount } from '@wemblix/schema/artifacts';
import { useNavigation } from 'expo-router';
import { type RefObject, useEffect, useEffectEvent, useSyncExternalStore } from 'react';

import { readSharedFiles } from '../attachments/filePickers';
import {
  getIncomingShare,
  isIncomingShareCurrent,
  retryIncomingShare,
  takeIncomingShare,
} from '../attachments/incomingShare';
import { useServerReachable } from '../server/serverReachable';
import {
  type AttachmentStore,
  addAttachments,
  attachmentsOf,
  type ThreadAttachments,
  type UploadConfig,
} from './attachmentState';
import type { ComposerDraftScope } from './composerDrafts';
import { insertIntoComposer } from './insertText';
import type { ComposerHandle } from './threadComposer';

/** Incremented if a conversation is closed during an import: the next open one gets the share. */
const interruptions = createObservableStore(0);

interface ShareImport {
  attachments: ThreadAttachments;
  composerRef: RefObject<ComposerHandle | null>;
  draftScope: ComposerDraftScope | null;
  readOnly: boolean;
  /** Id of the conversation's group, or else of its bot. */
  threadKey: string;
  uploadConfig: UploadConfig | null;
}

/** Adds files and text shared by another app to the open conversation. */
export function useIncomingShareImport(options: ShareImport): void {
  const { attachments, composerRef, draftScope, readOnly, threadKey, uploadConfig } = options;
  const { store } = attachments;
  const navigation = useNavigation();
  // Offline, the default limits apply.
  const hasLimits = !useServerReachable() || uploadConfig !== null;
  const interruption = useSyncExternalStore(interruptions.subscribe, interruptions.getSnapshot);
  const insert = useEffectEvent((text: string) =>
    insertIntoComposer(composerRef.current, draftScope, text),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: an interruption starts another import
  useEffect(() => {
    if (!threadKey || readOnly || !hasLimits || !navigation.isFocused()) return;
    let isCancelled = false;
    void importShare({ store, threadKey, uploadConfig, insert, isCancelled: () => isCancelled });
    return () => {
      isCancelled = true;
    };
  }, [store, threadKey, readOnly, hasLimits, uploadConfig, navigation, interruption]);
}

interface ImportOptions {
  store: AttachmentStore;
  threadKey: string;
  uploadConfig: UploadConfig | null;
  insert: (text: string) => void;
  /** True once the conversation was closed. */
  isCancelled: () => boolean;
}

async function importShare({ store, threadKey, uploadConfig, insert, isCancelled }: ImportOptions) {
  const waiting = getIncomingShare();
  if (store.getSnapshot().isImporting || !waiting?.isAssigned) return;
  if (waiting.threadKey && waiting.threadKey !== threadKey) return;
  const share = takeIncomingShare();
  if (!share) return;

  const setImporting = (isImporting: boolean) =>
    store.update((state) => ({ ...state, isImporting }));
  const maxCount = attachmentMaxCount(uploadConfig);
  const pending = attachmentsOf(store, threadKey).length;
  setImporting(true);
  try {
    const limits = { pending, maxBytes: attachmentMaxBytes(uploadConfig), maxCount };
    const { failedFiles, ...read } = await readSharedFiles(share.files, limits);
    if (isCancelled() || !isIncomingShareCurrent(share)) return;
    if (failedFiles.length)
      retryIncomingShare({ ...share, text: '', files: failedFiles, threadKey });
    addAttachments(store, threadKey, maxCount, read);
    if (share.text) insert(share.text);
  } finally {
    setImporting(false);
    if (isCancelled() && isIncomingShareCurrent(share)) {
      retryIncomingShare(share);
      interruptions.update((count) => count + 1);
    }
  }
}
