import {
  type BotDraft,
  type BotEdits,
  type BotModelOptions,
  botUpdate,
  changedFields,
} from '@wemblix/client/bots';
import { COMPUTER_LIFECYCLE_TIMEOUT_MS } from '@wemblix/client/computer';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { Bot, InstructionVersion } from '@wemblix/schema/bots';

import { confirmInAlert } from '../../platform/alerts';
import type { rpc } from '../../server/procedureCall';
import { isContextCurrent } from '../../server/requestContext';
import { captureRequestScope } from '../../session/requestScope';
import { createInstantSaves } from './instantFields';

/** Stores the unsaved edits of a bot, and saves them. */
export function createBotEdits(botId: string, call: typeof rpc) {
  const store = createObservableStore<BotEdits>({});
  /** The instructions to replace. The server rejects the update if they have changed. */
  let replaced = '';
  const updateReplaced = ({ instructions }: Bot) => {
    replaced = instructions;
  };
  // Renaming a bot also changes its name in the instructions.
  const instant = createInstantSaves(botId, call, updateReplaced);

  /** Removes the edits that have these values. */
  const drop = (values: BotEdits) =>
    store.update((edits) =>
      Object.fromEntries(
        Object.entries(edits).filter(([name, value]) => value !== values[name as keyof BotEdits]),
      ),
    );

  /**
   * The server rejects a retry that replaces instructions, even if only the response was lost. So
   * after an error, this refetches the bot, and ignores the error if the change has been made.
   */
  async function checkAfterError(request: Promise<unknown>, isDone: (bot: Bot) => boolean) {
    try {
      await request;
    } catch (error) {
      const bot = await call('bots/get', { botId }).catch(() => undefined);
      if (bot) updateReplaced(bot);
      if (!bot || !isDone(bot)) throw error;
    }
  }

  async function send(bot: Bot, changes: BotEdits, options: BotModelOptions) {
    const session = captureRequestScope();
    const { computerMode, ...others } = changes;
    if (computerMode)
      await call(
        'bots/setComputer',
        { botId, mode: computerMode },
        { timeoutMs: COMPUTER_LIFECYCLE_TIMEOUT_MS },
      );
    const update = botUpdate(bot, others, options);
    if (Object.keys(update).length === 0) return;
    if (!isContextCurrent(session)) throw new Error(t('Something went wrong. Try again.'));
    const expected = update.instructions !== undefined && { expectedInstructions: replaced };
    updateReplaced(await call('bots/update', { botId, ...update, ...expected }));
  }

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    instant,
    drop,

    edit(saved: BotDraft, changes: BotEdits) {
      if (store.getSnapshot().instructions === undefined) replaced = saved.instructions;
      store.update((edits) => ({ ...edits, ...changes }));
    },

    /** Keeps edits that are made during the request. */
    async save(bot: Bot, options: BotModelOptions): Promise<void> {
      const edits = store.getSnapshot();
      await instant.flush();
      await checkAfterError(
        send(bot, changedFields(bot, edits, options), options),
        (now) => Object.keys(changedFields(now, edits, options)).length === 0,
      );
      drop(edits);
    },

    /** Restores earlier instructions after a confirmation that shows them. */
    async restore(bot: Bot, { id: versionId, instructions }: InstructionVersion): Promise<void> {
      const isConfirmed = await confirmInAlert({
        title: t('Restore'),
        message: instructions,
        confirm: t('Restore'),
      });
      if (!isConfirmed) return;
      const input = { botId, versionId, expectedInstructions: bot.instructions };
      await checkAfterError(
        call('bots/restoreInstructions', input),
        (now) => now.instructions === instructions,
      );
    },
  };
}
