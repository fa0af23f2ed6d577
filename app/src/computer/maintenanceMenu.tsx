/*
 * Offers the stop, recover, reset and update actions for a bot's computer in a menu and runs the
 * chosen one. The entries are rebuilt from the current status on each render, and the id that the
 * menu reports leads back to its entry. A choice passes through the optional question, then a
 * fresh status check, then the action, and ends with onChange. Stop and reset are sent through
 * call, while recover and update are handed to computerUpdates.
 */
import { typeScale } from '@wemblix/client/appearance';
import { COMPUTER_LIFECYCLE_TIMEOUT_MS, type ComputerCall } from '@wemblix/client/computer';
import type { ComputerStatus } from '@wemblix/schema/computer';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { type Confirmation, confirmInAlert } from '../platform/alerts';
import { AlertText } from '../ui/alertText';
import { useBusyAction } from '../ui/busyAction';
import { type MenuAction, MenuView } from '../ui/menu';
import { NativeSymbol } from '../ui/symbol';
import { computerUpdates } from './computerUpdates';

interface ComputerMaintenanceActionsProps {
  botId: string;
  status: ComputerStatus;
  call: ComputerCall;
  /** False once the user has left the screen, or opened the desktop above it. */
  isInFront: () => boolean;
  /** Called when the bot may have another computer. */
  onChange: () => Promise<unknown>;
}

/**
 * An action without a confirmation starts as soon as it is chosen. The failure text is given to
 * the busy action together with the work, so each action can name what went wrong.
 */
interface MaintenanceAction {
  id: string;
  title: string;
  explanation?: string;
  destructive?: boolean;
  confirmation?: Confirmation;
  run: () => Promise<unknown>;
  failure: string;
}

export function ComputerMaintenanceActions(props: ComputerMaintenanceActionsProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { busy, error, run } = useBusyAction();
  const actions = useMaintenance(props);
  const { botId, status, call, onChange } = props;
  // Either an action started here or the reported status locks the whole menu. A status with state
  // 'booting' disables the entries even if nothing was started from this component.
  const disabled = busy || isOccupied(status);

  const choose = async (id: string) => {
    const action = actions.find((offered) => offered.id === id);
    // The menu reports only an id. An id that is no longer offered, for example 'stop' after the
    // state has left 'running', finds no entry and is ignored.
    if (!action || disabled) return;
    // The question is asked before run starts, so a declined one ends here without a status call,
    // an action or onChange.
    if (action.confirmation && !(await confirmInAlert(action.confirmation))) return;
    await run(async () => {
      // Another bot may have started to use the computer while the question was open.
      const isFree =
        !action.confirmation || !(await call('computer/status', { botId })).busyBotName;
      // If another bot has the computer by now, the action is skipped without an error, but
      // onChange still runs so that the caller can refresh. If the status call or the action
      // rejects, onChange is not reached.
      if (isFree) await action.run();
      await onChange();
    }, action.failure);
  };
  return (
    <View style={styles.place}>
      <MenuView
        title={t('More computer actions')}
        actions={actions.map((action) => menuEntry(action, disabled))}
        onPressAction={({ nativeEvent }) => void choose(nativeEvent.event)}
      >
        <View
          accessible
          role="button"
          accessibilityLabel={t('More computer actions')}
          tabIndex={0}
          style={styles.button}
        >
          <NativeSymbol android="ellipsis-horizontal" size={22} />
        </View>
      </MenuView>
      {error !== undefined && <AlertText style={styles.error}>{error}</AlertText>}
    </View>
  );
}

/**
 * An absent or empty busyBotName counts as free, unless the computer is still booting.
 */
const isOccupied = ({ busyBotName, state }: ComputerStatus): boolean =>
  Boolean(busyBotName) || state === 'booting';

/** Android menus don't show group titles, so the explanation is added as a disabled entry. */
function menuEntry(action: MaintenanceAction, disabled: boolean): MenuAction {
  const { id, title, explanation, destructive } = action;
  const entry = { id, title, attributes: { disabled, destructive } };
  if (!explanation) return entry;
  // The suffixes keep the ids distinct: 'reset' becomes the group 'reset-group' with the entries
  // 'reset-explanation' and 'reset'. Only the plain id matches an action in choose.
  const note = { id: `${id}-explanation`, title: explanation, attributes: { disabled: true } };
  return { id: `${id}-group`, title: explanation, displayInline: true, subactions: [note, entry] };
}

function useMaintenance(props: ComputerMaintenanceActionsProps): MaintenanceAction[] {
  const { botId, status, call, isInFront } = props;
  const { t } = useI18n();
  // Used by the direct stop and reset calls. Recover and update take isInFront instead.
  const slow = { timeoutMs: COMPUTER_LIFECYCLE_TIMEOUT_MS };
  const updateFailure = t('Could not update computer');
  const stop: MaintenanceAction = {
    id: 'stop',
    title: t('Stop computer'),
    run: () => call('computer/stop', { botId }, slow),
    failure: t('Could not stop computer'),
  };
  const recover: MaintenanceAction = {
    id: 'recover',
    title: t('Recover computer'),
    explanation: t('Recreate a computer that is not working.'),
    confirmation: {
      title: t('Recover computer?'),
      message: t('Recovery restores the last saved workspace. Unsaved work may be lost.'),
      confirm: t('Recover computer'),
      destructive: true,
    },
    run: () => computerUpdates.start(botId, 'recover', isInFront),
    failure: updateFailure,
  };
  const reset: MaintenanceAction = {
    id: 'reset',
    title: t('Reset computer'),
    explanation: t('Restore the last saved workspace.'),
    destructive: true,
    confirmation: {
      title: t('Reset computer?'),
      message: t('Restore the last saved workspace. Unsaved work on the computer is lost.'),
      confirm: t('Reset'),
      destructive: true,
    },
    run: () => call('computer/reset', { botId }, slow),
    failure: updateFailure,
  };
  // Has no confirmation, so choose also skips the second status check for it.
  const update: MaintenanceAction = {
    id: 'update',
    title: t('Update computer'),
    explanation: t('Save the workspace and install current software.'),
    run: () => computerUpdates.start(botId, 'update', isInFront),
    failure: updateFailure,
  };
  // The order here is the order in the menu. A running computer with canUpdate set offers stop,
  // recover, reset and update; with neither condition, reset alone remains.
  return [
    ...(status.state === 'running' ? [stop] : []),
    ...(status.canUpdate ? [recover] : []),
    reset,
    ...(status.canUpdate ? [update] : []),
  ];
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    place: { alignItems: 'flex-end', gap: 8 },
    button: { width: 48, height: 44, alignItems: 'center', justifyContent: 'center' },
    error: { ...typeScale.secondary, alignSelf: 'stretch', color: tokens.destructive },
  });
