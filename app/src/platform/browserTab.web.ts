import { t } from '@wemblix/i18n';

import { confirmInAlert } from './alerts';

/**
 * Browsers only open a tab in response to a recent user action, which has expired if a request was
 * awaited first. In that case an alert with a button offers the address.
 */
export async function openInBrowser(address: string): Promise<void> {
  if (navigator.userActivation?.isActive === false) {
    const title = new URL(address).host;
    if (!(await confirmInAlert({ title, message: address, confirm: t('Open') }))) return;
  }
  window.open(address, '_blank', 'noopener,noreferrer');
}
