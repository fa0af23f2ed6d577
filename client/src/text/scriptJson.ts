const UNSAFE = /[<\u2028\u2029]/g;

/** Serializes a value as JSON that is safe inside a script element. */
export const scriptJson = (value: unknown): string =>
  JSON.stringify(value ?? null).replace(
    UNSAFE,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
