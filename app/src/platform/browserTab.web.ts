import { t } from '@wemblix/i18n';

import { confirmInAlert } from './alerts';

/**
 * Browsers open a tab only for a fresh press, which is over once a server was asked first. Then a
 * button offers the address.
 */
export async function openInBrowser(address: string): Promise<void> {
  if (navigator.userActivation?.isActive === false) {
    const title = new URL(address).host;
    if (!(await confirmInAlert({ title, message: address, confirm: t('Open') }))) return;
  }
  window.open(address, '_blank', 'noopener,noreferrer');
}
