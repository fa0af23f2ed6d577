/*
 * Takes an invitation code from a one-field sheet, checks its form and accepts the seat.
 */
import type { CreationAttempts } from '@wemblix/client/server';
import { INVITATION_CODE } from '@wemblix/schema/spaces';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { OneFieldSheet } from './oneFieldSheet';
import { acceptSeat } from './organizationChanges';

/** Sheet to join an organization with an invitation code. */
export function JoinTeam() {
  const { t } = useI18n();
  // Held in state so that each request from this sheet passes the same object, which lets a retry
  // build on the try before.
  const [attempts] = useState<CreationAttempts>({});
  return (
    <OneFieldSheet
      title={t('Join team')}
      label={t('Invitation code')}
      field={{ autoCapitalize: 'none', autoCorrect: false }}
      replacesRejected
      button={{ label: t('Join team') }}
      request={async (code) => {
        // A malformed code ends here, before any request.
        if (!INVITATION_CODE.test(code)) throw new Error(t('Invalid code'));
        return acceptSeat(attempts, code);
      }}
      onNotOpened={() => {
        throw new Error(t('Could not switch spaces'));
      }}
    />
  );
}
