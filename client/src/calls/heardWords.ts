import { plainWords } from './plainWords';

/** Chinese and Japanese have no spaces between words: each character counts as a word. "P.m." is one word. */
const WORDS =
  /[\u3040-\u30ff\u3400-\u9fff]|\p{L}(?:\.\p{L})+|(?:(?![\u3040-\u30ff\u3400-\u9fff])[\p{L}\p{M}\p{N}'’])+/gu;

/** Recognizers often mishear the end of a word, or join it with the next one: only its start is compared. */
const COMPARED_LETTERS = 3;

export interface HeardWord {
  start: string;
  /** The word as it was recognized, with what separates it from the previous one. */
  text: string;
}

/** Recognizers spell some words differently than the bot. */
const sameSpelling = (word: string) =>
  word
    .toLowerCase()
    .replaceAll('.', '')
    .replace(/^okay$/, 'ok');

export const wordsIn = (text: string): HeardWord[] =>
  [...text.matchAll(WORDS)].flatMap(({ 0: word, index }, place, all) => {
    const previous = all[place - 1];
    const start = previous ? previous.index + previous[0].length : 0;
    const end = place === all.length - 1 ? text.length : index + word.length;
    const parts = /['’]/.test(word) ? plainWords(word) : [sameSpelling(word)];
    // "Don't" is two words, the second of which has the whole text.
    return parts.map((plain, part) => ({
      start: plain.slice(0, COMPARED_LETTERS),
      text: part === parts.length - 1 ? text.slice(start, end) : '',
    }));
  });

export const textOf = (words: readonly HeardWord[]): string =>
  words
    .map(({ text }) => text)
    .join('')
    // Without the punctuation of a removed word: "50% yes" becomes "yes".
    .replace(/^[^\p{L}\p{N}]*\s/u, '')
    .trim();
