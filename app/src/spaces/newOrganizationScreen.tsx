import type { CreationAttempts } from '@wemblix/client/server';
import { wordFor } from '@wemblix/i18n';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { showAlert } from '../platform/alerts';
import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { replaceAllScreens } from '../signIn/signInRoutes';
import { LEAVING, useBusyAction } from '../ui/busyAction';
import { OneFieldSheet } from './oneFieldSheet';
import { createOrganization } from './organizationChanges';
import { switchOrganization } from './organizationSwitching';
import { refreshOrganizations, useOrganizations } from './organizations';

const NO_ORGANIZATIONS = { activeOrganizationId: '', organizations: [] };

/** Sheet to create an organization and switch to it. */
export function NewOrganization() {
  const { t, locale } = useI18n();
  const { data: list = NO_ORGANIZATIONS } = useOrganizations();
  const { busy, error, run } = useBusyAction();
  const [attempts] = useState<CreationAttempts>({});

  const create = async (name: string) => {
    const session = captureRequestScope();
    const organization = await createOrganization(attempts, name);
    if (!isContextCurrent(session)) return LEAVING;
    if (!(await switchOrganization(organization, list)) && isContextCurrent(session)) {
      // The organization exists and can be selected in the title menu.
      void refreshOrganizations();
      void showAlert(t('Could not switch spaces'), t('Try again.'));
      replaceAllScreens('/');
    }
    return LEAVING;
  };

  return (
    <OneFieldSheet
      title={t('Create organization')}
      label={wordFor('nameOfThing', locale)}
      field={{ maxLength: 60 }}
      button={{ label: t('Create'), busyLabel: t('Creating…') }}
      busy={busy}
      error={error}
      onSubmit={(name) => run(() => create(name), undefined, t('Create organization'))}
    />
  );
}
