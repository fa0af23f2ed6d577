import { spokenMemory } from './echoes';

/** The user has to go on speaking for so long before the bot falls silent. */
export const INTERIM_BARGE_IN_MS = 300;
/** Below the usual ratio: the bot must not interrupt itself. */
const ECHO_RATIO = 0.4;
const COMMANDS = ['stop', 'wait', 'hold on', 'pause', 'no'];

const plain = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}\s]+/gu, ' ')
    .trim()
    .replace(/\s+/g, ' ');

/** Does the user mean to interrupt the bot? One word alone is mostly agreement. */
export const isCallBargeIn = (text: string): boolean => {
  const said = plain(text);
  return !spokenMemory.isEcho(text, ECHO_RATIO) && (said.includes(' ') || COMMANDS.includes(said));
};

/** The same for words that may still change. */
export const isInterimCallBargeIn = (text: string): boolean =>
  plain(text).includes(' ') && !spokenMemory.isEcho(text, ECHO_RATIO);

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
