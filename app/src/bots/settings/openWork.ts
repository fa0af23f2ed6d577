/*
 * Lists, creates and completes the open work items of one bot, and allows for requests whose
 * response is lost.
 */
import { type CreationAttempts, createOnce } from '@wemblix/client/server';
import type { ScratchpadItem } from '@wemblix/schema/bots';

import type { rpc } from '../../server/procedureCall';

/** Requests for the open work of a bot. */
export function createOpenWork(botId: string, call: typeof rpc) {
  const attempts: CreationAttempts = {};
  const list = (): Promise<readonly ScratchpadItem[]> => call('scratchpad/list', { botId });
  return {
    list,
    create: (title: string): Promise<ScratchpadItem> =>
      createOnce({
        attempts,
        list,
        // Only the title is sent, so an item that has notes is not taken for the requested one.
        isAsked: (item) => item.title === title && !item.notes,
        create: () => call('scratchpad/create', { botId, title }),
      }),
    async complete(itemId: string): Promise<void> {
      try {
        await call('scratchpad/update', { itemId, status: 'done' });
      } catch (error) {
        // The update may have succeeded although its response was lost. An item that is gone from
        // the list counts as completed; if it is still there, or the list cannot be read, the
        // original error is thrown.
        const items = await list().catch(() => undefined);
        if (!items || items.some(({ id }) => id === itemId)) throw error;
      }
    },
  };
}
