/*
 * Shows the buttons that change who controls the computer, chosen from the session state on each
 * render. Without control there is one button to take it, and with control there are one or two to
 * give it back. Taps call the session directly, and its busy flags come back through `state`.
 */
import {
  type ComputerSession,
  type ComputerState,
  hasControl,
  isStarting,
} from '@wemblix/client/computer';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { NativeActionButton } from '../ui/actionButton';
import { useSecondTapGuard } from '../ui/secondTap';

interface ComputerControlActionsProps {
  session: ComputerSession;
  state: ComputerState;
}

export function ComputerControlActions({ session, state }: ComputerControlActionsProps) {
  const { t } = useI18n();
  const controls = hasControl(state);
  // Take control and the release buttons replace each other when `controls` changes, so a quick
  // second tap could land on the opposite action. Taking control therefore goes through this
  // guard.
  const unlessSecondTap = useSecondTapGuard(controls);
  if (controls)
    return (
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', maxWidth: '100%', gap: 8 }}>
        <ComputerReleaseActions state={state} onRelease={session.release} />
      </View>
    );
  return (
    <NativeActionButton
      label={t('Take control')}
      fill={false}
      busy={state.isTakingControl}
      disabled={isStarting(state)}
      onPress={() => unlessSecondTap(() => void session.open({ takeControl: true }))}
    />
  );
}

interface ComputerReleaseActionsProps {
  state: ComputerState;
  onRelease: ComputerSession['release'];
}

/** If the bot has requested help, releasing control also reports whether it was given. */
function ComputerReleaseActions({ state, onRelease }: ComputerReleaseActionsProps) {
  const { t } = useI18n();
  const { isReleasing, status } = state;
  // Shared by the three release buttons, so that none can be pressed while a release is running.
  const buttonProps = { fill: false, disabled: isReleasing } as const;
  if (!status?.takeoverRequested)
    return (
      <NativeActionButton
        {...buttonProps}
        label={t('Release')}
        prominence="secondary"
        busy={isReleasing}
        onPress={() => void onRelease()}
      />
    );
  // The bot asked for help, so the release carries an outcome, 'skipped' or 'done'. The plain
  // release above passes none.
  return (
    <>
      <NativeActionButton
        {...buttonProps}
        label={t('Skip')}
        prominence="secondary"
        onPress={() => void onRelease('skipped')}
      />
      <NativeActionButton
        {...buttonProps}
        label={t('I’m done')}
        onPress={() => void onRelease('done')}
      />
    </>
  );
}
