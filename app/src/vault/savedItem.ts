import { mayHaveArrived } from '@wemblix/client/server';
import type { VaultSave } from '@wemblix/client/vault';
import type { BotSecretMetadata } from '@wemblix/schema/vault';

type Items = readonly BotSecretMetadata[];

interface VaultRequests {
  list: () => Promise<Items>;
  put: (save: VaultSave) => Promise<BotSecretMetadata>;
}

/** A save whose answer was lost: how to know its item again, without the secret. */
interface OpenSave {
  /** Absent for a new item that the server names. */
  name?: string;
  type: string;
  title?: string;
  /** When each item was changed last, by its name. */
  before: ReadonlyMap<string, string>;
}

export type ItemSaver = (save: VaultSave, known: Items) => Promise<BotSecretMetadata>;

/**
 * Saves the item of one editor, once: the server names new ones, so a save that is repeated after its
 * answer was lost would make another. What the list shows to have arrived counts as saved; when it
 * arrives only later, the next save goes into its place.
 */
export function createItemSaver({ list, put }: VaultRequests): ItemSaver {
  let open: OpenSave | undefined;
  return async (save, known) => {
    const earlier = open && arrivedItem(open, await list());
    open = undefined;
    const destination = { name: earlier?.name, ...save.destination };
    try {
      return await put({ ...save, destination });
    } catch (error) {
      if (!mayHaveArrived(error)) throw error;
      const lost: OpenSave = {
        name: destination.name,
        type: destination.auth.type,
        title: save.title,
        before: new Map(known.map(({ name, updatedAt }) => [name, updatedAt])),
      };
      const items = await list().catch(() => undefined);
      const arrived = items && arrivedItem(lost, items);
      if (arrived) return arrived;
      open = lost;
      throw error;
    }
  };
}

const arrivedItem = ({ name, type, title, before }: OpenSave, items: Items) =>
  items.find(
    (item) =>
      (name === undefined ? !before.has(item.name) : item.name === name) &&
      item.updatedAt !== before.get(item.name) &&
      item.auth?.type === type &&
      (title === undefined || item.title === title),
  );
