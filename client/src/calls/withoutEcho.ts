import { plainWords } from './plainWords';

// A loudspeaker gives the bot's words back to the microphone. What is heard then begins with them, some
// misheard or left out, and ends with what somebody else has said. The bot's part ends where the match is
// best: each word that matches counts 1, and what doesn't is taken off.

const MISHEARD = 0.6;
/** Before the first match: what begins with other words is hardly an echo. */
const MISHEARD_FIRST = 1;
/** For each word that was said and not heard. */
const LEFT_OUT = 0.1;

/** Chinese and Japanese have no blanks: each character counts as a word. */
const WORDS =
  /[\u3040-\u30ff\u3400-\u9fff]|(?:(?![\u3040-\u30ff\u3400-\u9fff])[\p{L}\p{M}\p{N}'’])+/gu;

const wordsIn = (text: string) =>
  [...text.matchAll(WORDS)].flatMap(({ 0: word, index }) =>
    (/['’]/.test(word) ? plainWords(word) : [word.toLowerCase()]).map((plain) => ({
      plain,
      end: index + word.length,
    })),
  );

const textAfter = (text: string, end = 0) =>
  end ? text.slice(end).replace(/^[\s.,;:!?…]+/, '') : text;

/** `misheard` is what a wrong word takes off: with less, more is held for the bot's. */
export function withoutEcho(heard: string, spoken: string, misheard = MISHEARD): string {
  const said = wordsIn(spoken).map(({ plain }) => plain);
  // Usually a single word in common is a coincidence.
  let best = 2 * misheard;
  let echoEnd = 0;
  /** For each word that was said: how well all matches up to now, if it was the last one heard. */
  let scores = said.map(() => Number.NEGATIVE_INFINITY);
  for (const [index, { plain, end }] of wordsIn(heard).entries()) {
    let near = Number.NEGATIVE_INFINITY;
    scores = scores.map((before, place) => {
      let score = before - misheard;
      if (said[place] === plain) {
        const match = 1 + Math.max(near, -index * MISHEARD_FIRST);
        score = Math.max(score, match);
        if (match >= best) {
          best = match;
          echoEnd = end;
        }
      }
      near = Math.max(near - LEFT_OUT, before);
      return score;
    });
  }
  return textAfter(heard, echoEnd);
}

/** Removes the last two words that were said, or only the very last, if the text begins with them. */
export function withoutLastWords(heard: string, spoken: string): string {
  const words = wordsIn(heard);
  const last = wordsIn(spoken).slice(-2);
  while (last.some(({ plain }, place) => plain !== words[place]?.plain)) last.shift();
  return textAfter(heard, words[last.length - 1]?.end);
}
