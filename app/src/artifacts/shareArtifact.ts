import { type ArtifactTarget, artifactShareFileName } from '@wemblix/client/artifacts';
import { failureOf } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { isAppInForeground } from '../platform/appForeground';
import { copyAll } from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { canShareFiles, shareFile } from '../platform/shareFile';
import { useIsVisible, useTask } from '../ui/busyAction';
import { cacheMobileArtifact, SHARED_FILES } from './artifactCache';

/** Phones reject a second share sheet while one is open. */
let isSheetOpen = false;

/** Shares a local file with other apps, under a readable name. */
export async function shareLocalFile(
  file: FilePath,
  mimeType: string,
  displayName: string,
): Promise<void> {
  const folder = file.at(-1) || 'attachment';
  const copy: FilePath = [...SHARED_FILES, folder, artifactShareFileName(displayName, mimeType)];
  if (isSheetOpen) return;
  isSheetOpen = true;
  try {
    copyAll(file, copy);
    if (!(await canShareFiles())) throw new Error(t('Saved {name} locally', { name: displayName }));
    await shareFile(copy, mimeType);
  } finally {
    isSheetOpen = false;
  }
}

type OpenSheet = () => Promise<void>;

/** Downloads a file of a chat if it is missing. Resolves to a function that shares it with other apps. */
export async function downloadMobileArtifact(
  target: ArtifactTarget,
  artifactId: string,
  displayName: string,
  mimeType: string,
): Promise<OpenSheet> {
  const file = await cacheMobileArtifact(target, artifactId, mimeType);
  return () => shareLocalFile(file, mimeType, displayName);
}

/**
 * For buttons that share what has to be downloaded first. `share` rejects with the error of the download.
 * If the user has left the screen meanwhile, it shows nothing: the share sheet would cover another chat,
 * and the file could be sent to the wrong person.
 */
export function useShareSheet() {
  const { busy, run } = useTask();
  const isVisible = useIsVisible();
  const share = async (download: () => Promise<OpenSheet>): Promise<void> => {
    let downloading: Promise<OpenSheet> | undefined;
    await run(() => {
      downloading = download();
      return failureOf(downloading);
    });
    if (!isVisible()) return;
    const open = await downloading;
    if (isAppInForeground()) await open?.();
  };
  return { isDownloading: busy, share };
}
