import { spokenMemory } from './echoes';
import { countWords, plainWords } from './plainWords';

/** How long the user must keep speaking to interrupt the bot. */
export const INTERIM_BARGE_IN_MS = 300;
/** The text grows during a turn. Only its last words show who is speaking now. */
const NEWEST_WORDS = 12;
/** Next to an echo, one or two other words are usually misheard words of the bot. */
const MIN_WORDS = { withoutEcho: 2, withEcho: 3 };
/** Lower than the default, so that the bot does not interrupt itself. */
const MISMATCH_PENALTY = 0.5;
const COMMANDS = ['stop', 'wait', 'hold on', 'pause', 'no'];

/** Returns the latest words without the bot's echo, and whether they are enough to interrupt it. */
function wordsOfUser(text: string) {
  const heard = text.trim().split(/\s+/).slice(-NEWEST_WORDS).join(' ');
  const words = spokenMemory.withoutEcho(heard, MISMATCH_PENALTY);
  const minWords = words === heard ? MIN_WORDS.withoutEcho : MIN_WORDS.withEcho;
  return { words, isEnough: countWords(words) >= minWords };
}

/** True if the user wants to interrupt the bot. A single word does so only if it is a command. */
export function isCallBargeIn(text: string): boolean {
  const { words, isEnough } = wordsOfUser(text);
  // A command also counts if the bot has just used the same word.
  return isEnough || [words, text].some((said) => COMMANDS.includes(plainWords(said).join(' ')));
}

/** Like `isCallBargeIn`, for interim results. Ignores commands, since a single word may still change. */
export const isInterimCallBargeIn = (text: string): boolean => wordsOfUser(text).isEnough;

export interface InterimBargeIn {
  /** Takes the whole interim text of the sentence, not only its new words. */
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
