/*
 * Renders routines as a group of settings rows and reports what the user does through callbacks.
 * It keeps no state: the switch shows `active` from the given routine, so a change only becomes
 * visible once the parent passes an updated one. Toggling and deleting are also offered as
 * accessibility actions, under the same conditions as the switch and the long press.
 */
import { canToggleRoutine, routineRowDetail, routineRowLabel } from '@wemblix/client/routines';
import type { Routine } from '@wemblix/schema/routines';

import { useI18n } from '../appearance/language';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { NativeSwitch } from '../ui/switch';

interface RoutineListProps {
  routines: readonly Routine[];
  /** Time zone of the device. */
  timeZone: string | undefined;
  /**
   * Applies to the whole list; a single routine can still rule it out with `editable: false`.
   */
  canDelete: boolean;
  onOpen: (routine: Routine) => void;
  onToggle: (routine: Routine, active: boolean) => void;
  onDelete: (routine: Routine) => void;
}

export const RoutineList = ({ routines, ...row }: RoutineListProps) => (
  <SettingsGroup>
    {routines.map((routine) => (
      <RoutineRow key={routine.id} routine={routine} {...row} />
    ))}
  </SettingsGroup>
);

type RoutineRowProps = Omit<RoutineListProps, 'routines'> & { routine: Routine };

/** A routine with a switch. A long press offers to delete it. */
function RoutineRow({ routine, ...props }: RoutineRowProps) {
  const { t } = useI18n();
  const { name, active } = routine;
  const canToggle = canToggleRoutine(routine);
  // A routine without the `editable` field counts as deletable, since only an explicit false
  // prevents it.
  const canDelete = props.canDelete && routine.editable !== false;
  const toggle = (value: boolean) => props.onToggle(routine, value);
  const remove = () => props.onDelete(routine);
  const switchLabel = t('Active: {name}', { name });
  return (
    <SettingsRow
      title={name}
      detail={routineRowDetail(routine, props.timeZone)}
      accessibilityLabel={routineRowLabel(routine)}
      accessibilityActions={[
        ...(canToggle ? [{ name: 'toggle', label: switchLabel }] : []),
        ...(canDelete ? [{ name: 'delete', label: t('Delete {name}', { name }) }] : []),
      ]}
      onAccessibilityAction={({ nativeEvent: { actionName } }) => {
        // The action carries no value, unlike the switch, so the new state is derived from the
        // current one.
        if (actionName === 'toggle') toggle(!active);
        if (actionName === 'delete') remove();
      }}
      onPress={() => props.onOpen(routine)}
      onLongPress={canDelete ? remove : undefined}
      trailing={
        <NativeSwitch
          value={active}
          disabled={!canToggle}
          onValueChange={toggle}
          accessibilityLabel={switchLabel}
        />
      }
    />
  );
}
