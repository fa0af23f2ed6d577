/*
 * Draws a button that calls the reload function of the session's screen through useBusyAction,
 * which supplies the busy state that the button displays.
 */
import type { ComputerSession } from '@wemblix/client/computer';

import { useI18n } from '../appearance/language';
import { NativeActionButton } from '../ui/actionButton';
import { useBusyAction } from '../ui/busyAction';

export function RetryScreenButton({ session }: { session: ComputerSession }) {
  const { t } = useI18n();
  const { busy, run } = useBusyAction();
  return (
    <NativeActionButton
      label={t('Retry screen')}
      busy={busy}
      onPress={() => void run(session.screen.reload)}
    />
  );
}
