// Japanese and Chinese characters and their marks.
const UNSPACED = String.raw`[\p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}！（），：；？]`;
const UNSPACED_END = new RegExp(`${UNSPACED}$`, 'u');
const UNSPACED_START = new RegExp(`^${UNSPACED}`, 'u');

/** Two pieces of one text, with a blank between them where their language has one between words. */
export function joinWords(first: string, second: string): string {
  const before = first.trimEnd();
  const after = second.trimStart();
  const isSpaced = before && after && !(UNSPACED_END.test(before) && UNSPACED_START.test(after));
  return `${before}${isSpaced ? ' ' : ''}${after}`;
}
