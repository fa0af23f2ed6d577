/*
 * Shows and changes where an item is available: in all spaces or in a chosen one. `placeOf`
 * reduces an availability to a single menu key, and the picker turns the chosen key back into a
 * request. The picker keeps no copy of the value: the server's reply goes to `onChanged`, and the
 * menu changes when the parent passes the new availability down.
 */
import type { AvailabilityKind, SpaceAvailability } from '@wemblix/schema/skills';
import { useEffect } from 'react';
import type { ColorValue } from 'react-native';

import { useI18n } from '../appearance/language';
import { useSearchInbox } from '../chats/chatDirectory';
import { rpc } from '../server/procedureCall';
import { useBusyAction } from '../ui/busyAction';
import { MenuPicker } from '../ui/menuPicker';
import { SettingsGroup } from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';

/** Returns the user's spaces and refetches them. */
export function useOwnSpaces(): readonly { id: string; name: string }[] {
  const spaces = useSearchInbox();
  useEffect(() => {
    // The chat directory updates with every response.
    rpc('spaces/list').catch(() => {});
  }, []);
  // The reply itself isn't used here, and a failed request is ignored, so the caller simply gets
  // the spaces known to the chat directory.
  return spaces;
}

/** Whether a removal would affect other spaces, too. */
export const reachesOtherSpaces = (
  availability: SpaceAvailability | undefined,
  spaceCount: number,
): boolean =>
  availability !== undefined &&
  spaceCount > 1 &&
  (availability.allSpaces || availability.spaceIds.length > 1);

const ALL = 'all';
const SEVERAL = 'several';
/**
 * The flag wins over the ids. Otherwise two ids give `several`, one id gives that id, and an empty
 * list gives undefined, which matches no choice.
 */
const placeOf = ({ allSpaces, spaceIds }: SpaceAvailability): string | undefined => {
  if (allSpaces) return ALL;
  return spaceIds.length > 1 ? SEVERAL : spaceIds[0];
};

interface SpaceAvailabilityPickerProps {
  /** All spaces of the user. */
  spaces: ReturnType<typeof useOwnSpaces>;
  kind: AvailabilityKind;
  id: string;
  availability?: SpaceAvailability;
  onChanged: (availability: SpaceAvailability) => void;
}

/** Selects whether an item is available in all spaces or in one. */
export function SpaceAvailabilityPicker(props: SpaceAvailabilityPickerProps) {
  const { spaces, kind, id, availability, onChanged } = props;
  const { t } = useI18n();
  const { busy, error, run } = useBusyAction();
  // With fewer than two spaces there is nothing to choose.
  if (spaces.length < 2 || !availability) return null;

  const { spaceIds } = availability;
  const current = placeOf(availability);
  const choose = (key: string) => {
    // `SEVERAL` only describes the current state. It names no particular spaces, so it can't be
    // sent as a choice.
    if (key === current || key === SEVERAL) return;
    // Choosing all spaces sends the present ids along unchanged. Choosing one space replaces them:
    // from `['a', 'b']`, picking `b` sends `['b']` with `allSpaces` false.
    const wanted =
      key === ALL ? { allSpaces: true, spaceIds } : { allSpaces: false, spaceIds: [key] };
    // `onChanged` runs only after the request has succeeded, so a failure leaves the old value
    // selected and shows the error below the menu's group.
    void run(
      async () => onChanged(await rpc('availability/set', { kind, id, ...wanted })),
      t('Could not change where this is available'),
    );
  };
  return (
    <SettingsGroup error={error}>
      <MenuPicker
        label={t('Available in')}
        value={current}
        choices={[
          { key: ALL, label: t('All spaces') },
          ...spaces.map((space) => ({ key: space.id, label: space.name })),
          ...(current === SEVERAL
            ? [{ key: SEVERAL, label: t('{count} spaces', { count: spaceIds.length }) }]
            : []),
        ]}
        disabled={busy}
        onChange={choose}
      />
    </SettingsGroup>
  );
}

interface SkillSymbolProps {
  size?: number;
  color?: ColorValue;
}

export const SkillSymbol = ({ size = 15, color }: SkillSymbolProps) => (
  <NativeSymbol android="document-text-outline" size={size} color={color} />
);
