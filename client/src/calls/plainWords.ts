const SHORT_FORMS: [RegExp, string][] = [
  [/n['’]t\b/g, ' not'],
  [/['’]m\b/g, ' am'],
  [/['’]re\b/g, ' are'],
  [/['’]s\b/g, ' is'],
  [/['’]ll\b/g, ' will'],
  [/['’]ve\b/g, ' have'],
  [/['’]d\b/g, ' would'],
];

/** The words of a text, as a recognizer might have written them. */
export function plainWords(text: string): string[] {
  let plain = text.toLowerCase();
  for (const [ending, words] of SHORT_FORMS) plain = plain.replace(ending, words);
  return plain
    .replace(/[^\p{L}\p{N}\s]+/gu, ' ')
    .split(/\s+/)
    .filter(Boolean);
}

/** Chinese and Japanese have no blanks: two characters count as a word. */
export const countWords = (text: string): number =>
  plainWords(text.replace(/[\u3040-\u30ff\u3400-\u9fff]{2}/g, '$& ')).length;
