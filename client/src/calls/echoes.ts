// For other programs: the phone also uses the time of each word (ownVoice).

import { plainWords } from './plainWords';

/** The share of heard words that must match the bot's words, in the same order. */
const DEFAULT_RATIO = 0.6;
const MOST_HEARD_WORDS = 12;
const FEWEST_MATCHES = 3;

/** How long a text is remembered after the bot has finished it. */
const MEMORY_MS = 15_000;
const MEMORY_SIZE = 16;

/** True if the recognized text is the bot's own voice, picked up by the microphone. */
export function isEchoOfSpeech(heard: string, spoken: string, ratio = DEFAULT_RATIO): boolean {
  const words = plainWords(heard);
  const said = plainWords(spoken);
  if (words.length > MOST_HEARD_WORDS || said.length === 0) return false;
  if (words.length === 2)
    return said.some((word, place) => word === words[0] && said[place + 1] === words[1]);
  let next = 0;
  let matches = 0;
  for (const word of words) {
    const place = said.indexOf(word, next);
    if (place < 0) continue;
    matches += 1;
    next = place + 1;
  }
  return matches >= FEWEST_MATCHES && matches / words.length >= ratio;
}

/** Stores what the bot has said in the last seconds. Times are those of `Date.now()`. */
export class SpokenMemory {
  entries: { text: string; at: number }[] = [];

  remember(text: string, at = Date.now()): void {
    const trimmed = text.trim();
    if (!trimmed) return;
    this.entries.push({ text: trimmed, at });
    this.prune(at);
  }
  clear(): void {
    this.entries = [];
  }
  isEcho(heard: string, ratio?: number, now = Date.now()): boolean {
    return isEchoOfSpeech(heard, this.text(now), ratio);
  }
  text(now = Date.now()): string {
    this.prune(now);
    return this.entries.map(({ text }) => text).join('. ');
  }
  prune(now = Date.now()): void {
    this.entries = this.entries.filter(({ at }) => at >= now - MEMORY_MS).slice(-MEMORY_SIZE);
  }
}

/** Shared by the whole program, which has only one call at a time. */
export const spokenMemory = new SpokenMemory();
