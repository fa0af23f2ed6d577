import { errorText } from '@wemblix/client/server';
import type { PaymentWalletStatus } from '@wemblix/schema/vault';
import { useIsFocused, useNavigation } from 'expo-router';
import { useEffect, useRef } from 'react';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { confirmInAlert, showAlert } from '../platform/alerts';
import { openExternalAddress } from '../platform/externalAddress';
import { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { useAppReturn } from '../settings/appReturn';
import { SettingsPage } from '../settings/settingsPage';
import { useBusyAction } from '../ui/busyAction';
import { LoadFailure, SettingsGroup, SettingsRow } from '../ui/settingsRows';

const WALLET_POLL_MS = 3000;

type WalletAction = 'paymentWallet/connect' | 'paymentWallet/disconnect';

async function loadWallet() {
  const [me, status] = await Promise.all([rpc('me'), rpc('paymentWallet/status')]);
  return { provider: me.paymentWalletProvider, status };
}

/** The wallet from which the user's bots pay. */
export function WalletSettings() {
  const { t } = useI18n();
  const {
    data: wallet,
    error,
    reload,
    change,
  } = useServerRead(['wallet'], loadWallet, { failure: t('Could not load wallet') });
  const { busy, run } = useBusyAction();
  const navigation = useNavigation();
  const isFocused = useIsFocused();
  /** An action has the last word over whatever was asked before it. */
  const actions = useRef(0);

  useAppReturn(() => void reload());

  const isConnecting = isFocused && wallet?.status.status === 'connecting';
  useEffect(() => {
    if (!isConnecting) return;
    let isWaiting = false;
    const poll = async () => {
      if (isWaiting) return;
      isWaiting = true;
      const asked = actions.current;
      const status = await rpc('paymentWallet/status').catch(() => undefined);
      isWaiting = false;
      if (status && isPolling && asked === actions.current)
        change((current) => ({ ...current, status }));
    };
    let isPolling = true;
    const timer = setInterval(() => void poll(), WALLET_POLL_MS);
    return () => {
      isPolling = false;
      clearInterval(timer);
    };
  }, [isConnecting, change]);

  const act = (action: WalletAction) =>
    run(async () => {
      actions.current += 1;
      change((current) => ({ ...current }));
      try {
        const status = await rpc(action);
        change((current) => ({ ...current, status }));
        if (status.status === 'connecting' && navigation.isFocused())
          await openExternalAddress(status.verificationUrl);
      } catch (failure) {
        void showAlert(errorText(failure, t('Could not update wallet')));
      }
    });

  return (
    <SettingsPage>
      {!wallet && error && <LoadFailure message={error} onRetry={() => void reload()} />}
      {!wallet && !error && <ActivityIndicator />}
      {wallet?.provider && (
        <WalletRows
          name={wallet.provider.name}
          status={wallet.status}
          busy={busy}
          onAction={(action) => void act(action)}
        />
      )}
    </SettingsPage>
  );
}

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
    case 'connected':
      return (
        <SettingsGroup>
          <SettingsRow title={name} />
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
