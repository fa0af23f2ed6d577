import type { HeardWord } from './heardWords';

// The microphone picks up the bot's words from the loudspeaker. The recognized text then starts with them,
// some misheard or missing, and ends with the user's words. The echo ends where the score is highest: each
// matching word adds 1, and the penalties are subtracted.

/** For each heard word that does not match. */
const MISMATCH_PENALTY = 0.6;
/** For each heard word before the first match: a text that starts with other words is rarely an echo. */
const LATE_START_PENALTY = 1;
/** For each word of the bot that was not heard between two others. */
const MISSING_PENALTY = 0.3;
/** With all words of a long reply, the search would block a phone. */
const MAX_WORDS = 30;

export interface Echo {
  /** How many of the heard words belong to it. */
  length: number;
  /** How many of the bot's words were spoken until its end. */
  spoken: number;
  score: number;
}

/** Finds the bot's words at the start of the heard ones. Of equal scores, the last one counts. */
export function findEcho(heard: readonly HeardWord[], said: readonly HeardWord[]): Echo {
  let echo: Echo = { length: 0, spoken: 0, score: 0 };
  /** For each word of the bot: the score of the text so far, if this was the last word heard. */
  let scores = said.map(() => Number.NEGATIVE_INFINITY);
  for (const [index, { start }] of heard.slice(0, MAX_WORDS).entries()) {
    let bestBefore = Number.NEGATIVE_INFINITY;
    scores = scores.map((before, place) => {
      let score = before - MISMATCH_PENALTY;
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

/** Like `findEcho`, but searches the newest words of a growing text instead of the first ones. */
export function findNewestEcho(heard: readonly HeardWord[], said: readonly HeardWord[]): Echo {
  const skipped = Math.max(0, heard.length - MAX_WORDS);
  const echo = findEcho(heard.slice(skipped), said);
  return { ...echo, length: echo.length && skipped + echo.length };
}
