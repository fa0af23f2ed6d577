/*
 * Renders the rows on a bot's profile that lead to its other screens, with the bot's ID as a route
 * parameter. The routines and computer rows also show a short value, which comes from the routine
 * store and from a server read. Both values stay undefined until their data has arrived, so the
 * rows can be tapped before that.
 */
import { router } from 'expo-router';

import { useI18n } from '../appearance/language';
import { useBotRoutines } from '../routines/routineStore';
import { useServerRead } from '../server/serverRead';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { NativeSymbol, type SymbolName } from '../ui/symbol';

interface BotPlacesProps {
  botId: string;
  /** Name that the opened screens show while loading. */
  name: string;
}

/** Links to the bot's routines, pages, artifacts and computer. */
export function BotPlaces({ botId, name }: BotPlacesProps) {
  const { t } = useI18n();
  return (
    <SettingsGroup>
      <RoutinesRow botId={botId} name={name} />
      <PlaceRow
        title={t('Pages')}
        icon="document-text-outline"
        onPress={() => router.navigate({ pathname: '/pages', params: { botId } })}
      />
      <PlaceRow
        title={t('Artifacts')}
        icon="folder-outline"
        onPress={() => router.navigate({ pathname: '/artifacts', params: { botId } })}
      />
      <ComputerRow botId={botId} name={name} />
    </SettingsGroup>
  );
}

interface PlaceRowProps {
  title: string;
  icon: SymbolName;
  value?: string;
  onPress: () => void;
}

const PlaceRow = ({ icon, ...row }: PlaceRowProps) => (
  <SettingsRow {...row} leading={<NativeSymbol android={icon} size={22} />} chevron="right" />
);

function RoutinesRow({ botId, name }: BotPlacesProps) {
  const { t } = useI18n();
  const { routines } = useBotRoutines(botId);
  // Counts only active routines: with three routines of which two are active, the row shows "2
  // on". While the routines aren't loaded, `?.` gives undefined instead of 0, so the row has no
  // value rather than a wrong "0 on".
  const count = routines?.filter(({ active }) => active).length;
  return (
    <PlaceRow
      title={t('Routines')}
      icon="time-outline"
      value={count === undefined ? undefined : t('{count} on', { count })}
      onPress={() => router.navigate({ pathname: '/routines', params: { botId, name } })}
    />
  );
}

function ComputerRow({ botId, name }: BotPlacesProps) {
  const { t } = useI18n();
  const call = useOpenedSpaceRpc();
  const { data, error } = useServerRead(['computer/status', botId], () =>
    call('computer/status', { botId }),
  );
  // A state without an entry here gives undefined, and the row then shows no value. The type is
  // `Partial` so that the compiler keeps this case in view.
  const states: Partial<Record<string, string>> = { running: t('Running'), suspended: t('Asleep') };
  return (
    <PlaceRow
      title={t('Computer')}
      icon="desktop-outline"
      // After an error, the cached state may be outdated.
      value={data && !error ? states[data.state] : undefined}
      onPress={() => router.navigate({ pathname: '/computer', params: { botId, name } })}
    />
  );
}
