/** How much of what is heard has to repeat the bot's words, in their order. */
const USUAL_RATIO = 0.6;
const MOST_HEARD_WORDS = 12;
const FEWEST_MATCHES = 3;

const MEMORY_MS = 15_000;
const MEMORY_SIZE = 16;

const SHORT_FORMS: [RegExp, string][] = [
  [/n['’]t\b/g, ' not'],
  [/['’]m\b/g, ' am'],
  [/['’]re\b/g, ' are'],
  [/['’]s\b/g, ' is'],
  [/['’]ll\b/g, ' will'],
  [/['’]ve\b/g, ' have'],
  [/['’]d\b/g, ' would'],
];

function wordsOf(text: string): string[] {
  let plain = text.toLowerCase();
  for (const [ending, words] of SHORT_FORMS) plain = plain.replace(ending, words);
  return plain
    .replace(/[^\p{L}\p{N}\s]+/gu, ' ')
    .split(/\s+/)
    .filter(Boolean);
}

/** Is it the bot's own voice that the microphone has picked up? */
export function isEchoOfSpeech(heard: string, spoken: string, ratio = USUAL_RATIO): boolean {
  const words = wordsOf(heard);
  const said = wordsOf(spoken);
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
  prune(now = Date.now()): void {
    this.entries = this.entries.filter(({ at }) => at >= now - MEMORY_MS).slice(-MEMORY_SIZE);
  }
}

/** Of the one call that there is. */
export const spokenMemory = new SpokenMemory();
