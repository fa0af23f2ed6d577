import { typeScale } from '../appearance/tokens';
import { cellPlainText, type MarkdownNode } from './markdownTree';

// Column widths are estimated from the text: measuring it would render every table twice.

export const MIN_COLUMN_WIDTH = 64;
const MAX_COLUMN_WIDTH = 220;
const CELL_ROOM = 16;
const HEADER_FACTOR = 1.08;
const SAFETY_FACTOR = 1.15;

/** Chinese, Japanese and Korean characters, which can also be wrapped without a space. */
const CJK = /[\u2e80-\ua4cf\uac00-\ud7af\uf900-\ufaff\uff01-\uff60\u{20000}-\u{3ffff}]/u;
const WORD_BREAK = new RegExp(`\\s+|(?=${CJK.source})`, 'u');

/** The estimated width of a character, relative to the font size. */
export function glyphEm(character: string): number {
  if (/[ \n\t]/.test(character)) return 0.33;
  if (/[ilj.,'|:;!]/.test(character)) return 0.35;
  if (/[mwMW@#%&]/.test(character)) return 0.95;
  if (/[A-Z]/.test(character)) return 0.72;
  if (CJK.test(character)) return 1;
  if (/\d/.test(character)) return 0.62;
  return 0.6;
}

export function estimateTextWidth(text: string, isHeader: boolean): number {
  let ems = 0;
  for (const character of text) ems += glyphEm(character);
  return ems * typeScale.caption.fontSize * (isHeader ? HEADER_FACTOR : 1) * SAFETY_FACTOR;
}

export const tableRows = (table: MarkdownNode): MarkdownNode[] =>
  table.children.flatMap((part) => (part.kind === 'tr' ? [part] : tableRows(part)));

/** The label of a row for screen readers: each cell with the name of its column. */
export const tableRowLabel = (row: MarkdownNode, head: MarkdownNode | undefined): string =>
  row.children
    .map((cell, column) => {
      const name = head && head !== row && head.children[column];
      return [name, cell].flatMap((part) => (part && cellPlainText(part).trim()) || []).join(': ');
    })
    .filter(Boolean)
    .join(', ');

/** The width of each column that fits the widest of its texts. */
function columnWidths(
  table: MarkdownNode,
  textScale: number,
  cellWidth: (cell: MarkdownNode) => number,
) {
  const widths: number[] = [];
  for (const { children: cells } of tableRows(table))
    cells.forEach((cell, column) => {
      const fitted = Math.ceil(cellWidth(cell) * textScale + CELL_ROOM);
      const wanted = Math.min(MAX_COLUMN_WIDTH, fitted);
      widths[column] = Math.max(widths[column] ?? MIN_COLUMN_WIDTH, wanted);
    });
  return widths;
}

/** Measures each cell once: while a table is streaming, the cells of finished rows stay the same. */
function measuringOnce(measure: (text: string, isHeader: boolean) => number) {
  const widths = new WeakMap<MarkdownNode, number>();
  return (cell: MarkdownNode): number => {
    const width = widths.get(cell) ?? measure(cellPlainText(cell).trim(), cell.kind === 'th');
    widths.set(cell, width);
    return width;
  };
}

const oneLineWidth = measuringOnce(estimateTextWidth);

export const contentColumnWidths = (table: MarkdownNode, textScale = 1): number[] =>
  columnWidths(table, textScale, oneLineWidth);

/** The width at which the text fits into two lines, if it can be wrapped. */
const twoLinesWidth = measuringOnce((text, isHeader) => {
  const words = text.split(WORD_BREAK).map((word) => estimateTextWidth(word, isHeader));
  return (estimateTextWidth(text, isHeader) + Math.max(...words)) / 2;
});

export const totalWidth = (widths: readonly number[]): number =>
  widths.reduce((sum, width) => sum + width, 0);

/** Distributes the remaining width among the columns. A table that is too wide scrolls instead. */
export function fittedColumnWidths(widths: readonly number[], viewport: number): readonly number[] {
  const spare = viewport - totalWidth(widths);
  if (!widths.length || spare <= 0) return widths;
  const share = Math.floor(spare / widths.length);
  const rest = spare - share * widths.length;
  return widths.map((width, column) => width + share + (column === widths.length - 1 ? rest : 0));
}

/**
 * The column widths of a table that may still be streamed. Columns keep their width, so that they
 * don't move with each new row, unless a text would need a third line.
 */
export function steadyColumnWidths(
  shown: readonly number[],
  table: MarkdownNode,
  viewport: number,
  textScale = 1,
): readonly number[] {
  const wanted = contentColumnWidths(table, textScale);
  if (shown.length !== wanted.length) return fittedColumnWidths(wanted, viewport);
  const needed = columnWidths(table, textScale, twoLinesWidth);
  const grown = shown.map((width, column) => (needed[column]! > width ? wanted[column]! : width));
  const fitsAnew = totalWidth(grown) > viewport && totalWidth(wanted) <= viewport;
  return fitsAnew ? fittedColumnWidths(wanted, viewport) : grown;
}
