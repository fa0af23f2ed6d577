/*
 * Cuts a chat text into pieces that a speech engine can take one at a time. The text is first
 * converted to prose, then split at sentence ends; sentences over the limit are cut further, and
 * short neighbors are joined again as long as the result fits. Lengths are counted in UTF-16 units
 * throughout.
 */
import { splitGraphemes } from 'unicode-segmenter/grapheme';

import { joinWords, textBoundary } from '../text';
import { speakable } from './speakableText';

/** Japanese and Chinese have no space after a sentence. A "." is added where a line ended. */
const SENTENCE_END = /[.!?]["')\]]*\s+|[。！？]+[」』）”’"')\].]*\s*/g;

/** Abbreviations whose period doesn't end a sentence. */
const ABBREVIATION = /\b(?:e\.g|i\.e|etc|vs|Dr|Mr|Mrs|Ms|No|approx)$/;
/**
 * Tells how far to look back from a period.
 */
const LONGEST_ABBREVIATION = 'approx'.length;

export interface UtteranceLimits {
  /** Shorter utterances are joined with a neighbor. */
  minChars?: number;
  maxChars?: number;
}

/** Splits a chat text into utterances for a speech engine: whole sentences if possible. */
export function toUtterances(
  text: string | null | undefined,
  { minChars = 12, maxChars = 320 }: UtteranceLimits = {},
): string[] {
  // A character outside the basic plane takes two units, so a limit of 1 could not hold it.
  if (!Number.isInteger(maxChars) || maxChars < 2)
    throw new RangeError('maxChars must be an integer of at least 2');
  const utterances: string[] = [];
  for (const sentence of sentencesOf(speakable(text))) {
    const [first = '', ...more] = splitLong(sentence, maxChars);
    const last = utterances.at(-1);
    const joined = joinWords(last ?? '', first);
    const isShort = last !== undefined && (last.length < minChars || first.length < minChars);
    // Only the first piece of a sentence can join the utterance before it; the other pieces are
    // added as they are.
    if (isShort && joined.length <= maxChars) utterances.splice(-1, 1, joined);
    else utterances.push(first);
    utterances.push(...more);
  }
  return utterances;
}

function sentencesOf(prose: string): string[] {
  const sentences: string[] = [];
  let start = 0;
  for (const { 0: end, index } of prose.matchAll(SENTENCE_END)) {
    // One character more than the longest abbreviation, so the word boundary in the pattern can
    // see what precedes it.
    const before = prose.slice(Math.max(0, index - LONGEST_ABBREVIATION - 1), index);
    const isPoint = /^[.!?]/.test(end);
    // A period after a digit or another period doesn't split, which keeps "24. Dezember" whole.
    // The Japanese and Chinese marks skip this test, so "2026。" does end a sentence.
    if (isPoint && (/[.\d]$/.test(before) || ABBREVIATION.test(before))) continue;
    sentences.push(prose.slice(start, index + end.length).trim());
    start = index + end.length;
  }
  return [...sentences, prose.slice(start).trim()].filter(Boolean);
}

function splitLong(sentence: string, limit: number): string[] {
  const pieces: string[] = [];
  let rest = sentence;
  while (rest.length > limit) {
    const cut = placeToCut(rest, limit);
    pieces.push(rest.slice(0, cut).trim());
    rest = rest.slice(cut).trim();
  }
  return [...pieces, rest].filter(Boolean);
}

/** Prefers to split at punctuation, then between words, then between characters. */
function placeToCut(text: string, limit: number): number {
  const window = text.slice(0, limit);
  const lastOf = (marks: string[]) => Math.max(...marks.map((mark) => window.lastIndexOf(mark)));
  const unspacedPause = lastOf(['、', '，', '；']);
  const pause = Math.max(unspacedPause, lastOf([', ', '; ', ' — ']));
  // A pause in the first half would leave a short piece. With a limit of 320, a comma at index 200
  // gives a cut at 201, so the comma stays with the first piece.
  if (pause > limit / 2) return pause + 1;
  const gap = Math.max(unspacedPause + 1, window.lastIndexOf(' '));
  if (gap > 0) return gap;
  let end = 0;
  for (const character of splitGraphemes(text)) {
    if (end + character.length > limit) break;
    end += character.length;
  }
  // The end is still 0 if the first grapheme alone exceeds the limit; then the cut has to fall
  // inside it.
  return end || textBoundary(text, limit);
}
