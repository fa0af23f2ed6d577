import { type CreationAttempts, createOnce, errorText } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { isEmptyBotMemory, type MemoryDocument, type ScratchpadItem } from '@wemblix/schema/bots';

import type { rpc } from '../../server/procedureCall';

interface BotContext {
  /** Open work, in the order shown. */
  items: readonly ScratchpadItem[];
  documents: readonly MemoryDocument[];
  isBusy: boolean;
  /** Localized error of the last request. */
  error?: string;
}

/** Stores the open work and the memory of a bot. */
export function createBotContext(botId: string, call: typeof rpc) {
  const store = createObservableStore<BotContext>({ items: [], documents: [], isBusy: false });
  const change = (changes: Partial<BotContext>) =>
    store.update((state) => ({ ...state, ...changes }));
  const showError = (error: unknown) => change({ error: errorText(error) });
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
      isAsked: (item) => item.title === title && !item.notes,
      async create() {
        const item = await call('scratchpad/create', { botId, title });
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
      const items = await readItems().catch(() => undefined);
      if (!items || items.some(isOpen)) throw error;
    }
  }

  /** Runs one request at a time, and stores its error. */
  async function run(task: () => Promise<void>): Promise<void> {
    if (store.getSnapshot().isBusy) return;
    change({ isBusy: true, error: undefined });
    await task().catch(showError);
    change({ isBusy: false });
  }

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    clearError: () => change({ error: undefined }),
    load() {
      readItems().catch(showError);
      call('memory/list', { botId, scope: 'bot' })
        .then((documents) =>
          change({ documents: documents.filter((document) => !isEmptyBotMemory(document)) }),
        )
        .catch(showError);
    },
    add: async (title: string) => title && run(() => create(title)),
    complete: (itemId: string) => run(() => complete(itemId)),
  };
}
