/*
 * Saves a vault item in a way that copes with lost responses. A new item goes through
 * `createOnce`, which receives the list and a test that recognizes the item just sent, so that it
 * isn't created twice. An update goes through `settleChange` and may simply be sent again, as it
 * leads to the same result.
 */
import { createOnce, settleChange, startRetryWindow } from '@wemblix/client/server';
import { isSameValue } from '@wemblix/client/state';
import type { VaultSave } from '@wemblix/client/vault';
import { t } from '@wemblix/i18n';
import {
  type BotSecretMetadata,
  cardSummary,
  commandVariableName,
  decodeCardSecret,
  decodeContactSecret,
  decodeLoginSecret,
} from '@wemblix/schema/vault';

interface VaultRequests {
  list: () => Promise<readonly BotSecretMetadata[]>;
  put: (save: VaultSave) => Promise<BotSecretMetadata>;
}

/** Creates an item, or updates the one with the name from `destination`. */
export async function saveItem(
  { list, put }: VaultRequests,
  save: VaultSave,
  isNew: boolean,
): Promise<BotSecretMetadata> {
  if (!isNew) {
    // Has to start before the first request. Once the time is over, `undefined` takes the place of
    // another `put`, since a late repetition could overwrite a newer change.
    const isInTime = startRetryWindow();
    return settleChange(put(save), async () => (isInTime() ? put(save) : undefined));
  }
  const { item } = await createOnce({
    list: async () => (await list()).map((listed) => ({ id: listed.name, item: listed })),
    isAsked: (listed) => isListedAs(save, listed.item),
    async create(listed) {
      // Names are compared as variables: `shop-token` and `shop_token` are different ids, but both
      // mean `SHOP_TOKEN`.
      const variable = commandVariableName(save.destination.name ?? '');
      // The server would replace a secret of the same name, even one from another device.
      if (listed.some(({ id }) => commandVariableName(id) === variable))
        throw new Error(
          t('{variable} is reserved. Choose another name.', { variable: `$${variable}` }),
        );
      return { item: await put(save) };
    },
  });
  return item;
}

/**
 * True if the listed item could be the result of this save. A name, title or value that the save
 * leaves undefined matches anything, and a missing origin or note equals an empty one.
 */
function isListedAs({ destination, title, note, value }: VaultSave, item: BotSecretMetadata) {
  const { name, origin = '', auth } = destination;
  return (
    (name === undefined || item.name === name) &&
    item.origin === origin &&
    isSameValue(item.auth, auth) &&
    (item.note ?? '') === note &&
    // The server generates a title for an item without one.
    (title === undefined || item.title === title) &&
    (value === undefined || hasPreviewOf(value, item))
  );
}

/**
 * The list contains no secrets, so a value can only be compared with its preview. For a login,
 * that is its first field that isn't hidden: two logins that differ only in a hidden password
 * match. Kinds without such a preview always match.
 */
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
