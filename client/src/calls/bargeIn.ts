import { spokenMemory } from './echoes';
import { findNewestEcho } from './findEcho';
import { type HeardWord, textOf, wordsIn } from './heardWords';
import { countWords, plainWords } from './plainWords';

/** How long the user must keep speaking to interrupt the bot. */
export const INTERIM_BARGE_IN_MS = 300;
/** Next to an echo, one or two other words are usually misheard words of the bot. */
const MIN_WORDS = { withoutEcho: 2, withEcho: 3 };
const COMMANDS = ['stop', 'wait', 'hold on', 'pause', 'no'];

export const isCommand = (text: string): boolean => COMMANDS.includes(plainWords(text).join(' '));

/** Finds what the user says after the bot's last recognized word, and whether it is enough to interrupt it. */
export function findInterruption(
  heard: readonly HeardWord[],
  said: readonly HeardWord[],
  isAudible = false,
) {
  const { length } = findNewestEcho(heard, said);
  const text = textOf(heard.slice(length));
  const hasEcho = length > 0;
  const minWords = hasEcho || isAudible ? MIN_WORDS.withEcho : MIN_WORDS.withoutEcho;
  return { text, hasEcho, isEnough: countWords(text) >= minWords };
}

// The phone uses `ownVoice` instead, which also knows when each word was said.
const interruptionIn = (text: string) =>
  findInterruption(wordsIn(text), wordsIn(spokenMemory.text()));

/** True if the user wants to interrupt the bot. A single word does so only if it is a command. */
export function isCallBargeIn(heard: string): boolean {
  const { text, isEnough } = interruptionIn(heard);
  // A command also counts if the bot has just used the same word.
  return isEnough || isCommand(text) || isCommand(heard);
}

/** Like `isCallBargeIn`, for interim results. Ignores commands, since a single word may still change. */
export const isInterimCallBargeIn = (text: string): boolean => interruptionIn(text).isEnough;

export interface InterimBargeIn {
  /** Takes the whole interim text of the sentence, not only its new words. */
  hear(text: string): void;
  clear(): void;
}

export function createInterimBargeIn(
  onBargeIn: () => void,
  isBargeIn: (text: string) => boolean = isInterimCallBargeIn,
): InterimBargeIn {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const clear = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  return {
    hear(text) {
      if (!isBargeIn(text)) return clear();
      timer ??= setTimeout(() => {
        timer = undefined;
        onBargeIn();
      }, INTERIM_BARGE_IN_MS);
    },
    clear,
  };
}
