import { sanitizeUtf16ForJson } from './jsonText';

const REDACTED = '[redacted]';
const MIN_SECRET_LINE_LENGTH = 16;

/** Includes the long lines of multi-line secrets, since a key file is often quoted by line. */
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

/** Finds protected values in a text. Overlapping matches are merged, adjacent ones are not. */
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

/** A range that starts before `from` has already been replaced. */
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

/** Redacts `addition`, including the end of secrets that start in `prefix`. */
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

/** Whether the JSON form of the value contains a secret in any key or field. */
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
  /** Adds a chunk. Returns the text that can no longer be part of a secret. */
  push(text: string): string;
  finish(): string;
  /** Discards the text that has not been returned yet. */
  skip(): void;
}

/** Redacts a text that arrives in chunks, even if a secret is split across them. */
export function createStreamingRedactor(secrets: readonly string[]): StreamingRedactor {
  const values = protectedValues(secrets);
  const longest = values.reduce((length, value) => Math.max(length, value.length), 0);
  let buffer = '';
  /** Length of the buffer's prefix that an earlier "[redacted]" already replaces. */
  let covered = 0;

  const release = (finishing: boolean) => {
    const heldBack = finishing || !longest ? 0 : longest - 1;
    const end = Math.max(0, buffer.length - heldBack);
    const result = releasedText(buffer, redactedRanges(buffer, values), covered, end);
    let { released } = result;
    covered = result.position - end;
    buffer = buffer.slice(end);
    // Keep the first half of a surrogate pair until the second arrives.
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
