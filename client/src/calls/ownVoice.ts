import { joinWords } from '../text';
import { toUtterances } from '../voice/utterances';
import { spokenMemory } from './echoes';
import { countRecognized, type HeardWord, textAfter, wordsIn } from './heardWords';
import { findEcho } from './withoutEcho';

// While the bot speaks, the microphone stays on, and may pick up its words from the loudspeaker. An answer
// without its first words can mean the opposite, so they are removed only if time and text both allow it:
//
// - Time: only words that were recognized during the speech can be its echo, and words that continue them in
//   the bot's text without a gap. If a pause follows, the echo may also include the words before the pause.
// - Text: of these words, those up to the last one that matches the bot's text are removed.
//
// What remains may still be a misheard echo. It is an answer if it continues after the last possible echo,
// or if the text shows it.

/** Speech recognition lags behind: the bot's last words may be recognized this long after its speech. */
const RECOGNITION_DELAY_MS = 900;
/** Removes at least two matching words, or more if others are between them. */
const MIN_ECHO_SCORE = 1.8;

/** Separates the user's words from the bot's in a call. Call `hear` with each recognized text of a turn. */
export function createOwnVoice() {
  /** True once the bot's voice was recognized in this call. Until then, the user probably wears earphones. */
  let isAudible = false;
  let said: HeardWord[] = [];
  /** Infinity during a speech. */
  let endedAt = 0;

  let heard = '';
  /** The words of the turn before the user's first one. Undefined unless the user spoke before the bot. */
  let beforeUser: HeardWord[] | undefined;
  /** The words of the turn when the bot began to speak, when it ended, and after the recognition delay. */
  let before: HeardWord[] = [];
  let during: HeardWord[] = [];
  let soon: HeardWord[] = [];
  /** When `soon` last changed. Undefined once later words were recognized. */
  let soonAt: number | undefined;
  let hasPause = false;

  function separate() {
    const all = wordsIn(heard);
    /** True for words that are not in the bot's text. */
    const isUnsaid = ({ start }: HeardWord) => !said.some((word) => word.start === start);
    let first = countRecognized(all, before);
    // The user may finish the sentence over the bot's first words.
    if (beforeUser) while (first < all.length && isUnsaid(all[first]!)) first += 1;
    // Taken from the latest text: "no" may have become "now" in the meantime.
    const start = beforeUser ? countRecognized(all, beforeUser) : first;
    const beforeEcho = textAfter(heard.slice(0, all[first - 1]?.end ?? 0), all[start - 1]).trim();
    const words = all.slice(first);
    const countUntil = (earlier: HeardWord[]) => Math.max(0, countRecognized(all, earlier) - first);
    const overheard = countUntil(during);
    const early = countUntil(soon);
    const possible = words.slice(0, hasPause && overheard ? early : overheard);
    let { length, spoken, score } = findEcho(possible, said);
    isAudible ||= length > 0;
    if (score < MIN_ECHO_SCORE) length = 0;
    while (length && spoken < said.length && words[length]?.start === said[spoken]?.start) {
      length += 1;
      spoken += 1;
    }
    const textFrom = (count: number) =>
      count < words.length
        ? joinWords(beforeEcho, textAfter(heard, all[first + count - 1])).trim()
        : beforeEcho;
    const rest = words.slice(length);
    const isAfterLastWord = length > 0 && spoken === said.length;
    // After an echo, a single other word may be its misheard end.
    const minUnsaid = possible.length ? 2 : 1;
    const isAnswer =
      !isAudible ||
      words.length > early ||
      isAfterLastWord ||
      rest.filter(isUnsaid).length >= minUnsaid;
    return {
      ofUser: textFrom(length),
      /** True if the user had begun to speak before the bot. */
      isFirst: beforeUser !== undefined,
      beforeUser: beforeUser ?? all.slice(0, first + length),
      hasSpoken: beforeUser !== undefined || (rest.length > 0 && isAnswer),
      /** The end of the text, without any words that may be the bot's. */
      surelyOfUser: () => textFrom(findEcho(words, said).length),
    };
  }

  function begin(words: HeardWord[], wordsBeforeUser?: HeardWord[]) {
    beforeUser = wordsBeforeUser;
    before = words;
    during = words;
    soon = words;
    soonAt = undefined;
    hasPause = false;
  }

  return {
    separate,
    beginTurn(): void {
      heard = '';
      begin([]);
    },
    /** Call the returned function when the speech ends or is interrupted. */
    beginSaying(text: string): () => void {
      const earlier = separate();
      begin(wordsIn(heard), earlier.hasSpoken ? earlier.beforeUser : undefined);
      const spoken = toUtterances(text).join(' ');
      const own = wordsIn(spoken);
      said = own;
      endedAt = Number.POSITIVE_INFINITY;
      const end = spokenMemory.beginSaying(spoken);
      return () => {
        end();
        // Another speech may have replaced this one.
        if (said === own) endedAt = Date.now();
      };
    },
    hear(text: string): void {
      heard = text;
      const words = wordsIn(text);
      const now = Date.now();
      if (now < endedAt + RECOGNITION_DELAY_MS) {
        if (words.length !== soon.length) soonAt = now;
        soon = words;
        if (now < endedAt) during = words;
      } else if (soonAt !== undefined && countRecognized(words, soon) < words.length) {
        hasPause = now >= soonAt + RECOGNITION_DELAY_MS;
        soonAt = undefined;
      }
    },
  };
}
