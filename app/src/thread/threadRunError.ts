/*
 * Turns the latest run into the error state of a conversation: the normalized error, an action
 * that may resolve it, and whether its details are open. A run that has not failed yields no
 * error. The time at which the run ended feeds the reading of the error, as the start of a retry
 * delay.
 */
import {
  memberRunErrorRecovery,
  runErrorActionLabel,
  runErrorHasDiagnostics,
} from '@wemblix/client/runs';
import { serverNow } from '@wemblix/client/state';
import type { Run } from '@wemblix/schema/routines';
import { router } from 'expo-router';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { openModelSettings } from '../outbox/outboxRunner';
import { endOfRun, useRunError } from '../runs/runErrorReading';

type FailedRun = Pick<Run, 'id' | 'status' | 'error' | 'botId' | 'completedAt'>;

/** Returns when the run has ended. Until the server sends that, returns when its error arrived. */
function useEndOfRun(failed: FailedRun | undefined): number | undefined {
  // The arrival time is kept per run, so rerenders do not move it. A different run id replaces it
  // during render, and the comparison stops the repetition.
  const [arrival, setArrival] = useState({ runId: failed?.id, time: serverNow() });
  if (arrival.runId !== failed?.id) setArrival({ runId: failed?.id, time: serverNow() });
  return failed && (endOfRun(failed) ?? arrival.time);
}

/** Returns the error of the latest run, and an action that may resolve it. */
export function useThreadRunError(
  run: FailedRun | null | undefined,
  botId: string | undefined,
  { modelsManaged = false } = {},
) {
  const { t } = useI18n();
  const failed = run?.status === 'failed' ? run : undefined;
  const runError = failed?.error ?? undefined;
  const endedAt = useEndOfRun(failed);
  const normalizedRunError = useRunError(runError, { endedAt, withResetDate: false });
  /** The run whose details are open. After another failure, they are closed again. */
  const [openRunId, setOpenRunId] = useState<string>();

  const { kind, recovery: anyRecovery } = normalizedRunError ?? {};
  const recovery = memberRunErrorRecovery(anyRecovery, { modelsManaged });
  const label = runErrorActionLabel(t, kind, recovery);
  // Changing the model needs a bot: the one of the run, or else the one of the conversation.
  // Without either, and for other recoveries, the model settings open.
  const fix = () => {
    setOpenRunId(undefined);
    const target = failed?.botId ?? botId;
    if (recovery === 'model' && target)
      router.navigate({ pathname: '/bot-settings', params: { botId: target, focus: 'model' } });
    else openModelSettings();
  };
  return {
    runError,
    endedAt,
    normalizedRunError,
    runErrorAction: label === undefined ? undefined : { label, onPress: fix },
    hasDetails: !normalizedRunError || runErrorHasDiagnostics(normalizedRunError),
    detailsOpen: failed !== undefined && openRunId === failed.id,
    // Stores a run id instead of a flag, so a later failure does not match it.
    setDetailsOpen: (open: boolean) => setOpenRunId(open ? failed?.id : undefined),
  };
}
