import {
  type ComputerSession,
  type ComputerState,
  hasControl,
  isStarting,
} from '@wemblix/client/computer';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { NativeActionButton } from '../ui/actionButton';

interface ComputerControlActionsProps {
  session: ComputerSession;
  state: ComputerState;
}

/** Takes the computer, or gives it back. */
export function ComputerControlActions({ session, state }: ComputerControlActionsProps) {
  const { t } = useI18n();
  if (hasControl(state))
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
      onPress={() => void session.open({ takeControl: true })}
    />
  );
}

interface ComputerReleaseActionsProps {
  state: ComputerState;
  onRelease: ComputerSession['release'];
}

/** The ways to give the computer back. A bot that asked for help wants to know whether it got it. */
function ComputerReleaseActions({ state, onRelease }: ComputerReleaseActionsProps) {
  const { t } = useI18n();
  const { isReleasing, status } = state;
  const look = { fill: false, disabled: isReleasing } as const;
  if (!status?.takeoverRequested)
    return (
      <NativeActionButton
        {...look}
        label={t('Release')}
        prominence="secondary"
        busy={isReleasing}
        onPress={() => void onRelease()}
      />
    );
  return (
    <>
      <NativeActionButton
        {...look}
        label={t('Skip')}
        prominence="secondary"
        onPress={() => void onRelease('skipped')}
      />
      <NativeActionButton {...look} label={t('I’m done')} onPress={() => void onRelease('done')} />
    </>
  );
}
