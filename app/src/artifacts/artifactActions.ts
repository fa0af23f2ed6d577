import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { confirmInAlert, showAlert } from '../platform/alerts';
import { captureApiRequestContext } from '../server/requestContext';
import { removeArtifact } from './artifactRequests';

/** Deletes a file and all its versions after a confirmation. Resolves to whether it is deleted. */
export async function deleteArtifact(
  { id, name }: { id: string; name: string },
  versionCount: number,
): Promise<boolean> {
  try {
    const requestContext = await captureApiRequestContext();
    const isConfirmed = await confirmInAlert({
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
    return isConfirmed;
  } catch (error) {
    await showAlert(t('Could not delete this artifact'), errorText(error, t('Try again.')));
    return false;
  }
}
