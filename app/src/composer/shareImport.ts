/*
 * Moves a pending share into the conversation it is addressed to. An effect waits until the
 * conversation is editable and focused and its upload limits are settled. The import then takes
 * the share, inserts its text at once and reads its files asynchronously. Files that fail go back
 * as a new pending share, and the others join the attachment store, whose importing count is
 * raised meanwhile.
 */
import { attachmentMaxBytes, attachmentMaxCount } from '@wemblix/schema/artifacts';
import { useNavigation } from 'expo-router';
import { type RefObject, useEffect, useEffectEvent } from 'react';

import { readSharedFiles } from '../attachments/filePickers';
import {
  getIncomingShare,
  retryIncomingShare,
  takeIncomingShare,
} from '../attachments/incomingShare';
import { useServerReachable } from '../server/reachability';
import { captureUser } from '../session/requestScope';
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
  const insert = useEffectEvent((text: string) =>
    insertIntoComposer(composerRef.current, draftScope, text),
  );
  useEffect(() => {
    if (!threadKey || readOnly || !hasLimits || !navigation.isFocused()) return;
    void importShare({ store, threadKey, uploadConfig, insert });
  }, [store, threadKey, readOnly, hasLimits, uploadConfig, navigation]);
}

interface ImportOptions {
  store: AttachmentStore;
  threadKey: string;
  uploadConfig: UploadConfig | null;
  insert: (text: string) => void;
}

/** Continues when the conversation is closed, whose files are kept. */
async function importShare({ store, threadKey, uploadConfig, insert }: ImportOptions) {
  // Checked before the share is taken, so that one addressed to another conversation stays
  // pending.
  if (getIncomingShare()?.threadKey !== threadKey) return;
  const share = takeIncomingShare();
  if (!share) return;

  // At once, while the composer exists.
  if (share.text) insert(share.text);
  const isSameUser = captureUser();
  // Changes the count relative to its current value, so overlapping imports add up: two at once
  // give 2, then 1, then 0.
  const count = (change: number) =>
    store.update((state) => ({ ...state, importing: state.importing + change }));
  const maxCount = attachmentMaxCount(uploadConfig);
  const pending = attachmentsOf(store, threadKey).length;
  count(1);
  try {
    const limits = { pending, maxBytes: attachmentMaxBytes(uploadConfig), maxCount };
    const { failedFiles, ...read } = await readSharedFiles(share.files, limits);
    // The text was inserted before the files were read, so it is blanked here; a retry would
    // otherwise insert it twice.
    if (failedFiles.length && isSameUser())
      retryIncomingShare({ ...share, text: '', files: failedFiles });
    addAttachments(store, threadKey, maxCount, read);
  } finally {
    // Also runs when reading throws, or the store would report an import forever.
    count(-1);
  }
}
