/** Truncates a text without splitting a surrogate pair. @internal */
export const cutText = (text: string, maxLength: number) =>
  text.slice(0, maxLength).replace(/[\uD800-\uDBFF]$/, '');

/** @internal */
export const utf8Length = (text: string) => new TextEncoder().encode(text).length;
