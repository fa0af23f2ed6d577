/*
 * Turns markdown into plain text line by line, so that the layout survives while inline markup
 * goes. The main loop sorts each line into fenced code, blank, indented code or prose, and carries
 * the open fence, list item and table over to later lines. Prose passes through `textOfLine`; code
 * is kept as written. The collected lines are then joined, with the code flag protecting blank
 * lines inside code.
 */
import { plainTextFromMarkdown } from '../markdown/plainText';
import { withLineFeeds } from '../text/lineBreaks';

const MAX_PLAIN_SOURCE = 100_000;

/**
 * A backtick fence can't have more backticks behind it, so a line such as "```a```" remains inline
 * code.
 */
const FENCE = /^ {0,3}(`{3,}(?=[^`]*$)|~{3,})/;
const INDENTED_CODE = /^(?: {4}|\t)/;
const THEMATIC_BREAK = /^ {0,3}([-*_])(?:[ \t]*\1){2,}[ \t]*$/;
const BULLET = /^(\s*)[-*+][ \t]+(?=\S)/;
const NUMBER = /^(\s*\d+[.)])[ \t]+(?=\S)/;
const DELIMITER_CELL = /^:?-+:?$/;

interface OutputLine {
  text: string;
  isCode?: boolean;
}

/** Removes the markup, but keeps lines, lists, tables and code. */
export function selectableTextFromMarkdown(markdown: string): string {
  const lines = withLineFeeds(markdown).split('\n');
  const output: OutputLine[] = [];
  let openFence: string | undefined;
  let isInItem = false;
  let isInTable = false;

  for (let at = 0; at < lines.length; at += 1) {
    const line = lines[at]!;
    const next = lines[at + 1] ?? '';
    if (openFence) {
      if (closesFence(line, openFence)) openFence = undefined;
      else output.push({ text: line, isCode: true });
      continue;
    }
    // Remembers the fence's marks, since only a matching run closes it. Without one, all remaining
    // lines are code.
    openFence = FENCE.exec(line)?.[1];
    const continuesTable: boolean = isInTable;
    isInTable = false;
    if (openFence) continue;

    const previous = output.at(-1) ?? { text: '' };
    if (!line.trim()) {
      // A blank line between two indented code lines belongs to the code, so it isn't collapsed
      // later.
      output.push({ text: '', isCode: previous.isCode && INDENTED_CODE.test(next) });
      continue;
    }
    // Indentation after prose merely continues the paragraph, and within an item it means nesting.
    if (INDENTED_CODE.test(line) && !isInItem && (previous.isCode || !previous.text)) {
      output.push({ text: line.replace(INDENTED_CODE, ''), isCode: true });
      continue;
    }

    // `* * *` also looks like a bullet, so breaks are ruled out first.
    const isItem = !THEMATIC_BREAK.test(line) && (BULLET.test(line) || NUMBER.test(line));
    isInItem = isItem || (isInItem && /^\s/.test(line));
    output.push({ text: textOfLine(line) });
    if (cellsOf(line)) {
      // Only the first row can be a head. Its delimiter row is skipped; later rows of dashes are
      // data.
      const isHead: boolean = !continuesTable && isDelimiterRow(next);
      isInTable = continuesTable || isHead;
      if (isHead) at += 1;
    }
  }
  return joined(output);
}

/**
 * "````" closes "```", but "~~~" and "```js" don't.
 */
function closesFence(line: string, open: string): boolean {
  const [start, marks = ''] = /^ {0,3}(`+|~+)/.exec(line) ?? [''];
  return marks.startsWith(open) && !line.slice(start.length).trim();
}

function textOfLine(line: string): string {
  if (THEMATIC_BREAK.test(line)) return '';
  const cells = cellsOf(line);
  if (cells) return cells.map(plain).join(' | ');
  const [bullet, indentation = ''] = BULLET.exec(line) ?? [];
  if (bullet) return `${indentation}• ${plain(line.slice(bullet.length))}`;
  const [start, number = ''] = NUMBER.exec(line) ?? [];
  return start ? `${number} ${plain(line.slice(start.length))}` : plain(line);
}

const plain = (text: string): string =>
  text.length > MAX_PLAIN_SOURCE ? text : plainTextFromMarkdown(text, MAX_PLAIN_SOURCE);

/** Matches escaped characters and inline code, which may contain bars, and other bars. */
const CELL_SIGNS = /\\.|(?<!`)(`+)(?!`).*?(?<!`)\1(?!`)|(\|)/g;

/** The cells of a table row; undefined for any other line. */
function cellsOf(line: string): string[] | undefined {
  const row = line.trim();
  if (row.length < 3 || !row.startsWith('|') || !row.endsWith('|')) return undefined;
  const content = row.slice(1, -1);
  // Escapes and inline code match without group 2, so their bars don't split cells.
  const bars = [...content.matchAll(CELL_SIGNS)].filter((match) => match[2]);
  const starts = [0, ...bars.map(({ index }) => index + 1)];
  const ends = [...bars.map(({ index }) => index), content.length];
  return starts.map((start, cell) => content.slice(start, ends[cell]).trim());
}

const isDelimiterRow = (line: string): boolean =>
  cellsOf(line)?.every((cell) => DELIMITER_CELL.test(cell)) ?? false;

/** Collapses empty lines and trims them at both ends, except in code. */
function joined(lines: readonly OutputLine[]): string {
  const isEmpty = (line: OutputLine | undefined) => !line || (!line.isCode && !line.text);
  // Lines before the first count as empty, which also drops leading blanks. At most one trailing
  // blank is left to pop.
  const kept = lines.filter((line, at) => !isEmpty(line) || !isEmpty(lines[at - 1]));
  if (isEmpty(kept.at(-1))) kept.pop();
  return kept.map(({ text }) => text).join('\n');
}
