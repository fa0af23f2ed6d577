/*
 * Shows the routines of the bot given in the route parameters and lets the user open, switch or
 * delete them. The list comes from the shared store, and each change goes back through the store,
 * which updates that same list, so nothing here keeps its own copy of the routines. While there
 * are no rows, a second component takes the place of the list and shows a spinner, a hint, or a
 * failure with a retry.
 */
import { typeScale } from '@wemblix/client/appearance';
import { deviceTimeZone } from '@wemblix/client/routines';
import { errorText } from '@wemblix/client/server';
import type { Routine } from '@wemblix/schema/routines';
import { router, useLocalSearchParams } from 'expo-router';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { confirmInAlert, showAlert } from '../platform/alerts';
import { SettingsPage } from '../settings/settingsPage';
import { NativeActionButton } from '../ui/actionButton';
import { useBusyAction } from '../ui/busyAction';
import { showFailure } from '../ui/failureAlert';
import { RoutineList } from './routineList';
import {
  type BotRoutines,
  loadBotRoutines,
  removeBotRoutine,
  setRoutineActive,
  useBotRoutines,
} from './routineStore';

export function RoutinesScreen() {
  const { botId = '', name = '' } = useLocalSearchParams<{ botId?: string; name?: string }>();
  // The store's hook creates its list once per mount. Without the key, a changed botId would keep
  // showing and changing the routines of the previous bot.
  return <Routines key={botId} botId={botId} name={name} />;
}

function Routines({ botId, name }: { botId: string; name: string }) {
  const { t } = useI18n();
  const { list, routines, error } = useBotRoutines(botId);
  const deletion = useBusyAction();

  // Both undefined (nothing loaded yet) and an empty array end up here, and isLoaded tells them
  // apart. Once there are rows, a failed refetch is not reported: the rows simply stay.
  if (!routines?.length)
    return <NoRoutines list={list} isLoaded={routines !== undefined} hasFailed={error !== null} />;

  const open = ({ id: routineId }: Routine) =>
    router.navigate({
      pathname: '/routine',
      params: { botId, botName: name, routineId, origin: 'profile' },
    });
  // Returns without waiting for the request. The callback runs later and only on failure; if the
  // same switch is pressed again during a save, the store replaces the earlier callback with the
  // newer one.
  const toggle = (routine: Routine, active: boolean) =>
    setRoutineActive(list, routine, active, (failure) => {
      void showAlert(t('Could not update routine'), errorText(failure, t('Try again.')));
    });
  const remove = async (routine: Routine) => {
    // A name made only of spaces would leave the quotes looking empty, so the question then omits
    // it.
    const isConfirmed = await confirmInAlert({
      title: routine.name.trim()
        ? t('Delete "{name}"?', { name: routine.name })
        : t('Delete this routine?'),
      message: t('This permanently deletes the routine and its run history.'),
      confirm: t('Delete'),
      destructive: true,
    });
    // The busy state starts after the confirmation, not with the dialog. It turns off canDelete
    // for the whole list, not just for this row.
    if (isConfirmed)
      await deletion.run(() =>
        showFailure(() => removeBotRoutine(list, routine.id), t('Could not delete routine')),
      );
  };
  return (
    <SettingsPage>
      <RoutineList
        routines={routines}
        timeZone={deviceTimeZone()}
        canDelete={!deletion.busy}
        onOpen={open}
        onToggle={toggle}
        onDelete={remove}
      />
    </SettingsPage>
  );
}

interface NoRoutinesProps {
  list: BotRoutines;
  /**
   * Also true for an empty list; false means that no data has arrived.
   */
  isLoaded: boolean;
  hasFailed: boolean;
}

function NoRoutines({ list, isLoaded, hasFailed }: NoRoutinesProps) {
  const { t } = useI18n();
  const { native } = useTheme();
  const { busy, run } = useBusyAction();
  // The hook keeps the last error during a refetch, so pressing the button leaves the message and
  // the busy button in place instead of returning to this spinner. If an empty list was loaded and
  // a later refetch fails, isLoaded wins and the hint stays.
  if (!isLoaded && !hasFailed) return <ActivityIndicator style={styles.fill} />;
  return (
    <View style={[styles.fill, styles.centred]}>
      <Text style={[styles.message, { color: native.secondaryLabel }]}>
        {isLoaded ? t('Ask this Bot in chat to set up a routine.') : t('Could not load routines')}
      </Text>
      {!isLoaded && (
        <NativeActionButton
          label={t('Try again')}
          prominence="secondary"
          variant="text"
          busy={busy}
          onPress={() => run(() => loadBotRoutines(list))}
          style={styles.button}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  centred: { alignItems: 'center', justifyContent: 'center', gap: 8, padding: 32 },
  message: { ...typeScale.secondary, textAlign: 'center' },
  button: { alignSelf: 'center' },
});
