import { truncatePlainText } from '../text/cutText';

// Finished pieces are replaced by numbered placeholders, so that later steps don't change them.
const MARK = '\uE000';
const MARKS = /\uE000(\d+)\uE000/g;
type SetAside = (text: string) => string;

/**
 * Converts markdown into one line of plain text. The text of links, code and tables is kept. Works
 * without a parser, since lists render many such lines at once.
 */
export function plainTextFromMarkdown(markdown: string, maxSource = 4096): string {
  const pieces: string[] = [];
  const setAside: SetAside = (piece) => `${MARK}${pieces.push(piece) - 1}${MARK}`;
  const restored = (text: string): string =>
    text.replace(MARKS, (_, index: string) => restored(pieces[Number(index)] ?? ''));

  let text = markdown.replaceAll('\r\n', '\n');
  if (text.length > maxSource) text = text.trimStart();
  const wasCut = text.length > maxSource;
  text = truncatePlainText(text, maxSource).replaceAll(MARK, setAside);

  text = withoutFences(text, wasCut, setAside);
  text = withoutCodeMarks(text, setAside);
  text = text.replace(/\\([!-/:-@[-`{-~])/g, (_, escaped: string) => setAside(escaped));
  text = linkTexts(text);
  text = text.replace(/<([^<>\s]+)>/g, (whole, address: string) =>
    AUTOLINK.test(address) ? setAside(address) : whole,
  );
  text = stripEmphasis(flattenTableRows(withoutTags(text)));
  return restored(text).replace(/\s+/g, ' ').trim();
}

export const truncatedPlainText = (markdown: string, max: number): string =>
  truncatePlainText(plainTextFromMarkdown(markdown), max);

const AUTOLINK = /^[a-z][a-z\d+.-]{1,31}:.|.@.+\../i;

function fenceOf(line: string) {
  const [start, marks] = /^ {0,3}(`{3,}|~{3,})/.exec(line) ?? [];
  if (!start || !marks) return null;
  const info = line.slice(start.length);
  if (marks.startsWith('`') && info.includes('`')) return null;
  return { character: marks[0], length: marks.length, closes: !info.trim() };
}

function withoutFences(text: string, wasCut: boolean, setAside: SetAside): string {
  const lines = text.split('\n');
  const fences = lines.map(fenceOf);
  const result: string[] = [];
  for (let line = 0; line < lines.length; line += 1) {
    const opening = fences[line];
    const end = opening
      ? fences.findIndex(
          (fence, index) =>
            index > line &&
            fence?.closes &&
            fence.character === opening.character &&
            fence.length >= opening.length,
        )
      : -1;
    if (end > 0) {
      result.push(setAside(lines.slice(line + 1, end).join('\n')));
      line = end;
    } else if (opening && wasCut) {
      result.push(setAside(lines.slice(line + 1).join('\n')));
      break;
    } else result.push(lines[line]!);
  }
  return result.join('\n');
}

function withoutCodeMarks(text: string, setAside: SetAside): string {
  const runs = [...text.matchAll(/`+/g)];
  /** For each run, the next one of the same length. */
  const closing: (number | undefined)[] = [];
  const next = new Map<number, number>();
  for (let index = runs.length - 1; index >= 0; index -= 1) {
    const { length } = runs[index]![0];
    closing[index] = next.get(length);
    next.set(length, index);
  }
  let result = '';
  let position = 0;
  for (let index = 0; index < runs.length; index += 1) {
    const opening = runs[index]!;
    const end = closing[index];
    if (end === undefined) continue;
    result += text.slice(position, opening.index);
    result += setAside(text.slice(opening.index + opening[0].length, runs[end]!.index));
    position = runs[end]!.index + opening[0].length;
    index = end;
  }
  return result + text.slice(position);
}

/** Replaces links and images, even nested ones, by the text between their brackets. */
function linkTexts(text: string): string {
  const partners = new Map<number, number>();
  const open: Record<string, number[]> = { ']': [], ')': [] };
  for (const { 0: character, index } of text.matchAll(/[[\]()]/g)) {
    if (character === '[') open[']']!.push(index);
    else if (character === '(') open[')']!.push(index);
    else {
      const partner = open[character]!.pop();
      if (partner !== undefined) partners.set(partner, index);
    }
  }
  const skipped = new Map<number, number>();
  let result = '';
  for (let index = 0; index < text.length; index += 1) {
    const target = skipped.get(index);
    if (target !== undefined) {
      index = target;
      continue;
    }
    const bracket = text.startsWith('![', index) ? index + 1 : index;
    const end = text[bracket] === '[' ? partners.get(bracket) : undefined;
    const addressEnd = end === undefined ? undefined : partners.get(end + 1);
    if (end !== undefined && text[end + 1] === '(' && addressEnd !== undefined) {
      skipped.set(end, addressEnd);
      index = bracket;
    } else result += text[index];
  }
  return result;
}

/** Replaces tags. Unlike other white space, it can follow an opening "**" or precede a closing one. */
const TAG_GAP = '\v';
const TAG = /<(?:[!?]|\/?[a-z][a-z\d-]*(?:[/>]|\s+[/>a-z_:]))/gi;

function withoutTags(text: string): string {
  let result = '';
  let position = 0;
  TAG.lastIndex = 0;
  for (let tag = TAG.exec(text); tag; tag = TAG.exec(text)) {
    const end = tagEnd(text, tag.index + 1);
    if (end === undefined) break;
    result += text.slice(position, tag.index) + TAG_GAP;
    position = end;
    TAG.lastIndex = end;
  }
  return result + text.slice(position);
}

/** Undefined if the tag is never closed: the "<" is then literal, as in "if a <b then". */
function tagEnd(text: string, start: number): number | undefined {
  let quote = '';
  let quoteStart = start;
  for (let index = start; index < text.length; index += 1) {
    const character = text[index]!;
    if (quote) {
      if (character === quote) quote = '';
    } else if (character === '>') return index + 1;
    else if (character === '"' || character === "'") {
      quote = character;
      quoteStart = index;
    }
  }
  if (!quote) return undefined;
  // An unclosed quotation mark is literal, such as the apostrophe in a comment.
  const end = text.indexOf('>', quoteStart);
  return end < 0 ? text.length : end + 1;
}

const WORD_BEFORE = /[\p{L}\p{N}\p{M}]$/u;
const WORD_AFTER = /^[\p{L}\p{N}\p{M}]/u;
// The asterisks of "milk*, butter*" and "4*-hotel" don't open emphasis.
const PUNCTUATION_AFTER = /^[,.;:!?)/-]/;
// White space except for `TAG_GAP`.
const SPACE_BEFORE = /[^\S\v]$/;
const SPACE_AFTER = /^[^\S\v]/;

/** Removes underscores that mark emphasis, but not those inside words (snake_case). */
export const stripUnderscoreEmphasis = (text: string): string =>
  withoutMarks(text, /\n|_+/g, { inWords: false });

/** Removes the marks of emphasis, but not the asterisks of "2 * 3 * 4" and "*.txt". */
export function stripEmphasis(text: string): string {
  let rest = stripUnderscoreEmphasis(text);
  // "**" before "*", so that "**2*3**" becomes "2*3", and "src/**/*.ts" stays as it is.
  for (const marks of [/\n|\*\*+/g, /\n|(?<!\*)\*(?!\*)/g, /\n|~~+/g])
    rest = withoutMarks(rest, marks, { inWords: true });
  return rest;
}

/** Removes pairs of marks. They open before and close after a character that isn't white space. */
function withoutMarks(text: string, marks: RegExp, { inWords }: { inWords: boolean }): string {
  const runs = [...text.matchAll(marks)].map((match) => ({
    start: match.index,
    end: match.index + match[0].length,
    left: match[0] === '\n' ? 0 : match[0].length,
  }));
  let openers: typeof runs = [];
  for (const run of runs) {
    if (!run.left) {
      openers = [];
      continue;
    }
    const before = text.slice(Math.max(0, run.start - 2), run.start);
    const after = text.slice(run.end, run.end + 2);
    if ((inWords || !WORD_AFTER.test(after)) && !SPACE_BEFORE.test(before)) {
      while (run.left && openers.length) {
        const opener = openers.at(-1)!;
        const used = Math.min(run.left, opener.left);
        run.left -= used;
        opener.left -= used;
        if (!opener.left) openers.pop();
      }
    }
    const mayFollowWord = inWords && !PUNCTUATION_AFTER.test(after);
    if (run.left && (mayFollowWord || !WORD_BEFORE.test(before)) && !SPACE_AFTER.test(after))
      openers.push(run);
  }
  let result = '';
  let position = 0;
  for (const run of runs) {
    if (text[run.start] === '\n') continue;
    result += text.slice(position, run.start + run.left);
    position = run.end;
  }
  return result + text.slice(position);
}

const THEMATIC_BREAK = /^\s*([-*_])(?:\s*\1){2,}\s*$/;

function withoutLineMarkers(line: string): string {
  let text = line.replace(/^ {0,3}#{1,6}\s+/, '').replace(/^\s*> ?/, '');
  if (!THEMATIC_BREAK.test(text)) text = text.replace(/^\s*[-*+]\s+/, '');
  return THEMATIC_BREAK.test(text) ? '' : text;
}

const isPipeRow = (line: string) => /^\s*\|.*\|\s*$/.test(line);
const isTableSeparator = (line: string) =>
  line
    .trim()
    .replace(/^\||\|$/g, '')
    .split('|')
    .every((cell) => /^\s*:?-+:?\s*$/.test(cell));
const cells = (line: string) =>
  line
    .split('|')
    .map((cell) => cell.trim())
    .filter(Boolean)
    .join(', ');

/** Removes markers at the start of lines, and turns table rows into comma-separated cells. */
export function flattenTableRows(text: string): string {
  const result: string[] = [];
  let place: 'outside' | 'afterHeader' | 'inTable' = 'outside';
  for (const source of text.split('\n')) {
    const line = withoutLineMarkers(source);
    const hadMarker = line !== source;
    const isSeparator = isTableSeparator(line);
    if (hadMarker || !line.includes('|')) {
      place = 'outside';
      if (!hadMarker) result.push(line);
      else if (!isSeparator) result.push(isPipeRow(line) ? cells(line) : line);
    } else if (place === 'inTable') result.push(cells(line));
    else if (!isSeparator) {
      place = 'afterHeader';
      result.push(isPipeRow(line) ? cells(line) : line);
    } else if (place === 'afterHeader') {
      place = 'inTable';
      result.push(cells(result.pop()!));
    }
  }
  return result.join('\n');
}
