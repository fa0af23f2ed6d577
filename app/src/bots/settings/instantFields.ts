import { confirmedBotFields } from '@wemblix/client/chats';
import { settleChange } from '@wemblix/client/server';
import { createObservableStore, createQueuedSave, type QueuedSave } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { Bot } from '@wemblix/schema/bots';

import { followNotifications } from '../../chats/chatActions';
import type { rpc } from '../../server/procedureCall';

/** What is saved as soon as it changes. */
interface InstantFields {
  name: string;
  role: string;
  notifyOnFinish: boolean;
  dailyCheckIns: boolean;
  fleetManagement: boolean;
}

const savedFields = (bot: Bot): InstantFields => ({
  name: bot.name,
  role: bot.role ?? '',
  notifyOnFinish: bot.notifyOnFinish,
  dailyCheckIns: bot.dailyCheckIns ?? true,
  fleetManagement: bot.fleetManagement ?? true,
});

interface InstantFieldsOptions {
  botId: string;
  rpc: typeof rpc;
  /** Told what each save has changed of the bot. */
  onSaved: (changes: Partial<Bot>) => Promise<void>;
  onError: (error: unknown, fallback?: string) => void;
}

/** Each field has a queue of its own: it shows a change at once, and what is saved after a failure. */
export function createInstantFields(options: InstantFieldsOptions) {
  const { botId, rpc, onSaved, onError } = options;
  /** What is being saved. Everything else is shown as the bot has it. */
  const underWay = createObservableStore<Partial<InstantFields>>({});
  const queues = new Map<keyof InstantFields, QueuedSave<string | boolean>>();

  const send = (name: keyof InstantFields, value: string | boolean): Promise<Bot> =>
    settleChange(rpc('bots/update', { botId, [name]: value }), async () => {
      const bot = await rpc('bots/get', { botId });
      return savedFields(bot)[name] === value ? bot : undefined;
    });

  function startQueue(name: keyof InstantFields, saved: string | boolean) {
    const isPermission = name === 'dailyCheckIns' || name === 'fleetManagement';
    return createQueuedSave(saved, {
      async save(value) {
        const bot = await send(name, value);
        await onSaved(confirmedBotFields({ [name]: value }, bot));
        if (name === 'notifyOnFinish') void followNotifications(bot);
      },
      onChange: (value) => underWay.update((fields) => ({ ...fields, [name]: value })),
      onSavingChange(isSaving) {
        if (!isSaving) underWay.update(({ [name]: _, ...others }) => others);
      },
      onError: (error) => onError(error, isPermission ? t('Could not save bot') : undefined),
    });
  }

  return {
    subscribe: underWay.subscribe,
    getSnapshot: underWay.getSnapshot,
    shown: (bot: Bot, changed: Partial<InstantFields>): InstantFields => ({
      ...savedFields(bot),
      ...changed,
    }),
    change<Name extends keyof InstantFields>(bot: Bot, name: Name, value: InstantFields[Name]) {
      const saved = savedFields(bot)[name];
      const queue = queues.get(name) ?? startQueue(name, saved);
      queues.set(name, queue);
      queue.reset(saved);
      queue.update(value);
    },
    /** Waits for every save, and fails as the last one of a field did. */
    async flush() {
      await Promise.all([...queues.values()].map((queue) => queue.flush()));
    },
  };
}
