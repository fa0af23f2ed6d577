import { sanitizeUtf16ForJson } from './jsonText';

const REDACTED = '[redacted]';
const MIN_SECRET_LINE_LENGTH = 16;

/** The secrets, and the long lines of those with several: a key file is often quoted by the line. */
function protectedValues(secrets: readonly string[]): string[] {
  const values = secrets.flatMap((secret) => {
    const lines = secret.split(/\r\n?|\n/);
    if (lines.length === 1) return secret;
    const long = lines
      .map((line) => line.trim())
      .filter((line) => line.length >= MIN_SECRET_LINE_LENGTH && !/\s/.test(line));
    return [secret, ...long];
  });
  return [...new Set(values)].filter(Boolean);
}

type Range = readonly [start: number, end: number];

/** Where a text holds protected values. Those that overlap are one range, those that touch are two. */
function redactedRanges(text: string, values: readonly string[]): Range[] {
  let begins: Int32Array | undefined;
  let ends: Int32Array | undefined;
  for (const value of values)
    for (let at = text.indexOf(value); at >= 0; at = text.indexOf(value, at + 1)) {
      begins ??= new Int32Array(text.length + 1);
      ends ??= new Int32Array(text.length + 1);
      begins[at]! += 1;
      ends[at + value.length]! += 1;
    }
  if (!begins || !ends) return [];
  const ranges: Range[] = [];
  let open = 0;
  let start = 0;
  for (let at = 0; at <= text.length; at += 1) {
    if (ends[at]) {
      open -= ends[at]!;
      if (!open) ranges.push([start, at]);
    }
    if (begins[at]) {
      if (!open) start = at;
      open += begins[at]!;
    }
  }
  return ranges;
}

/** The text from `from` to `to`; a range that began before counts as redacted already. */
function releasedText(text: string, ranges: readonly Range[], from: number, to: number) {
  let position = from;
  let released = '';
  for (const [start, end] of ranges) {
    if (start >= to) break;
    if (start >= position) released += text.slice(position, start) + REDACTED;
    position = Math.max(position, end);
  }
  return { released: released + text.slice(position, to), position: Math.max(position, to) };
}

export function redactSecrets(text: string, secrets: readonly string[]): string {
  const ranges = redactedRanges(text, protectedValues(secrets));
  return releasedText(text, ranges, 0, text.length).released;
}

/** Redacts an addition to a text, with the secrets of which the text before holds the beginning. */
export function redactSecretsAfter(
  prefix: string,
  addition: string,
  secrets: readonly string[],
): string {
  const text = prefix + addition;
  const ranges = redactedRanges(text, protectedValues(secrets))
    .filter(([, end]) => end > prefix.length)
    .map(([start, end]): Range => [Math.max(start, prefix.length), end]);
  return releasedText(text, ranges, prefix.length, text.length).released;
}

/** Does a value hold a secret anywhere, once it is written as JSON? */
export function containsSecret(value: unknown, secrets: readonly string[]): boolean {
  const values = protectedValues(secrets);
  const json = values.length ? JSON.stringify(value) : undefined;
  if (json === undefined) return false;
  const holds = (part: unknown): boolean =>
    typeof part === 'object' && part !== null
      ? Object.entries(part).some(
          ([key, field]) => (!Array.isArray(part) && holds(key)) || holds(field),
        )
      : values.some((secret) => String(part).includes(secret));
  return holds(JSON.parse(json));
}

export interface StreamingRedactor {
  /** Takes the next piece, and gives back what can no longer turn out to be part of a secret. */
  push(text: string): string;
  /** Gives back the rest. */
  finish(): string;
  /** Never gives back what was taken so far. */
  skip(): void;
}

/** Redacts a text that arrives in pieces, however they cut a secret in two. */
export function createStreamingRedactor(secrets: readonly string[]): StreamingRedactor {
  const values = protectedValues(secrets);
  const longest = values.reduce((length, value) => Math.max(length, value.length), 0);
  let buffer = '';
  /** How much of the buffer's beginning an earlier "[redacted]" covers. */
  let covered = 0;

  const release = (finishing: boolean) => {
    const heldBack = finishing || !longest ? 0 : longest - 1;
    const end = Math.max(0, buffer.length - heldBack);
    const result = releasedText(buffer, redactedRanges(buffer, values), covered, end);
    let { released } = result;
    covered = result.position - end;
    buffer = buffer.slice(end);
    // The other half of this character is still to come.
    if (!finishing && /[\ud800-\udbff]$/.test(released)) {
      buffer = released.slice(-1) + buffer;
      released = released.slice(0, -1);
    }
    return sanitizeUtf16ForJson(released);
  };
  return {
    push(text) {
      buffer += text;
      return release(false);
    },
    finish: () => release(true),
    skip() {
      covered = buffer.length;
    },
  };
}
