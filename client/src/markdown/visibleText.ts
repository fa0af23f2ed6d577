/*
 * Walks the block tokens of markdown-it and joins their text, with line breaks and tabs derived
 * from the structure. Blocks only record the distance they want, and `say` writes it when the next
 * text arrives, so none is added before the first text.
 */
import { droppedTableHtmlText } from '@wemblix/schema/shared';
import MarkdownIt, { type Token } from 'markdown-it';

let visibleTextParser: MarkdownIt | undefined;

/** The text of rendered markdown, as a browser would copy it: without markup and HTML. */
export function visibleTextFromMarkdown(markdown: string): string {
  // With `html`, tags become tokens of their own that can be left out. Strikethrough is off, so
  // "~~f~~" stays as written.
  visibleTextParser ??= new MarkdownIt({ html: true }).disable('strikethrough');
  let text = '';
  /** The number of line breaks before the next text. */
  let distance = 0;
  const say = (words: string) => {
    if (!words) return;
    text += (text && '\n'.repeat(distance)) + words;
    distance = 0;
  };

  let previous = '';
  for (const token of visibleTextParser.parse(markdown, {})) {
    const { type, content, children } = token;
    if (type === 'inline') say(inlineText(children ?? [], /^t[dh]_/.test(previous)));
    else if (type === 'td_open' || type === 'th_open') say(previous === 'tr_open' ? '' : '\t');
    else if (type === 'tr_open') say(previous === 'thead_open' ? '' : '\n');
    else if (!/^(?:t[dhr]|thead|tbody)_|^html_/.test(type)) {
      const isParagraph = type.startsWith('paragraph_') && !token.hidden;
      // The maximum keeps the end of one block and the start of the next from adding up:
      // paragraphs are 2 breaks apart, not 4. Hidden ones, as in tight lists, count as 1.
      distance = Math.max(distance, isParagraph ? 2 : 1);
      if (type === 'fence' || type === 'code_block') {
        say(content);
        distance = 1;
      }
    }
    previous = type;
  }
  return text;
}

function inlineText(tokens: readonly Token[], isInCell: boolean): string {
  const words = tokens.map(({ type, content }) => {
    if (type === 'softbreak') return ' ';
    if (type === 'hardbreak') return '\n';
    if (type === 'html_inline') return (isInCell && droppedTableHtmlText(content)) || '';
    return type === 'image' ? '' : content;
  });
  // Dropped images and tags can leave spaces side by side or next to a line break.
  return words
    .join('')
    .replace(/[ \t]+/g, ' ')
    .replace(/^ | $|(?<=\n) | (?=\n)/g, '');
}
