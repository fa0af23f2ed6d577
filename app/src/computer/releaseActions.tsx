/*
 * Draws the buttons that end the user's control through onRelease. Without a request for help
 * there is one button, which passes no outcome; with a request, the user answers 'skipped' or
 * 'done'.
 */
import type { ComputerSession, ComputerState } from '@wemblix/client/computer';

import { useI18n } from '../appearance/language';
import { NativeActionButton } from '../ui/actionButton';

interface ComputerReleaseActionsProps {
  state: ComputerState;
  onRelease: ComputerSession['release'];
}

/** The ways to give the computer back. A bot that asked for help wants to know whether it got it. */
export function ComputerReleaseActions({ state, onRelease }: ComputerReleaseActionsProps) {
  const { t } = useI18n();
  const { isReleasing, status } = state;
  // Shared by all the buttons, so a release in progress also blocks the other answer.
  const look = { fill: false, disabled: isReleasing } as const;
  // A status that hasn't loaded counts as no request.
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
