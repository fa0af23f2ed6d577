import { plainWords } from './plainWords';

// A loudspeaker gives the bot's words back to the microphone. What is heard then begins with them, some
// misheard or left out, and ends with what somebody else has said. The bot's part ends where the match is
// best: each word that matches counts 1, and what doesn't is taken off.

const MISHEARD = 0.6;
/** Before the first match: what begins with other words is hardly an echo. */
const MISHEARD_FIRST = 1;
/** For each word that was said and not heard, */
const LEFT_OUT = 0.1;
/** and at most for all of them together: a recognizer that starts anew hears nothing meanwhile. */
const GAP = 3;
/** When so few words of the bot are missing at the end, as many others are taken for them. */
const LAST_WORDS = 3;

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

/** `misheard` is what a wrong word takes off: with less, more is held for the bot's. */
export function withoutEcho(heard: string, spoken: string, misheard = MISHEARD): string {
  const words = wordsIn(heard);
  const said = wordsIn(spoken).map(({ plain }) => plain);
  let best = 1;
  let count = 0;
  let left = 0;
  /** For each word that was said: how well all matches up to now, if it was the last one heard. */
  let scores = said.map(() => Number.NEGATIVE_INFINITY);
  for (const [index, { plain }] of words.entries()) {
    let near = Number.NEGATIVE_INFINITY;
    let far = Number.NEGATIVE_INFINITY;
    scores = scores.map((before, place) => {
      let score = before - misheard;
      if (said[place] === plain) {
        const match = 1 + Math.max(near, far - GAP, -index * MISHEARD_FIRST);
        score = Math.max(score, match);
        if (match >= best) {
          best = match;
          count = index + 1;
          left = said.length - place - 1;
        }
      }
      near = Math.max(near - LEFT_OUT, before);
      far = Math.max(far, before);
      return score;
    });
  }
  const last = words[count - 1];
  if (!last) return heard;
  if (left <= LAST_WORDS && words.length - count <= left) return '';
  return heard.slice(last.end).replace(/^[\s.,;:!?…]+/, '');
}
