import { t } from '@wemblix/i18n';

import { type Confirmation, confirmInAlert } from '../platform/alerts';
import { copyText } from '../platform/clipboard';

/** Shows an alert about a text that has no place any more, with a button that copies it. */
export async function offerCopy(
  text: string,
  alert: Pick<Confirmation, 'title' | 'message'>,
): Promise<void> {
  if (await confirmInAlert({ ...alert, confirm: t('Copy'), cancel: 'OK' }))
    await copyText(text).catch(() => {});
}
