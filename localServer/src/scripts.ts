import type { AskBlock } from '@wemblix/schema/thread';
import type { BotAtWork, Handover, Question, Script } from './botAtWork';

/** What a bot does for a word. */
export interface Reply {
  /** The rest of a sentence that begins with the word. */
  does: string;
  script: Script;
}

/** Thinks, and says something. */
export const says =
  (markdown: string | ((bot: BotAtWork) => string)): Script =>
  async (bot) => {
    await bot.think();
    await bot.say(typeof markdown === 'string' ? markdown : markdown(bot));
    return undefined;
  };
/** Says why it asks, then waits. */
export const asks =
  (introduction: string, ask: Omit<AskBlock, 'kind' | 'status'>, next: Question['next']): Script =>
  async (bot) => {
    await bot.think();
    await bot.say(introduction);
    return { ask: { kind: 'ask', status: 'pending', ...ask }, next };
  };

/** Leaves the computer to the user, and goes on when it is back. */
export const handsOver = (next: Handover['next']): Handover => ({ atComputer: true, next });
