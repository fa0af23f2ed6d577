const isHighSurrogate = (unit: number) => unit >= 0xd800 && unit <= 0xdbff;
const isLowSurrogate = (unit: number) => unit >= 0xdc00 && unit <= 0xdfff;

/** A place to cut at or just before `index`, never inside a character of two code units. */
export const textBoundary = (text: string, index: number): number =>
  isHighSurrogate(text.charCodeAt(index - 1)) && isLowSurrogate(text.charCodeAt(index))
    ? index - 1
    : index;

/** At most the first `max` code units, one fewer where the cut would split a character. */
export const truncatePlainText = (text: string, max: number): string =>
  text.length <= max ? text : text.slice(0, textBoundary(text, max));

/** Where to cut a text that is still too long: at its half, while there is a half. */
export const shortenedTextLength = (text: string): number =>
  textBoundary(text, Math.floor(text.length / 2)) || (text.length > 2 ? 2 : 0);
