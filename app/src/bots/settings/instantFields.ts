import { createObservableStore, createQueuedSave, type QueuedSave } from '@wemblix/client/state';
import type { Bot, UpdateBotInput } from '@wemblix/schema/bots';
import { useSyncExternalStore } from 'react';

import { followNotifications } from '../../chats/chatActions';
import type { rpc } from '../../server/procedureCall';

/** Fields that are saved as soon as they change. */
export type InstantFields = ReturnType<typeof savedFields>;

const savedFields = (bot: Bot) =>
  ({
    name: bot.name,
    role: bot.role ?? '',
    notifyOnFinish: bot.notifyOnFinish,
    dailyCheckIns: bot.dailyCheckIns ?? true,
    fleetManagement: bot.fleetManagement ?? true,
  }) satisfies Omit<UpdateBotInput, 'botId'>;

type InstantSaves = ReturnType<typeof createInstantSaves>;

/** Saves each field in its own queue. The snapshot contains the fields that are being saved. */
export function createInstantSaves(
  botId: string,
  call: typeof rpc,
  onRenamed?: (bot: Bot) => void,
) {
  const pending = createObservableStore<Partial<InstantFields>>({});
  const queues = new Map<keyof InstantFields, QueuedSave<string | boolean>>();

  const createQueue = (name: keyof InstantFields, saved: string | boolean) =>
    createQueuedSave(saved, {
      async save(value) {
        const bot = await call('bots/update', { botId, [name]: value });
        if (name === 'name') onRenamed?.(bot);
        if (name === 'notifyOnFinish') void followNotifications(bot);
      },
      onChange: (value) => pending.update((fields) => ({ ...fields, [name]: value })),
      onSavingChange(isSaving) {
        if (isSaving) return;
        queues.delete(name);
        pending.update(({ [name]: _, ...others }) => others);
      },
      onError() {}, // `flush` rejects.
    });

  return {
    subscribe: pending.subscribe,
    getSnapshot: pending.getSnapshot,
    /** Rejects if the field could not be saved, but only once for all changes of one queue. */
    async change<Name extends keyof InstantFields>(
      bot: Bot,
      name: Name,
      value: InstantFields[Name],
    ): Promise<void> {
      const running = queues.get(name);
      if (running) return running.update(value);
      const queue = createQueue(name, savedFields(bot)[name]);
      queues.set(name, queue);
      queue.update(value);
      await queue.flush();
    },
    /** Waits for pending saves, and rejects if one of them fails. */
    async flush(): Promise<void> {
      await Promise.all([...queues.values()].map((queue) => queue.flush()));
    },
  };
}

export const useInstantFields = (bot: Bot, saves: InstantSaves): InstantFields => ({
  ...savedFields(bot),
  ...useSyncExternalStore(saves.subscribe, saves.getSnapshot),
});
