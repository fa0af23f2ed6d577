/*
 * Asks the user before deleting an artifact and reports a failure in an alert. The request context
 * is captured before the question, so the deletion uses the one from when the user asked for it.
 */
import { t } from '@wemblix/i18n';

import { confirmInAlert } from '../platform/alerts';
import { captureApiRequestContext } from '../server/requestContext';
import { showFailure } from '../ui/failureAlert';
import { removeArtifact } from './artifactRequests';

/** Deletes a file and all its versions after a confirmation. Resolves to whether it is deleted. */
export async function deleteArtifact(
  { id, name }: { id: string; name: string },
  versionCount: number,
): Promise<boolean> {
  let isConfirmed = false;
  const isDone = await showFailure(async () => {
    const requestContext = await captureApiRequestContext();
    isConfirmed = await confirmInAlert({
      title: t('Delete "{name}"?', { name }),
      message:
        versionCount > 1
          ? t("This deletes all {count} versions of this artifact. This can't be undone.", {
              count: versionCount,
            })
          : t("This can't be undone."),
      confirm: t('Delete'),
      destructive: true,
    });
    if (isConfirmed) await removeArtifact(id, { requestContext });
  }, t('Could not delete this artifact'));
  // Declining is no failure, so `isDone` alone would be true for a file that still exists.
  return isDone && isConfirmed;
}
