import { createOnce, settleChange } from '@wemblix/client/server';
import { isSameValue } from '@wemblix/client/state';
import type { VaultSave } from '@wemblix/client/vault';
import {
  type BotSecretMetadata,
  cardSummary,
  decodeCardSecret,
  decodeContactSecret,
  decodeLoginSecret,
} from '@wemblix/schema/vault';

interface VaultRequests {
  list: () => Promise<readonly BotSecretMetadata[]>;
  put: (save: VaultSave) => Promise<BotSecretMetadata>;
}

/** Saves an item with a name under that name. Any other becomes a new one, which the server names. */
export async function saveItem(
  { list, put }: VaultRequests,
  save: VaultSave,
): Promise<BotSecretMetadata> {
  if (save.destination.name) return settleChange(put(save), () => put(save));
  const { item } = await createOnce({
    list: async () => (await list()).map((listed) => ({ id: listed.name, item: listed })),
    isAsked: (listed) => isListedAs(save, listed.item),
    create: async () => ({ item: await put(save) }),
  });
  return item;
}

function isListedAs({ destination, title, note, value }: VaultSave, item: BotSecretMetadata) {
  const { origin = '', auth } = destination;
  return (
    item.origin === origin &&
    isSameValue(item.auth, auth) &&
    (item.note ?? '') === note &&
    // The server finds a title for an item without one.
    (title === undefined || item.title === title) &&
    (value === undefined || hasPreviewOf(value, item))
  );
}

function hasPreviewOf(value: string, { auth, preview }: BotSecretMetadata): boolean {
  switch (auth?.type) {
    case 'login': {
      const shown = decodeLoginSecret(value).fields.find(({ hidden }) => !hidden);
      return preview?.username === shown?.value;
    }
    case 'card':
      return isSameValue(preview?.card, cardSummary(decodeCardSecret(value)));
    case 'contact':
      return isSameValue(preview?.contact, decodeContactSecret(value));
    default:
      return true;
  }
}
