import { plainWords } from './plainWords';

// The microphone picks up the bot's words from the loudspeaker. The recognized text then starts with them,
// some misheard or missing, and ends with the user's words. The echo ends where the score is highest: each
// matching word adds 1, and the penalties are subtracted.

/** For each heard word that does not match. */
const MISMATCH_PENALTY = 0.6;
/** For each heard word before the first match: a text that starts with other words is rarely an echo. */
const LATE_START_PENALTY = 1;
/** For each word of the bot that was not heard. */
const MISSING_PENALTY = 0.1;

/** Chinese and Japanese have no spaces between words: each character counts as a word. */
const WORDS =
  /[\u3040-\u30ff\u3400-\u9fff]|(?:(?![\u3040-\u30ff\u3400-\u9fff])[\p{L}\p{M}\p{N}'’])+/gu;

/** Recognizers often mishear the end of a word, or join it with the next one: only its start is compared. */
const COMPARED_LETTERS = 3;

const wordsIn = (text: string) =>
  [...text.matchAll(WORDS)].flatMap(({ 0: word, index }) =>
    (/['’]/.test(word) ? plainWords(word) : [word.toLowerCase()]).map((plain) => ({
      start: plain.slice(0, COMPARED_LETTERS),
      end: index + word.length,
    })),
  );

const textAfter = (text: string, end = 0) =>
  end ? text.slice(end).replace(/^[\s.,;:!?…]+/, '') : text;

/** Removes the echo from the start of a text. A lower `mismatchPenalty` attributes more words to the bot. */
export function withoutEcho(
  heard: string,
  spoken: string,
  mismatchPenalty = MISMATCH_PENALTY,
): string {
  const said = wordsIn(spoken).map(({ start }) => start);
  // With the default penalty, one matching word is not enough: it is usually a coincidence.
  let best = 2 * mismatchPenalty;
  let echoEnd = 0;
  /** For each word of the bot: the score of the text so far, if this was the last word heard. */
  let scores = said.map(() => Number.NEGATIVE_INFINITY);
  for (const [index, { start, end }] of wordsIn(heard).entries()) {
    let bestBefore = Number.NEGATIVE_INFINITY;
    scores = scores.map((before, place) => {
      let score = before - mismatchPenalty;
      if (said[place] === start) {
        const match = 1 + Math.max(bestBefore, -index * LATE_START_PENALTY);
        score = Math.max(score, match);
        if (match >= best) {
          best = match;
          echoEnd = end;
        }
      }
      bestBefore = Math.max(bestBefore - MISSING_PENALTY, before);
      return score;
    });
  }
  return textAfter(heard, echoEnd);
}

/** Counts the words of a recognized text for `withoutFirstWords`. */
export const countHeard = (text: string): number => wordsIn(text).length;

export const withoutFirstWords = (text: string, count: number): string =>
  textAfter(text, wordsIn(text).slice(0, count).at(-1)?.end);

/**
 * Whether a single word after an echo of `echoLength` words also belongs to it: either the bot's last word is
 * missing there, or the word is all that was heard of the bot.
 */
export function isMisheardEcho(heard: string, echoLength: number, spoken: string): boolean {
  const words = wordsIn(heard).map(({ start }) => start);
  const said = wordsIn(spoken).map(({ start }) => start);
  return echoLength ? words[echoLength - 1] !== said.at(-1) : said.includes(words[0] ?? '');
}
