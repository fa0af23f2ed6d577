import { plainWords } from './plainWords';
import { withoutEcho } from './withoutEcho';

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

  /** Stores a text while it is spoken. Call the returned function when the speech ends or is interrupted. */
  beginSaying(text: string): () => void {
    const entry = { text, at: Number.POSITIVE_INFINITY };
    this.entries.push(entry);
    return () => {
      entry.at = Date.now();
    };
  }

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
    this.prune(now);
    return isEchoOfSpeech(heard, this.entries.map(({ text }) => text).join('. '), ratio);
  }
  /** Removes the bot's words from the start of a recognized text. */
  withoutEcho(heard: string, mismatchPenalty?: number): string {
    this.prune();
    const spoken = this.entries.map(({ text }) => text).join(' ');
    return withoutEcho(heard, spoken, mismatchPenalty);
  }
  prune(now = Date.now()): void {
    this.entries = this.entries.filter(({ at }) => at >= now - MEMORY_MS).slice(-MEMORY_SIZE);
  }
}

/** Shared by the whole app, which has only one call at a time. */
export const spokenMemory = new SpokenMemory();
