const isHighSurrogate = (unit: number) => unit >= 0xd800 && unit <= 0xdbff;
const isLowSurrogate = (unit: number) => unit >= 0xdc00 && unit <= 0xdfff;

/** Returns `index`, or the index before it if a surrogate pair would be split. */
export const textBoundary = (text: string, index: number): number =>
  isHighSurrogate(text.charCodeAt(index - 1)) && isLowSurrogate(text.charCodeAt(index))
    ? index - 1
    : index;

/** Truncates a text to `max` UTF-16 code units, without splitting a surrogate pair. */
export const truncatePlainText = (text: string, max: number): string =>
  text.length <= max ? text : text.slice(0, textBoundary(text, max));

/** The next length to try for a text that is still too long: about half of it. */
export const shortenedTextLength = (text: string): number =>
  textBoundary(text, Math.floor(text.length / 2)) || (text.length > 2 ? 2 : 0);
