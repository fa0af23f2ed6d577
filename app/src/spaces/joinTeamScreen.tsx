import type { CreationAttempts } from '@wemblix/client/server';
import { INVITATION_CODE } from '@wemblix/schema/spaces';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { LEAVING, useBusyAction } from '../ui/busyAction';
import { OneFieldSheet } from './oneFieldSheet';
import { joinTeamSeat } from './organizationSwitching';

/** Sheet to join an organization with an invitation code. */
export function JoinTeam() {
  const { t } = useI18n();
  const { busy, error, run } = useBusyAction();
  const [attempts] = useState<CreationAttempts>({});

  const join = async (code: string) => {
    if (!INVITATION_CODE.test(code)) throw new Error(t('Invalid code'));
    if (!(await joinTeamSeat(code, attempts))) throw new Error(t('Could not switch spaces'));
    return LEAVING;
  };

  return (
    <OneFieldSheet
      title={t('Join team')}
      label={t('Invitation code')}
      field={{ autoCapitalize: 'none', autoCorrect: false }}
      button={{ label: t('Join team') }}
      busy={busy}
      error={error}
      onSubmit={(code) => run(() => join(code), undefined, t('Join team'))}
    />
  );
}
