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

/** The unsaved edits of a bot, and how they are saved. */
export function createBotEdits(botId: string, call: typeof rpc) {
  const store = createObservableStore<BotEdits>({});
  /** The instructions that the edited ones replace: the server refuses to replace any others. */
  let replaced = '';
  const build = ({ instructions }: Bot) => {
    replaced = instructions;
  };
  // The server also changes the name in the instructions.
  const instant = createInstantSaves(botId, call, build);

  /** Drops the edits that have these values: they follow the saved bot again. */
  const drop = (values: BotEdits) =>
    store.update((edits) =>
      Object.fromEntries(
        Object.entries(edits).filter(([name, value]) => value !== values[name as keyof BotEdits]),
      ),
    );

  /**
   * A request that replaces instructions is refused the second time, even if only its response was lost.
   * So a failed one is looked up, and the next one replaces what the bot has by then.
   */
  async function settle(request: Promise<unknown>, isDone: (bot: Bot) => boolean) {
    try {
      await request;
    } catch (error) {
      const bot = await call('bots/get', { botId }).catch(() => undefined);
      if (bot) build(bot);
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
    build(await call('bots/update', { botId, ...update, ...expected }));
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

    /** What is edited meanwhile stays. */
    async save(bot: Bot, options: BotModelOptions): Promise<void> {
      const edits = store.getSnapshot();
      await instant.flush();
      await settle(
        send(bot, changedFields(bot, edits, options), options),
        (now) => Object.keys(changedFields(now, edits, options)).length === 0,
      );
      drop(edits);
    },

    /** Restores earlier instructions, once the user has read them and agreed. */
    async restore(bot: Bot, { id: versionId, instructions }: InstructionVersion): Promise<void> {
      const isConfirmed = await confirmInAlert({
        title: t('Restore'),
        message: instructions,
        confirm: t('Restore'),
      });
      if (!isConfirmed) return;
      const input = { botId, versionId, expectedInstructions: bot.instructions };
      await settle(
        call('bots/restoreInstructions', input),
        (now) => now.instructions === instructions,
      );
    },
  };
}
