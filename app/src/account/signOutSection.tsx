/*
 * Renders the sign-out button and runs the steps behind it: permission to leave open screens,
 * confirmation if unsent messages would be lost, saving pending changes, ending the session and
 * leaving the account. The first two steps can cancel, and they come before anything is changed.
 */
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { hasUnsentSends } from '../outbox/outboxRunner';
import { confirmInAlert } from '../platform/alerts';
import { signOut } from '../server/signInRequests';
import { captureUser } from '../session/requestScope';
import { NativeActionButton } from '../ui/actionButton';
import { LEAVING, type useBusyAction } from '../ui/busyAction';
import { FormError } from '../ui/settingsRows';
import { mayLeaveScreens } from '../ui/unsavedWork';
import { leaveAccount } from './leaveAccount';

interface SignOutSectionProps {
  action: ReturnType<typeof useBusyAction>;
  /** True while another account action is running. */
  disabled: boolean;
  /** Saves pending changes before the session ends. */
  flush: () => Promise<unknown>;
}

export function SignOutSection({ action, disabled, flush }: SignOutSectionProps) {
  const { busy, error, run } = action;
  const { t } = useI18n();
  const leave = async () => {
    // Must be taken before the first await, so that the later check compares with the user who
    // pressed the button.
    const isSameUser = captureUser();
    if (!(await mayLeaveScreens())) return;
    // With nothing unsent, the `||` short-circuits and no dialog appears.
    const isWanted =
      !hasUnsentSends() ||
      (await confirmInAlert({
        title: t('Sign out'),
        message: t('Unsent messages will be deleted.'),
        confirm: t('Sign out'),
        destructive: true,
      }));
    if (!isWanted) return;
    // Needs the session, so it has to finish before `signOut`. If it rejects, the user stays
    // signed in.
    await flush();
    // If the session has ended meanwhile, somebody may already be typing in the sign-in form.
    if (isSameUser() && (await signOut())) await leaveAccount();
    // A cancelled sign-out returns undefined instead.
    return LEAVING;
  };
  return (
    <View style={{ gap: 8 }}>
      <NativeActionButton
        label={t('Sign out')}
        prominence="secondary"
        fill
        busy={busy}
        disabled={disabled}
        onPress={() => void run(leave, t('Could not sign out'))}
      />
      {error && <FormError>{error}</FormError>}
    </View>
  );
}
