/*
 * Keeps a bot's open work and memory documents in one observable store. Creating and completing an
 * item send the request first and change the list only after the reply. Since a request can take
 * effect although its reply is lost, both can read the list again to find out what happened.
 */
import { type CreationAttempts, createOnce } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { isEmptyBotMemory, type MemoryDocument, type ScratchpadItem } from '@wemblix/schema/bots';

import type { rpc } from '../../server/procedureCall';

interface BotContext {
  /** Open work, in the order shown. */
  items: readonly ScratchpadItem[];
  documents: readonly MemoryDocument[];
}

/** Stores the open work and the memory of a bot. */
export function createBotContext(botId: string, call: typeof rpc) {
  const store = createObservableStore<BotContext>({ items: [], documents: [] });
  const change = (changes: Partial<BotContext>) =>
    store.update((state) => ({ ...state, ...changes }));
  // Kept outside `create`, so that a repeated call still finds what an earlier attempt left for
  // `createOnce`.
  const attempts: CreationAttempts = {};

  async function readItems(): Promise<readonly ScratchpadItem[]> {
    const items = await call('scratchpad/list', { botId });
    change({ items });
    return items;
  }

  async function create(title: string): Promise<void> {
    await createOnce({
      attempts,
      list: readItems,
      // An item with notes can't come from this request, which sends only a title.
      isAsked: (item) => item.title === title && !item.notes,
      async create() {
        const item = await call('scratchpad/create', { botId, title });
        // Reads the store after the reply, so changes made during the request are kept.
        change({ items: [item, ...store.getSnapshot().items] });
        return item;
      },
    });
  }

  async function complete(itemId: string): Promise<void> {
    const isOpen = ({ id }: ScratchpadItem) => id === itemId;
    try {
      await call('scratchpad/update', { itemId, status: 'done' });
      change({ items: store.getSnapshot().items.filter((item) => !isOpen(item)) });
    } catch (error) {
      // The update may have been made despite the error. If the new list lacks the item, the error
      // is ignored. If the item is still there, or the list can't be read, the first error is
      // thrown.
      const items = await readItems().catch(() => undefined);
      if (!items || items.some(isOpen)) throw error;
    }
  }

  async function readDocuments(): Promise<void> {
    const documents = await call('memory/list', { botId, scope: 'bot' });
    change({ documents: documents.filter((document) => !isEmptyBotMemory(document)) });
  }

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    // Rejects if one of the two reads fails, but the other one still stores its result.
    load: () => Promise.all([readItems(), readDocuments()]),
    create,
    complete,
  };
}
