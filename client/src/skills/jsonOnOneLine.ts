// For other programs, which write JSON into the documents of skills.

/** A value as JSON that no reader breaks into lines. */
export const jsonOnOneLine = (value: unknown): string =>
  JSON.stringify(value).replaceAll('\u2028', '\\u2028').replaceAll('\u2029', '\\u2029');
