import { settleChange } from '@wemblix/client/server';
import { type CreationAttempts, createOnce } from '@wemblix/client/spaces';
import type { VaultSave } from '@wemblix/client/vault';
import { type BotSecretMetadata, vaultKind } from '@wemblix/schema/vault';

type Items = readonly BotSecretMetadata[];

interface VaultRequests {
  list: () => Promise<Items>;
  put: (save: VaultSave) => Promise<BotSecretMetadata>;
}

export type ItemSaver = (save: VaultSave, known: Items) => Promise<BotSecretMetadata>;

/** Saves the item of one editor, and makes a new one only once, though the server names it. */
export function createItemSaver({ list, put }: VaultRequests): ItemSaver {
  const attempts: CreationAttempts = {};
  /** The last save has not come to an end: it may have changed what is there all the same. */
  let isUnsettled = false;

  async function create(save: VaultSave, items: Items) {
    const kind = vaultKind(save.destination.auth.type);
    const ofKind = (all: Items) =>
      all
        .filter(({ auth }) => auth && vaultKind(auth.type) === kind)
        .map((item) => ({ id: item.name, name: item.title, item }));
    const { item } = await createOnce(attempts, {
      name: save.title,
      known: ofKind(items),
      list: async () => ofKind(await list()),
      create: async () => ({ item: await put(save) }),
      adapt: async (made) => ({ ...made, item: await replace(save, made.id, items) }),
    });
    return item;
  }

  function replace(save: VaultSave, name: string, items: Items) {
    const { destination, title } = save;
    const before = items.find((item) => item.name === name)?.updatedAt;
    return settleChange(put({ ...save, destination: { ...destination, name } }), async () =>
      (await list()).find(
        (item) =>
          item.name === name && item.updatedAt !== before && (!title || item.title === title),
      ),
    );
  }

  return async (save, known) => {
    const items = isUnsettled ? await list() : known;
    isUnsettled = true;
    const { name } = save.destination;
    const saved = await (name ? replace(save, name, items) : create(save, items));
    isUnsettled = false;
    return saved;
  };
}
