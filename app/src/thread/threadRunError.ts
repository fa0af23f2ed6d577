import {
  memberRunErrorRecovery,
  runErrorActionLabel,
  runErrorHasDiagnostics,
} from '@wemblix/client/runs';
import type { Run } from '@wemblix/schema/routines';
import { router } from 'expo-router';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { openModelSettings } from '../outbox/outboxRunner';
import { useRunError } from '../runs/runErrorReading';

type FailedRun = Pick<Run, 'id' | 'status' | 'error' | 'botId'>;

/** Returns the error of the latest run, and an action that may resolve it. */
export function useThreadRunError(
  run: FailedRun | null | undefined,
  botId: string | undefined,
  { modelsManaged = false } = {},
) {
  const { t } = useI18n();
  const failed = run?.status === 'failed' ? run : undefined;
  const runError = failed?.error ?? undefined;
  const normalizedRunError = useRunError(runError, { withResetDate: false });
  /** The run whose details are open. After another failure, they are closed again. */
  const [openRunId, setOpenRunId] = useState<string>();

  const { kind, recovery: anyRecovery } = normalizedRunError ?? {};
  const recovery = memberRunErrorRecovery(anyRecovery, { modelsManaged });
  const label = runErrorActionLabel(t, kind, recovery);
  const fix = () => {
    setOpenRunId(undefined);
    const target = failed?.botId ?? botId;
    if (recovery === 'model' && target)
      router.navigate({ pathname: '/bot-settings', params: { botId: target, focus: 'model' } });
    else openModelSettings();
  };
  return {
    runError,
    normalizedRunError,
    runErrorAction: label === undefined ? undefined : { label, onPress: fix },
    hasDetails: !normalizedRunError || runErrorHasDiagnostics(normalizedRunError),
    detailsOpen: failed !== undefined && openRunId === failed.id,
    setDetailsOpen: (open: boolean) => setOpenRunId(open ? failed?.id : undefined),
  };
}
