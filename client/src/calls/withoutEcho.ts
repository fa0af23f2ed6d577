import { type HeardWord, textAfter, wordsIn } from './heardWords';

// The microphone picks up the bot's words from the loudspeaker. The recognized text then starts with them,
// some misheard or missing, and ends with the user's words. The echo ends where the score is highest: each
// matching word adds 1, and the penalties are subtracted.

/** For each heard word that does not match. */
const MISMATCH_PENALTY = 0.6;
/** For each heard word before the first match: a text that starts with other words is rarely an echo. */
const LATE_START_PENALTY = 1;
/** For each word of the bot that was not heard. */
const MISSING_PENALTY = 0.1;

export interface Echo {
  /** How many of the heard words belong to it. */
  length: number;
  /** How many of the bot's words were spoken until its end. */
  spoken: number;
  score: number;
}

/** Finds the bot's words at the start of the heard ones. A lower `mismatchPenalty` attributes more to the bot. */
export function findEcho(
  heard: readonly HeardWord[],
  said: readonly HeardWord[],
  mismatchPenalty = MISMATCH_PENALTY,
): Echo {
  let echo: Echo = { length: 0, spoken: 0, score: 0 };
  /** For each word of the bot: the score of the text so far, if this was the last word heard. */
  let scores = said.map(() => Number.NEGATIVE_INFINITY);
  for (const [index, { start }] of heard.entries()) {
    let bestBefore = Number.NEGATIVE_INFINITY;
    scores = scores.map((before, place) => {
      let score = before - mismatchPenalty;
      if (said[place]?.start === start) {
        const match = 1 + Math.max(bestBefore, -index * LATE_START_PENALTY);
        score = Math.max(score, match);
        if (match >= Math.max(1, echo.score))
          echo = { length: index + 1, spoken: place + 1, score: match };
      }
      bestBefore = Math.max(bestBefore - MISSING_PENALTY, before);
      return score;
    });
  }
  return echo;
}

/** Removes the echo from the start of a text. */
export function withoutEcho(
  heard: string,
  spoken: string,
  mismatchPenalty = MISMATCH_PENALTY,
): string {
  const words = wordsIn(heard);
  const { length, score } = findEcho(words, wordsIn(spoken), mismatchPenalty);
  // With the default penalty, one matching word is not enough: it is usually a coincidence.
  return score >= 2 * mismatchPenalty ? textAfter(heard, words[length - 1]) : heard;
}
