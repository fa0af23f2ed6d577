import { settleDeletion } from '@wemblix/client/server';
import type { SettingsTarget } from '@wemblix/client/spaces';
import { type VaultSave, withItem } from '@wemblix/client/vault';
import type { BotSecretMetadata } from '@wemblix/schema/vault';
import { useState } from 'react';

import { useSettingsLoad } from '../settings/settingsLoad';
import { settingsRpc } from '../settings/settingsRpc';
import { createItemSaver } from './savedItem';

/** The items of one vault, without their secrets, and what can be done with them. */
export function useVault(target: SettingsTarget) {
  const [requests] = useState(() => vaultRequests(target));
  const { data: items, error, reload, change } = useSettingsLoad(requests.list);
  return {
    items,
    loadError: error,
    reload,
    reveal: requests.reveal,
    /** `editor` stays the same for as long as one item is being filled in. */
    async save(save: VaultSave, editor: object) {
      const saved = await requests.save(save, items ?? [], editor);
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
  const list = (): Promise<BotSecretMetadata[]> => call('vault/list', { scope });
  return {
    list,
    save: createItemSaver({ list, put: (save) => call('vault/put', { scope, ...save }) }),
    reveal: (name: string) => call('vault/reveal', { scope, name }),
    remove: (name: string) => settleDeletion(call('vault/remove', { scope, name })),
  };
}
