/** The first units of a text, never ending in half a surrogate pair. @internal */
export const cutText = (text: string, maxLength: number) =>
  text.slice(0, maxLength).replace(/[\uD800-\uDBFF]$/, '');

/** @internal */
export const utf8Length = (text: string) => new TextEncoder().encode(text).length;
