/** Pattern of Japanese and Chinese characters and punctuation, which have no spaces between words. */
export const UNSPACED = String.raw`[\p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}！（），：；？]`;
const UNSPACED_END = new RegExp(`${UNSPACED}$`, 'u');
const UNSPACED_START = new RegExp(`^${UNSPACED}`, 'u');

/** Joins two parts of a text, with a space between them unless their language uses none. */
export function joinWords(first: string, second: string): string {
  const before = first.trimEnd();
  const after = second.trimStart();
  const isSpaced = before && after && !(UNSPACED_END.test(before) && UNSPACED_START.test(after));
  return `${before}${isSpaced ? ' ' : ''}${after}`;
}
