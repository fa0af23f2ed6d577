/** Escapes all characters that some parser treats as a line break. */
export const jsonOnOneLine = (value: unknown): string =>
  JSON.stringify(value).replaceAll('\u2028', '\\u2028').replaceAll('\u2029', '\\u2029');
