const UNSAFE = /[<\u2028\u2029]/g;

/** A value as JSON that can stand inside a script: it can neither end the script nor break a line. */
export const scriptJson = (value: unknown): string =>
  JSON.stringify(value ?? null).replace(
    UNSAFE,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
