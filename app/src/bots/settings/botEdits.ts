import {
  type BotEdits,
  type BotModelOptions,
  botUpdate,
  changedFields,
  savedDraft,
} from '@wemblix/client/bots';
import { confirmedBotFields } from '@wemblix/client/chats';
import { COMPUTER_LIFECYCLE_TIMEOUT_MS } from '@wemblix/client/computer';
import { errorText, mayHaveArrived, settleChange } from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { Bot, InstructionVersion } from '@wemblix/schema/bots';

import { confirmInAlert, showAlert } from '../../platform/alerts';
import type { rpc } from '../../server/procedureCall';
import { isContextCurrent } from '../../server/requestContext';
import { captureRequestScope } from '../../session/requestScope';
import { createInstantFields } from './instantFields';

interface EditState {
  edits: BotEdits;
  /** The saved instructions on which the edited ones build: the server refuses to replace others. */
  basis?: string;
  isSaving: boolean;
  /** What failed last, in the user's words. */
  error?: string;
}

interface BotEditsOptions {
  botId: string;
  /** Calls the server about the bot. */
  rpc: typeof rpc;
  /** Takes in what the server has told of the bot. */
  show: (told: Partial<Bot>) => Promise<void>;
  /** Whether the user still looks at the settings. Otherwise a failure is told in an alert. */
  isInFront: () => boolean;
}

const NO_MODELS: BotModelOptions = { catalog: [], connections: [] };

/** The edits of one bot, and how they reach the server. */
export function createBotEdits({ botId, rpc, show, isInFront }: BotEditsOptions) {
  const store = createObservableStore<EditState>({ edits: {}, isSaving: false });
  const change = (changes: Partial<EditState>) =>
    store.update((state) => ({ ...state, ...changes }));
  const session = captureRequestScope();
  /** After a failure the server may hold more than its answers have told. */
  let mustReadAgain = false;

  /** The title is for whoever has left the screen by then. */
  function tell(error: unknown, fallback?: string, title = t('Could not save bot')) {
    if (!isContextCurrent(session)) return;
    if (isInFront()) change({ error: errorText(error, fallback) });
    else void showAlert(title, errorText(error, t('Try again.')));
  }

  async function take(told: Partial<Bot>) {
    await show(told);
    if (told.instructions !== undefined) change({ basis: told.instructions });
  }

  const instant = createInstantFields({ botId, rpc, onSaved: take, onError: tell });

  /** A task that began in one session does not go on in another. */
  function requireSession() {
    if (!isContextCurrent(session)) throw new Error(t('Something went wrong. Try again.'));
  }

  async function readAgain(): Promise<Bot> {
    requireSession();
    mustReadAgain = true;
    const bot = await rpc('bots/get', { botId });
    mustReadAgain = false;
    await take(bot);
    return bot;
  }

  /** What was sent follows the saved bot from now on, unless it has been edited again. */
  const settle = (sent: BotEdits) =>
    store.update((state) => ({
      ...state,
      edits: Object.fromEntries(
        Object.entries(state.edits).filter(
          ([name, value]) => sent[name as keyof BotEdits] !== value,
        ),
      ),
    }));

  async function send(bot: Bot, options: BotModelOptions): Promise<Bot> {
    const { edits } = store.getSnapshot();
    const changes = changedFields(bot, edits, options);
    const { computerMode, ...others } = changes;
    let saved = bot;
    const takeSaved = async (told: Partial<Bot>) => {
      saved = { ...saved, ...told };
      await take(told);
    };
    if (computerMode) {
      await rpc(
        'bots/setComputer',
        { botId, mode: computerMode },
        { timeoutMs: COMPUTER_LIFECYCLE_TIMEOUT_MS },
      );
      await takeSaved({ computerMode });
      settle({ computerMode });
    }
    // A name on its way changes the instructions too.
    await instant.flush().catch(() => {});
    const update = botUpdate(bot, others, options);
    if (Object.keys(update).length > 0) {
      requireSession();
      const { basis = bot.instructions } = store.getSnapshot();
      const expected = update.instructions !== undefined && { expectedInstructions: basis };
      const told = await rpc('bots/update', { botId, ...update, ...expected });
      await takeSaved(confirmedBotFields(update, told));
    }
    settle(edits);
    return saved;
  }

  const isAllSaved = (bot: Bot, options: BotModelOptions) =>
    Object.keys(changedFields(bot, store.getSnapshot().edits, options)).length === 0;

  /** The bot as it is once all is saved. */
  async function saved(bot: Bot, options: BotModelOptions): Promise<Bot> {
    try {
      const before = mustReadAgain ? await readAgain() : bot;
      return await settleChange(send(before, options), async () => {
        const now = await readAgain();
        return isAllSaved(now, options) ? now : undefined;
      });
    } catch (error) {
      // The bot has changed since it was read.
      if (!mayHaveArrived(error)) await readAgain().catch(() => {});
      throw error;
    }
  }

  return {
    subscribe: store.subscribe,
    getSnapshot: store.getSnapshot,
    instant,
    tell,
    clearError: () => change({ error: undefined }),

    edit(bot: Bot, edits: BotEdits) {
      store.update((state) => ({
        ...state,
        edits: { ...state.edits, ...edits },
        basis: state.edits.instructions === undefined ? bot.instructions : state.basis,
      }));
      // What has been taken back is no edit: it follows the saved bot again. Not during
      // a save: that may be changing just this.
      if (!store.getSnapshot().isSaving) settle(savedDraft(bot, NO_MODELS));
    },

    /** True once everything that has been edited by then is saved. */
    async save(bot: Bot, options: BotModelOptions): Promise<boolean> {
      if (store.getSnapshot().isSaving) return false;
      change({ isSaving: true, error: undefined });
      try {
        const now = await saved(bot, options);
        await instant.flush();
        return isAllSaved(now, options);
      } catch (error) {
        tell(error, t('Could not save bot'));
        return false;
      } finally {
        change({ isSaving: false });
      }
    },

    /** Brings earlier instructions back, once the user has read them and agreed. */
    async restore(bot: Bot, { id: versionId, instructions }: InstructionVersion): Promise<void> {
      const isConfirmed = await confirmInAlert({
        title: t('Restore'),
        message: instructions,
        confirm: t('Restore'),
      });
      if (!isConfirmed || store.getSnapshot().isSaving) return;
      const input = { botId, versionId, expectedInstructions: bot.instructions };
      try {
        const restored = settleChange(rpc('bots/restoreInstructions', input), async () => {
          const now = await readAgain();
          return now.instructions === instructions ? now : undefined;
        });
        await take(await restored);
      } catch (error) {
        tell(error);
        await readAgain().catch(() => {});
      }
    },
  };
}
export type BotEditor = ReturnType<typeof createBotEdits>;
