import { t } from '@wemblix/i18n';

import { type Confirmation, confirmInAlert } from '../platform/alerts';
import { copyText } from '../platform/clipboard';

/** Shows an alert about text that can't be sent or saved, with a button to copy it. */
export async function offerCopy(
  text: string,
  alert: Pick<Confirmation, 'title' | 'message'>,
): Promise<void> {
  if (await confirmInAlert({ ...alert, confirm: t('Copy'), cancel: 'OK' }))
    await copyText(text).catch(() => {});
}
