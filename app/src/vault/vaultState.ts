/*
 * Connects a vault's items to the server calls that read and change them. A change is sent first
 * and applied to the local list only after it has succeeded, so a failure leaves the list as it
 * was.
 */
import { settleDeletion } from '@wemblix/client/server';
import type { SettingsTarget } from '@wemblix/client/spaces';
import { knownSecret, type VaultSave, withItem } from '@wemblix/client/vault';
import type { BotSecretMetadata } from '@wemblix/schema/vault';
import { useState } from 'react';

import { useServerRead } from '../server/serverRead';
import { settingsRpc } from '../settings/settingsRpc';
import { saveItem } from './savedItem';

/** Returns the items of a vault, without their secrets, and functions to change them. */
export function useVault(target: SettingsTarget) {
  // The initializer runs once per mount, so these functions stay bound to the first `target`. A
  // caller must remount to switch vaults, as `VaultScreen` does with its key.
  const [requests] = useState(() => vaultRequests(target));
  const { data: items, error, reload, change } = useServerRead(['vault', target], requests.list);
  return {
    items,
    loadError: error,
    reload,
    reveal: requests.reveal,
    async save(save: VaultSave, isNew: boolean) {
      const saved = await saveItem(requests, save, isNew);
      // Passing a function applies the saved item to the list as it is now, not as it was when the
      // save began.
      change((current) => withItem(current, saved));
    },
    async remove(name: string) {
      await requests.remove(name);
      change((current) => current.filter((item) => item.name !== name));
    },
  };
}

function vaultRequests(target: SettingsTarget) {
  const { scope } = target;
  const call = settingsRpc(target);
  return {
    list: (): Promise<BotSecretMetadata[]> => call('vault/list', { scope }),
    put: (save: VaultSave) => call('vault/put', { scope, ...save }),
    reveal: async (name: string) => knownSecret(await call('vault/reveal', { scope, name })),
    remove: (name: string) => settleDeletion(() => call('vault/remove', { scope, name })),
  };
}
