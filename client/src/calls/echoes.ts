import { plainWords } from './plainWords';
import { withoutEcho } from './withoutEcho';

/** How much of what is heard has to repeat the bot's words, in their order. */
const USUAL_RATIO = 0.6;
const MOST_HEARD_WORDS = 12;
const FEWEST_MATCHES = 3;

/** From the end of what was said. */
const MEMORY_MS = 15_000;
const MEMORY_SIZE = 16;

/** Is it the bot's own voice that the microphone has picked up? */
export function isEchoOfSpeech(heard: string, spoken: string, ratio = USUAL_RATIO): boolean {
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

/** What was said aloud a moment ago. Times are those of `Date.now()`. */
export class SpokenMemory {
  entries: { text: string; at: number }[] = [];

  /** Call what it gives once the text was said, or broken off: until then it is not forgotten. */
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
  /** What is left of it without the bot's words with which it begins. */
  withoutEcho(heard: string, misheard?: number): string {
    this.prune();
    const spoken = this.entries.map(({ text }) => text).join(' ');
    const rest = withoutEcho(heard, spoken, misheard);
    // As long as a turn goes on, its text begins with them.
    if (rest !== heard) for (const entry of this.entries) entry.at = Math.max(entry.at, Date.now());
    return rest;
  }
  prune(now = Date.now()): void {
    this.entries = this.entries.filter(({ at }) => at >= now - MEMORY_MS).slice(-MEMORY_SIZE);
  }
}

/** Of the one call that there is. */
export const spokenMemory = new SpokenMemory();
