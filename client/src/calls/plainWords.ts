const SHORT_FORMS: [RegExp, string][] = [
  [/n['’]t\b/g, ' not'],
  [/['’]m\b/g, ' am'],
  [/['’]re\b/g, ' are'],
  [/['’]s\b/g, ' is'],
  [/['’]ll\b/g, ' will'],
  [/['’]ve\b/g, ' have'],
  [/['’]d\b/g, ' would'],
];

/** Splits a text into lower-case words without punctuation and contractions, as recognizers differ in these. */
export function plainWords(text: string): string[] {
  let plain = text.toLowerCase();
  for (const [ending, words] of SHORT_FORMS) plain = plain.replace(ending, words);
  return plain
    .replace(/[^\p{L}\p{N}\s]+/gu, ' ')
    .split(/\s+/)
    .filter(Boolean);
}

/** Chinese and Japanese have no spaces between words: two characters count as a word. */
export const countWords = (text: string): number =>
  plainWords(text.replace(/[\u3040-\u30ff\u3400-\u9fff]{2}/g, '$& ')).length;
