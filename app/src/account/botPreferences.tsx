/*
 * Offers two preferences of the user's account, the bot style and running chats on their own
 * computer, and saves them to the server. Both write into the account read passed by the parent,
 * so its other users see the change. The bot style changes at once and is rolled back on failure,
 * whereas the computer switch waits for the server's answer.
 */
import { captureSession } from '@wemblix/client/server';
import type { Me } from '@wemblix/schema/account';
import { resolveBotAvatarSet } from '@wemblix/schema/bots';
import { useRef } from 'react';

import { useI18n } from '../appearance/language';
import { showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import type { ServerRead } from '../server/serverRead';
import { useBusyAction } from '../ui/busyAction';
import { MenuPicker } from '../ui/menuPicker';
import { SettingsGroup } from '../ui/settingsRows';
import { SettingsSwitch } from '../ui/switch';

export function BotStyleGroup({ account }: { account: ServerRead<Me> }) {
  const { data: me, change } = account;
  const { t } = useI18n();
  // Number of the latest choice. A ref keeps it between renders, and pending requests can read its
  // current value.
  const choices = useRef(0);
  if (!me?.botAvatarSet) return null;

  // Remembered from this render, before the change below replaces it, for use if saving fails.
  const previous = me.botAvatarSet;
  const choose = async (key: string) => {
    const botAvatarSet = resolveBotAvatarSet(key);
    // Two quick choices get the numbers 1 and 2. When the answer to the first arrives, 1 no longer
    // equals 2, so it neither overwrites the second choice nor shows an alert.
    choices.current += 1;
    const choice = choices.current;
    change((user) => ({ ...user, botAvatarSet }));
    try {
      const saved = await rpc('preferences/update', { botAvatarSet });
      if (choice === choices.current)
        change((user) => ({ ...user, botAvatarSet: saved.botAvatarSet }));
    } catch {
      if (choice !== choices.current) return;
      change((user) => ({ ...user, botAvatarSet: previous }));
      void showAlert(t("Couldn't update bot style"));
    }
  };
  return (
    <SettingsGroup>
      <MenuPicker
        label={t('Bot style')}
        choices={[{ key: 'wemblet', label: 'Wemblet' }]}
        value="wemblet"
        onChange={(key) => void choose(key)}
      />
    </SettingsGroup>
  );
}

/** Selects whether chats run on the user's own computer. */
export function PersonalComputerGroup({ account }: { account: ServerRead<Me> }) {
  const { data: me, change } = account;
  const { t } = useI18n();
  const { busy, run } = useBusyAction();
  // A preference that is already on keeps the switch visible even when no computer is available,
  // so that it can still be turned off.
  if (!me?.personalComputerAvailable && !me?.preferPersonalComputer) return null;

  const choose = async (preferPersonalComputer: boolean) => {
    const isSameSession = captureSession();
    try {
      const saved = await rpc('preferences/update', { preferPersonalComputer });
      change((user) => ({ ...user, preferPersonalComputer: saved.preferPersonalComputer }));
    } catch {
      // A failure from an earlier session doesn't concern the user who is signed in now.
      if (!isSameSession()) return;
      // The instructions help with connecting a computer, so they are left out when turning the
      // preference off fails.
      void showAlert(
        t('Could not save computer choice'),
        preferPersonalComputer
          ? t(
              'Open the full desktop app, choose Existing instance, and sign in with the same account. Then allow computer access.',
            )
          : undefined,
      );
    }
  };
  return (
    <SettingsGroup>
      <SettingsSwitch
        label={t('Use my computer for my chats')}
        detail={t(
          'Saves cloud computer usage in chats with your own bots. Model usage still applies. Keep the desktop app open.',
        )}
        value={me.preferPersonalComputer === true}
        disabled={busy}
        onChange={(value) => void run(() => choose(value))}
      />
    </SettingsGroup>
  );
}
