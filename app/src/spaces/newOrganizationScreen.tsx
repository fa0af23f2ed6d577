/*
 * Asks for a name in a one-field sheet, creates the organization and hands its default space to
 * the sheet to open. If that space can't be opened, the user gets an alert and the start route.
 */
import type { CreationAttempts } from '@wemblix/client/server';
import { wordFor } from '@wemblix/i18n';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { showAlert } from '../platform/alerts';
import { replaceAllScreens } from '../signIn/signInRoutes';
import { OneFieldSheet } from './oneFieldSheet';
import { createOrganization } from './organizationChanges';

/** Sheet to create an organization and switch to it. */
export function NewOrganization() {
  const { t, locale } = useI18n();
  // One object for the life of the sheet, so that a retry after a lost response can be matched
  // with the first request.
  const [attempts] = useState<CreationAttempts>({});
  return (
    <OneFieldSheet
      title={t('Create organization')}
      label={wordFor('nameOfThing', locale)}
      field={{ maxLength: 60 }}
      button={{ label: t('Create'), busyLabel: t('Creating…') }}
      request={async (name) => (await createOrganization(attempts, name)).defaultSpaceId}
      onNotOpened={() => {
        // The organization exists and can be selected in the title menu.
        void showAlert(t('Could not switch spaces'), t('Try again.'));
        // The alert isn't awaited, so the route changes while it may still be showing.
        replaceAllScreens('/');
      }}
    />
  );
}
