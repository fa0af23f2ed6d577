import { plainWords } from './plainWords';

/** Chinese and Japanese have no spaces between words: each character counts as a word. */
const WORDS =
  /[\u3040-\u30ff\u3400-\u9fff]|(?:(?![\u3040-\u30ff\u3400-\u9fff])[\p{L}\p{M}\p{N}'’])+/gu;

/** Recognizers often mishear the end of a word, or join it with the next one: only its start is compared. */
const COMPARED_LETTERS = 3;

export interface HeardWord {
  start: string;
  /** The index in the text after the word. "Don't" is two words: after "do", all of it remains. */
  end: number;
}

export const wordsIn = (text: string): HeardWord[] =>
  [...text.matchAll(WORDS)].flatMap(({ 0: word, index }) =>
    (/['’]/.test(word) ? plainWords(word) : [word.toLowerCase()]).map((plain, part, parts) => ({
      start: plain.slice(0, COMPARED_LETTERS),
      end: part === parts.length - 1 ? index + word.length : index,
    })),
  );

export const textAfter = (text: string, word: HeardWord | undefined): string =>
  word ? text.slice(word.end).replace(/^[\s.,;:!?…]+/, '') : text;

/**
 * Recognizers revise a text while it grows: "twenty five" becomes "25". Returns how many of the first words
 * correspond to an earlier version of the text, by the smallest edit distance.
 */
export function countRecognized(
  words: readonly HeardWord[],
  earlier: readonly HeardWord[],
): number {
  if (earlier.every(({ start }, index) => start === words[index]?.start)) return earlier.length;
  /** For each number of first words: their distance to the earlier words so far. */
  let distances = [...words.keys(), words.length];
  for (const { start } of earlier) {
    let previous = Number.POSITIVE_INFINITY;
    distances = distances.map((distance, count) => {
      const isSame = words[count - 1]?.start === start;
      const replaced = count ? distances[count - 1]! + (isSame ? 0 : 1) : previous;
      previous = Math.min(replaced, distance + 1, previous + 1);
      return previous;
    });
  }
  return distances.lastIndexOf(Math.min(...distances));
}
