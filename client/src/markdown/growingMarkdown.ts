import { unterminatedFence } from './fences';

// While a text is being streamed, its markdown is often incomplete: "**bo" isn't bold yet, a "-"
// below a line would turn that line into a heading, and half a URL leads to another page.

/** The part of a streamed text that renders the same whatever follows, with open marks closed. */
export function growingMarkdown(text: string): string {
  const lineStart = text.lastIndexOf('\n') + 1;
  const above = text.slice(0, lineStart);
  const line = text.slice(lineStart);
  if (unterminatedFence(above)) return /^\s*[`~]+\s*$/.test(line) ? above : text;
  if (isRow(line) || isFence(line)) return withoutTableHead(above);
  const said = line.slice(0, -LONGEST_LINK) + line.slice(-LONGEST_LINK).replace(HALF_LINK, '');
  const isBegun = !ONLY_MARKS.test(said.replace(LINE_START, ''));
  return isBegun ? above + withMarksClosed(said) : withoutTableHead(above);
}

const isRow = (line: string) => /^\s*\|/.test(line);
const isFence = (line: string) => /^[\s>]*(?:(?:[-+*]|\d+[.)])\s+)?(?:`{3}|~{3})/.test(line);

/** A table is shown from its third row on: the first two only define it and its columns. */
function withoutTableHead(lines: string): string {
  const [, last = '', second = '', third = ''] = lines.split('\n').reverse();
  if (!isRow(last) || (isRow(second) && isRow(third))) return lines;
  const head = isRow(second) ? `${second}\n${last}\n` : `${last}\n`;
  return lines.slice(0, -head.length);
}

/** Longer unfinished links are shown as written. */
const LONGEST_LINK = 600;
const LABEL = String.raw`!?\[(?:[^\][\n]|\[[^\]\n]*\](?:\([^)\n]*\))?)*`;
const HALF_LINK = new RegExp(
  String.raw`(?:${LABEL}(?:\](?:\([^)\n]*)?)?|<[^>\s]*|(?<!\]\(|<)\bhttps?(?::\S*)?)$`,
);

const LINE_START = /^(?:[\s>]+|(?:[-+*]|\d{1,9}[.)]|\[[ xX]\]|#{1,6})\s+)*/;
/** Without a word after them, these marks can still become anything. */
const ONLY_MARKS = /^(?:[-+*=_~`#>|:\s]*|\d{1,9}[.)]?|\[[ xX]?\]?)$/;

const MARKS = /\\.|https?:\S+|`+|\*\*|__|~~|[*_]/g;

function withMarksClosed(line: string): string {
  // An incomplete mark, or one without content yet.
  const said = line.replace(/[*_~`]+$/, '');
  const open: string[] = [];
  for (const { 0: mark, index } of said.matchAll(MARKS)) {
    const isInCode = open.at(-1)?.startsWith('`');
    if (mark.length > 2 && !mark.startsWith('`')) continue;
    if (open.includes(mark)) {
      if (!isInCode || mark === open.at(-1)) open.length = open.lastIndexOf(mark);
    } else if (!isInCode && opens(mark, said[index - 1], said[index + mark.length])) {
      open.push(mark);
    }
  }
  return open.length ? said.trimEnd() + open.reverse().join('') : said;
}

function opens(mark: string, before = ' ', after = ' '): boolean {
  if (mark.startsWith('`')) return true;
  if (mark.startsWith('\\') || /\s/.test(after)) return false;
  return mark === '**' || mark === '~~' || /[\s\p{P}]/u.test(before);
}
