/**
 * Edits .env text by replacing assignments where they stand and appending those that are missing.
 * Keys and values are checked before any change, so a refused one leaves no partial result.
 */
const KEY = /^[A-Z][A-Z\d_]*$/;
const VALUE = /^[\w.:/@+-]{0,256}$/;

/** An assignment including its value. Quoted values may span several lines. */
const ASSIGNMENT = (() => {
  // Blanks exclude line breaks, so a match can't run from an empty value into the next line.
  const blank = '[^\\S\\r\\n]';
  const quoted = ["'", '"', '`'].map(
    (quote) => `${quote}(?:\\\\[\\s\\S]|[^\\\\${quote}])*${quote}`,
  );
  return new RegExp(
    `(^\\uFEFF?|\\n)${blank}*(?:export${blank}+)?([\\w.-]+)${blank}*(?:=${blank}*|:${blank}+)` +
      `(?:${quoted.join('|')})?[^\\r\\n]*`,
    'g',
  );
})();

/** Sets variables in the text of a .env file and keeps everything else. */
export function upsertEnvAssignments(
  text: string,
  assignments: Readonly<Record<string, string>>,
): string {
  for (const [key, value] of Object.entries(assignments)) {
    if (!KEY.test(key)) throw new Error(`Refusing to write the env key ${key}.`);
    if (!VALUE.test(value)) throw new Error(`Refusing to write the value of ${key}.`);
  }

  const missing = new Map(Object.entries(assignments));
  // Replaces repeated assignments of a key, too. "export A=1 # note" becomes "A=2", without the
  // prefix and the remark.
  const replaced = text.replace(ASSIGNMENT, (assignment, start: string, key: string) => {
    if (!Object.hasOwn(assignments, key)) return assignment;
    missing.delete(key);
    return `${start}${key}=${assignments[key]}`;
  });

  // Text with any CRLF gets CRLF throughout.
  const lines = replaced.split(/\r?\n/);
  if (missing.size) {
    while (lines.at(-1) === '') lines.pop();
    if (lines.length) lines.push('');
    for (const [key, value] of missing) lines.push(`${key}=${value}`);
  }
  if (lines.at(-1) !== '') lines.push('');
  return lines.join(text.includes('\r\n') ? '\r\n' : '\n');
}
