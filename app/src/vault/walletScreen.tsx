/*
 * Shows the state of the payment wallet and lets the user connect or disconnect it. The account
 * supplies the provider's name and a second read the status, from which `WalletRows` chooses its
 * rows; presses come back through `onAction`. Connecting takes two stages: the server answers with
 * a code and an address to open, and the status is then polled until it is no longer `connecting`.
 */
import { captureSession, errorText, settleChange } from '@wemblix/client/server';
import type { PaymentWalletStatus } from '@wemblix/schema/vault';
import { useIsFocused, useNavigation } from 'expo-router';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { confirmInAlert, showAlert } from '../platform/alerts';
import { openExternalAddress } from '../platform/externalAddress';
import { useForegroundPoll } from '../platform/foregroundPoll';
import { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { SettingsPage } from '../settings/settingsPage';
import { useBusyAction } from '../ui/busyAction';
import { LoadFailure, SettingsGroup, SettingsRow } from '../ui/settingsRows';

const WALLET_POLL_MS = 3000;

type WalletAction = 'paymentWallet/connect' | 'paymentWallet/disconnect';

/** Settings of the wallet that the bots use for payments. */
export function WalletSettings() {
  const { t } = useI18n();
  const failure = t('Could not load wallet');
  const account = useServerRead(['me'], () => rpc('me'), { failure });
  const wallet = useServerRead(['wallet'], () => rpc('paymentWallet/status'), { failure });
  const { busy, run } = useBusyAction();
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  const { data: status, change, show, reload } = wallet;
  const isConnecting = status?.status === 'connecting';
  // Pauses during an action, so that a poll doesn't compete with the status that the action is
  // about to show.
  useForegroundPoll(reload, WALLET_POLL_MS, isFocused && isConnecting && !busy);

  const act = (action: WalletAction) =>
    run(async () => {
      // Restarts a pending read, since its response may predate this change.
      change((before) => before);
      // Captured before the request, so an error that arrives after the session has changed isn't
      // shown.
      const isSameSession = captureSession();
      try {
        const changed = await settleChange(rpc(action), async () => {
          const now = await rpc('paymentWallet/status');
          // Every status except `disconnected` counts as linked, so `connecting` already confirms
          // a connect: true === true returns `now`. After a disconnect, the same status gives true
          // === false, and `undefined` says that this read doesn't confirm the change.
          const isLinked = now.status !== 'disconnected';
          return isLinked === (action === 'paymentWallet/connect') ? now : undefined;
        });
        show(changed);
        // Asks for the focus at this moment, whereas `isFocused` dates from the render in which
        // the action began. The address must not open over another screen that the user has gone
        // to.
        if (changed.status === 'connecting' && navigation.isFocused())
          await openExternalAddress(changed.verificationUrl);
      } catch (error) {
        if (isSameSession()) void showAlert(errorText(error, t('Could not update wallet')));
      }
    });

  // Once both reads have data, a later error no longer matters here: a failed poll leaves the rows
  // in place instead of replacing them with the failure.
  const isLoaded = account.data && status;
  const error = account.error ?? wallet.error;
  const provider = account.data?.paymentWalletProvider;
  return (
    <SettingsPage>
      {!isLoaded && error && (
        <LoadFailure message={error} onRetry={() => Promise.all([account.reload(), reload()])} />
      )}
      {!isLoaded && !error && <ActivityIndicator />}
      {provider && status && (
        <WalletRows
          name={provider.name}
          status={status}
          busy={busy}
          onAction={(action) => void act(action)}
        />
      )}
    </SettingsPage>
  );
}

/** The server's word for a status that the app doesn't know. */
const newStatus = ({ status }: { status: string }) => (status === 'connected' ? undefined : status);

interface WalletRowsProps {
  name: string;
  status: PaymentWalletStatus;
  busy: boolean;
  onAction: (action: WalletAction) => void;
}

function WalletRows({ name, status, busy, onAction }: WalletRowsProps) {
  const { t } = useI18n();
  const button = { disabled: busy, dimmed: busy };
  const disconnect = async () => {
    const title = t('Disconnect {name}?', { name });
    if (await confirmInAlert({ title, confirm: t('Disconnect'), destructive: true }))
      onAction('paymentWallet/disconnect');
  };
  switch (status.status) {
    case 'disconnected':
      return (
        <SettingsGroup>
          <SettingsRow
            {...button}
            title={t('Connect {name}', { name })}
            tinted
            onPress={() => onAction('paymentWallet/connect')}
          />
        </SettingsGroup>
      );
    // The address was already opened by `act`, but the user may have to return to it, so the code
    // and a button remain. Canceling sends the same request as disconnecting, without a question.
    case 'connecting':
      return (
        <SettingsGroup>
          <SettingsRow title={name} value={status.userCode} />
          <SettingsRow
            {...button}
            title={t('Open')}
            tinted
            onPress={() => void openExternalAddress(status.verificationUrl).catch(() => {})}
          />
          <SettingsRow
            {...button}
            title={t('Cancel')}
            onPress={() => onAction('paymentWallet/disconnect')}
          />
        </SettingsGroup>
      );
    // Covers `connected` and also any status that the app doesn't know, so the user can still
    // disconnect then.
    default:
      return (
        <SettingsGroup>
          <SettingsRow title={name} value={newStatus(status)} />
          <SettingsRow
            {...button}
            title={t('Disconnect')}
            destructive
            onPress={() => void disconnect()}
          />
        </SettingsGroup>
      );
  }
}
