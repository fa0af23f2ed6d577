/*
 * Shows one routine of a bot, found by the ids in the route: its status, its prompt, a link to the
 * conversation and its run history. The routine is looked up in the bot's whole list, so loading,
 * failure and deletion are all told apart by the state of that list. Until there is a routine or a
 * message to show, a spinner takes the place of the page.
 */
import { typeScale } from '@wemblix/client/appearance';
import { routineStatusLine } from '@wemblix/client/routines';
import { errorText } from '@wemblix/client/server';
import type { Routine } from '@wemblix/schema/routines';
import { router, Stack, useLocalSearchParams } from 'expo-router';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { SettingsPage } from '../settings/settingsPage';
import { NativeActionButton } from '../ui/actionButton';
import { FormError, SettingsGroup, SettingsLabel, SettingsRow } from '../ui/settingsRows';
import { useBotRoutines } from './routineStore';
import { RoutineRunHistory } from './runHistory';

/**
 * Every field is optional, because a link can omit any of them.
 */
interface RoutineRoute {
  botId?: string;
  botName?: string;
  routineId?: string;
  /** "profile" if opened from the bot's profile, which already links to the conversation. */
  origin?: string;
}

export function RoutineScreen() {
  const route = useLocalSearchParams() as RoutineRoute;
  // Another bot or routine in the same route remounts the screen, so no state of the previous one
  // carries over.
  return <RoutineDetail key={`${route.botId}\n${route.routineId}`} {...route} />;
}

function RoutineDetail({ botId = '', botName, routineId = '', origin }: RoutineRoute) {
  const { t } = useI18n();
  const { list, routines, error, failedSinceShown, readSinceShown } = useBotRoutines(botId);
  // Undefined both while the list is loading and when it lacks the routine; `problem` tells these
  // cases apart.
  const routine = routines?.find(({ id }) => id === routineId);

  // The order matters. A routine that is already known hides a failed refresh, and a failure is
  // reported before a missing routine. A list without the routine only proves its deletion if it
  // was read since the screen was shown, because an older list may predate the routine. Otherwise
  // the result is undefined, and the spinner stays.
  const problem = () => {
    if (!botId || !routineId) return t('Routine link is incomplete');
    if (routine) return undefined;
    if (failedSinceShown) return errorText(error, t('Could not load routine'));
    return readSinceShown ? t('This routine no longer exists') : undefined;
  };
  const message = problem();
  // `||` also replaces an empty name, which `??` would keep.
  const openConversation = () =>
    router.navigate({ pathname: '/thread', params: { botId, name: botName || t('Bot') } });

  return (
    <>
      <Stack.Screen options={{ title: routine?.name || t('Routine') }} />
      {routine || message ? (
        <SettingsPage>
          {message && <FormError>{message}</FormError>}
          {routine && <RoutineFacts routine={routine} />}
          {routine && origin !== 'profile' && (
            <NativeActionButton
              label={t('Open conversation')}
              prominence="secondary"
              fill
              onPress={openConversation}
            />
          )}
          {routine && (
            <RoutineRunHistory routineId={routineId} spaceId={list.spaceId} botName={botName} />
          )}
        </SettingsPage>
      ) : (
        <ActivityIndicator style={styles.fill} />
      )}
    </>
  );
}

function RoutineFacts({ routine }: { routine: Routine }) {
  const { t } = useI18n();
  const { native } = useTheme();
  return (
    <>
      <SettingsGroup>
        <SettingsRow title={routineStatusLine(routine)} />
      </SettingsGroup>
      <View style={styles.prompt}>
        <SettingsLabel>
          <Text style={styles.capitals}>{t('Prompt')}</Text>
        </SettingsLabel>
        <Text selectable style={[styles.text, { color: native.label }]}>
          {routine.prompt}
        </Text>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  prompt: { gap: 7 },
  capitals: { textTransform: 'uppercase' },
  text: { ...typeScale.body, paddingHorizontal: 16 },
});
