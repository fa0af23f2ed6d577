import { type ArtifactTarget, artifactShareFileName } from '@wemblix/client/artifacts';
import { t } from '@wemblix/i18n';

import { copyAll } from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { canShareFiles, shareFile } from '../platform/shareFile';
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

/** Shares a file of a chat with other apps, and downloads it if it is missing. */
export async function openMobileArtifact(
  target: ArtifactTarget,
  artifactId: string,
  displayName: string,
  mimeType: string,
): Promise<void> {
  const file = await cacheMobileArtifact(target, artifactId, mimeType);
  await shareLocalFile(file, mimeType, displayName);
}
