import { spokenMemory } from './echoes';
import { countWords } from './plainWords';

/** The user has to go on speaking for so long before the bot falls silent. */
export const INTERIM_BARGE_IN_MS = 300;
/** Only the newest words tell who speaks now. */
const NEWEST_WORDS = 12;
/** Amid its own voice, the bot takes one or two words for its own that were misheard. */
const FEWEST_WORDS = { inSilence: 2, amidEcho: 3 };
/** Below the usual: the bot must not interrupt itself. */
const MISHEARD = 0.2;
const COMMANDS = ['stop', 'wait', 'hold on', 'pause', 'no'];

const plain = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}\s]+/gu, ' ')
    .trim()
    .replace(/\s+/g, ' ');

/** What somebody else than the bot says at the moment, and whether it is enough to interrupt. */
function otherVoice(text: string) {
  const heard = text.trim().split(/\s+/).slice(-NEWEST_WORDS).join(' ');
  const others = spokenMemory.withoutEcho(heard, MISHEARD);
  const fewest = others === heard ? FEWEST_WORDS.inSilence : FEWEST_WORDS.amidEcho;
  return { others, isEnough: countWords(others) >= fewest };
}

/** Does the user mean to interrupt the bot? One word alone is mostly agreement. */
export function isCallBargeIn(text: string): boolean {
  const { others, isEnough } = otherVoice(text);
  // Also if the bot has just used the word itself.
  return isEnough || [others, text].some((said) => COMMANDS.includes(plain(said)));
}

/** The same for words that may still change. */
export const isInterimCallBargeIn = (text: string): boolean => otherVoice(text).isEnough;

export interface InterimBargeIn {
  /** All that was heard of the sentence so far. */
  hear(text: string): void;
  clear(): void;
}

export function createInterimBargeIn(onBargeIn: () => void): InterimBargeIn {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const clear = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  return {
    hear(text) {
      if (!isInterimCallBargeIn(text)) return clear();
      timer ??= setTimeout(() => {
        timer = undefined;
        onBargeIn();
      }, INTERIM_BARGE_IN_MS);
    },
    clear,
  };
}
