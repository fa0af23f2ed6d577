import { captureSession, errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { showAlert } from '../platform/alerts';

/**
 * Runs a task, and shows its error in an alert, unless the session has changed meanwhile. Resolves to false
 * if the task failed.
 */
export async function showFailure(
  task: () => Promise<unknown>,
  title: string,
  isWanted = () => true,
): Promise<boolean> {
  const isSameSession = captureSession();
  try {
    await task();
    return true;
  } catch (error) {
    if (isSameSession() && isWanted()) void showAlert(title, errorText(error, t('Try again.')));
    return false;
  }
}
