import type { AskBlock } from '@wemblix/schema/thread';
import type { BotAtWork, Handover, Question, Script } from './botAtWork';

/** A scripted reply to a keyword. */
export interface Reply {
  /** Description for the help text, which begins with the keyword. */
  does: string;
  script: Script;
}

/** A reply with a single text. */
export const says =
  (markdown: string | ((bot: BotAtWork) => string)): Script =>
  async (bot) => {
    await bot.think();
    await bot.say(typeof markdown === 'string' ? markdown : markdown(bot));
    return undefined;
  };
/** A reply with a text followed by a question. */
export const asks =
  (introduction: string, ask: Omit<AskBlock, 'kind' | 'status'>, next: Question['next']): Script =>
  async (bot) => {
    await bot.think();
    await bot.say(introduction);
    return { ask: { kind: 'ask', status: 'pending', ...ask }, next };
  };

/** Asks the user to take over the computer, then continues with `next`. */
export const handsOver = (next: Handover['next']): Handover => ({ atComputer: true, next });
