// Without the "u" flag: the compiled form of a class of lone surrogates takes the text before along.
const REFUSED = /\0|[\ud800-\udbff](?![\udc00-\udfff])|(?<![\ud800-\udbff])[\udc00-\udfff]/g;

/** Takes out what JSON readers and databases refuse: NUL, and halves of a character. */
export const sanitizeUtf16ForJson = (text: string): string => text.replace(REFUSED, '\ufffd');

/** The same throughout a value, keys included; two keys that become equal stay apart. */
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
