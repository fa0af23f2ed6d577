// No "u" flag: once transpiled, a class of lone surrogates also matches the text before it.
const REFUSED = /\0|[\ud800-\udbff](?![\udc00-\udfff])|(?<![\ud800-\udbff])[\udc00-\udfff]/g;

/** Replaces characters that JSON parsers and databases reject: NUL and lone surrogates. */
export const sanitizeUtf16ForJson = (text: string): string => text.replace(REFUSED, '\ufffd');

/** Sanitizes strings and keys recursively. Keys that become equal get a suffix. */
export function sanitizeJsonValue(value: unknown): unknown {
  if (typeof value === 'string') return sanitizeUtf16ForJson(value);
  if (Array.isArray(value)) return value.map(sanitizeJsonValue);
  if (typeof value !== 'object' || value === null) return value;
  const fields = new Map<string, unknown>();
  for (const [key, field] of Object.entries(value)) {
    const clean = sanitizeUtf16ForJson(key);
    let free = clean;
    for (let count = 2; fields.has(free); count += 1) free = `${clean}#${count}`;
    fields.set(free, sanitizeJsonValue(field));
  }
  return Object.fromEntries(fields);
}
