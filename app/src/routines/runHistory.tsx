/*
 * Lists the past runs of one routine, with buttons to repeat a failed load and to fetch older
 * runs. Pressing a row either navigates to the run's destination or passes the run up to the state
 * of the history component. That state fills the error sheet, and closing the sheet clears it, so
 * one sheet serves all rows.
 */
import { formatRoutineRunAt, routineRunDestination } from '@wemblix/client/routines';
import { activityStatusLabel, routineRunLateLabel } from '@wemblix/client/runs';
import { dateLocaleForUi } from '@wemblix/i18n';
import type { RoutineRun } from '@wemblix/schema/routines';
import { router } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { endOfRun, useRunError } from '../runs/runErrorReading';
import { RunErrorSheet } from '../runs/runErrorSheet';
import { NativeActionButton } from '../ui/actionButton';
import { useBusyAction } from '../ui/busyAction';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { useRoutineRuns } from './routineRuns';

interface RoutineRunHistoryProps {
  routineId: string;
  spaceId: string | undefined;
  botName?: string;
}

export function RoutineRunHistory({ routineId, spaceId, botName }: RoutineRunHistoryProps) {
  const { t } = useI18n();
  const history = useRoutineRuns(routineId, spaceId);
  const { runs, failed, hasOlder, loadingOlder, loadOlder, retry } = history;
  const retrying = useBusyAction();
  /** The run whose error is shown in the details sheet. */
  const [explained, setExplained] = useState<RoutineRun>();

  // The spinner stands only for the time before the first result or failure. If there are runs and
  // a failure as well, the rows stay and the failure is added below them, without the retry
  // button.
  if (!runs && !failed) return <ActivityIndicator />;
  return (
    <>
      <SettingsGroup label={t('Run history')}>
        {runs?.map((run) => (
          <RunRow key={run.id} run={run} botName={botName} onExplain={setExplained} />
        ))}
        {runs?.length === 0 && <SettingsRow title={t('No runs yet')} dimmed />}
        {failed && <SettingsRow title={t('Could not load run history')} dimmed />}
      </SettingsGroup>
      {!runs && (
        <NativeActionButton
          label={t('Try again')}
          prominence="secondary"
          variant="text"
          busy={retrying.busy}
          onPress={() => retrying.run(retry)}
          style={centered}
        />
      )}
      {hasOlder && (
        <NativeActionButton
          label={t('Load older runs')}
          prominence="secondary"
          variant="text"
          busy={loadingOlder}
          onPress={loadOlder}
          style={centered}
        />
      )}
      <RunErrorSheet
        details={explained?.error}
        endedAt={explained && endOfRun(explained)}
        onClose={() => setExplained(undefined)}
      />
    </>
  );
}

/**
 * The const assertion keeps 'center' a literal type; widened to string, it would not fit the style
 * property.
 */
const centered = { alignSelf: 'center' } as const;

interface RunRowProps {
  run: RoutineRun;
  botName: string | undefined;
  onExplain: (run: RoutineRun) => void;
}

/** Opens the run's message, or the details of its error. */
function RunRow({ run, botName, onExplain }: RunRowProps) {
  const { t, locale } = useI18n();
  const { status, messageId } = run;
  // An error text counts only if the status is failed. In any other status the row gets neither a
  // summary nor the sheet.
  const error = status === 'failed' ? run.error : null;
  // Called for rows without an error too, since React needs the same hooks in each render. It then
  // returns undefined, and the row's detail falls back to the label for late runs.
  const summary = useRunError(error, { endedAt: endOfRun(run) })?.summary;
  const destination = routineRunDestination(run, botName);

  // A completed run with a message needs no remark, so its value is undefined; without a message
  // it is 'No reply'. A failed run shows the label of its status.
  const outcome = () => {
    if (status !== 'completed') return activityStatusLabel(status, t);
    return messageId ? undefined : t('No reply');
  };
  // A destination takes precedence over the error, so a failed run that has one navigates and does
  // not open the sheet. With neither, the result is undefined, and the row has no chevron and
  // can't be pressed.
  const press = () => {
    if (destination) return () => router.navigate(destination);
    return error ? () => onExplain(run) : undefined;
  };
  const onPress = press();
  return (
    <SettingsRow
      title={formatRoutineRunAt(run, dateLocaleForUi(locale))}
      detail={summary || routineRunLateLabel(run, t)}
      value={outcome()}
      chevron={onPress && 'right'}
      onPress={onPress}
    />
  );
}
