import { unterminatedFence } from './fences';

// A text that arrives letter by letter passes through states that nobody means: "**bo" is no two
// stars, and a line of "-" below another is no heading. What is shown of it only ever grows.

/** As much of a text that still grows as reads the same whatever comes next, with open marks closed. */
export function growingMarkdown(text: string): string {
  const lineStart = text.lastIndexOf('\n') + 1;
  const above = text.slice(0, lineStart);
  const line = text.slice(lineStart);
  const fence = unterminatedFence(above);
  if (fence) return CLOSING_FENCE.test(line) ? above : text;
  if (OPENING_FENCE.test(line)) return above;
  if (line.trimStart().startsWith('|')) return withoutHalfTable(above);
  if (TABLE_RULE.test(line)) return withoutHalfTable(above);

  const blockStart = above.search(LAST_BLOCK);
  const said = line.replace(HALF_LINK, '');
  const block = closeMarks(above.slice(blockStart) + said);
  const isBegun = said.replace(LINE_MARKS, '').trim() !== '';
  return isBegun ? above.slice(0, blockStart) + block : withoutHalfTable(above);
}

const OPENING_FENCE = /^\s*(?:(?:[-+*]|\d+[.)])\s+)?(?:`{3}|~{3})/;
const CLOSING_FENCE = /^\s*[`~]+\s*$/;
const TABLE_RULE = /^\s*:?-+:?\s*\|[-:|\s]*$/;
/** What stands before the first word of a line; alone, it may still become something else. */
const LINE_MARKS = /^[\s>]*(?:(?:[-+*]|\d{1,9}[.)]?)(?:\s+\[[ xX]?\]?)?(?=\s|$)|#{1,6}(?=\s|$))?[-=*_~`\s]*$|^[\s>]+/;
/** The lines since the last empty one, since the last item of a list or the last heading began. */
const LAST_BLOCK = /(?:(?!\n\s*\n)[^])*$/;
