/**
 * Splits the text of a .env file into variables and keeps both the unquoted value and its source
 * text, so that a caller can use a value or write it back as it was.
 */
interface DotEnvEntry {
  value: string;
  /** The source text of the value, including quotes. */
  literal: string;
}

const SINGLE_QUOTED = /^('([\s\S]*?)')\s*(?:#[\s\S]*)?$/;
const DOUBLE_QUOTED = /^("((?:\\[\s\S]|[^\\])*?)")\s*(?:#[\s\S]*)?$/;

function entryFrom(raw: string): DotEnvEntry {
  const quoted = SINGLE_QUOTED.exec(raw) ?? DOUBLE_QUOTED.exec(raw);
  if (quoted) return { value: quoted[2] ?? '', literal: quoted[1] ?? '' };
  // A "#" starts a comment only after whitespace: `a#b` stays whole, while `a #b` gives `a`.
  const comment = raw.search(/\s#/);
  const value = comment < 0 ? raw : raw.slice(0, comment).trimEnd();
  return { value, literal: value };
}

/** Parses a .env file. The last assignment of a variable wins. */
export function readDotEnv(text: string): Map<string, DotEnvEntry> {
  const entries = new Map<string, DotEnvEntry>();
  for (const line of text.split(/\r?\n/)) {
    const assignment = line.trim();
    const [start = '', name] = /^(?:export\s+)?([A-Za-z_]\w*)\s*=/.exec(assignment) ?? [];
    // Lines without an assignment, such as comments, have no name and are skipped.
    if (name) entries.set(name, entryFrom(assignment.slice(start.length).trimStart()));
  }
  return entries;
}

export const parseDotEnv = (text: string): Map<string, string> =>
  new Map(Array.from(readDotEnv(text), ([name, { value }]) => [name, value]));
