// Parses the front matter of skills: a subset of YAML with one level of nesting.
import { MessageError } from '@wemblix/schema/shared';

type FrontmatterScalar = string | number | boolean;
export type FrontmatterValue =
  FrontmatterScalar | FrontmatterScalar[] | Record<string, FrontmatterScalar>;
export type Frontmatter = Record<string, FrontmatterValue>;

/** Line breaks of other parsers that this one doesn't split at. */
export const OTHER_LINE_BREAKS = /[\r\u2028\u2029]/;
/**
 * The width and the chomping sign may come in either order: `|2-` fills the first pair of groups
 * after the style, `>-2` the second. With more text behind it, as in `| x`, the value is an
 * ordinary scalar.
 */
const BLOCK_HEADER = /^([|>])(?:([1-9]\d*)([+-]?)|([+-])([1-9]\d*)?)?$/;
/**
 * Exponents, a plus sign and a bare trailing point don't match, so `1e3` stays text. Leading zeros
 * do match: `007` is read as 7.
 */
const NUMBER = /^-?\d+(?:\.\d+)?$/;

const isIndented = (line: string): boolean => /^\s/.test(line);
export const isBlank = (line: string): boolean => line.trim() === '';

/** Not a regular expression, which would take quadratic time on long runs of line feeds. */
export function withoutFinalLineFeeds(text: string): string {
  let end = text.length;
  while (text[end - 1] === '\n') end--;
  return text.slice(0, end);
}

/**
 * Quotes are checked before booleans and numbers, so `"12"` stays a string while `12` becomes a
 * number.
 */
export function parseYamlScalar(source: string): FrontmatterScalar {
  const text = source.trim();
  const inner = text.slice(1, -1);
  if (text.length >= 2 && text.startsWith('"') && text.endsWith('"')) {
    try {
      return JSON.parse(text);
    } catch {
      // Text that isn't valid JSON, such as `"a" b"`, is kept as written, without its outer
      // quotes.
      return inner;
    }
  }
  if (text.length >= 2 && text.startsWith("'") && text.endsWith("'"))
    return inner.replaceAll("''", "'");
  if (text === 'true' || text === 'false') return text === 'true';
  return NUMBER.test(text) ? Number(text) : text;
}

function entryOf(line: string): [key: string, value: string] | undefined {
  const key = /^([a-z_][\w-]*):/i.exec(line)?.[1];
  if (key === undefined) return undefined;
  // Spaces at the end are kept here. `[a] ` therefore doesn't end with a bracket, and the caller
  // reads it as the string `[a]`.
  const value = line.slice(key.length + 1).trimStart();
  // With undefined, a top-level line is reported as invalid instead of being read differently than
  // by parsers that split at these characters.
  return OTHER_LINE_BREAKS.test(value) ? undefined : [key, value];
}

/**
 * The dash needs whitespace behind it, so a lone `-` is no item and ends the nested block.
 */
function listItemOf(line: string): string | undefined {
  const item = /^-\s/.test(line) ? line.slice(1).trimStart() : undefined;
  return item === undefined || OTHER_LINE_BREAKS.test(item) ? undefined : item;
}

/**
 * Joins neighbouring lines with a space. Empty lines and lines that still start with a space keep
 * their own place: `one`, `two`, an empty line and ` three` become `one two`, an empty line and `
 * three`.
 */
function foldLines(lines: string[]): string[] {
  const folded: string[] = [];
  let run: string[] = [];
  const endRun = () => {
    if (run.length) folded.push(run.join(' '));
    run = [];
  };
  for (const line of lines) {
    if (line !== '' && !line.startsWith(' ')) run.push(line);
    else {
      endRun();
      folded.push(line);
    }
  }
  endRun();
  return folded;
}

function decodeYamlBlockScalar(source: string[], header: RegExpExecArray): string {
  const [, style, width, chompingAfter, chompingBefore, widthAfter] = header;
  const chomping = chompingAfter || chompingBefore;
  const leadingSpaces = (line: string) => line.length - line.replace(/^ +/, '').length;

  let indentation = Number(width ?? widthAfter ?? 0);
  // Without a width in the header, the least indented line that isn't blank sets it, so deeper
  // lines keep their extra spaces.
  if (!indentation)
    for (const line of source) {
      if (isBlank(line)) continue;
      const spaces = leadingSpaces(line);
      if (!indentation || spaces < indentation) indentation = spaces;
    }

  const lines = source.map((line) => {
    if (isBlank(line)) return '';
    // A line with fewer spaces than the width loses just its whitespace. Slicing `  ab` at a width
    // of 4 would remove the text as well.
    return leadingSpaces(line) < indentation ? line.trimStart() : line.slice(indentation);
  });
  // If no line has text, `findLastIndex` gives -1 and all lines count as empty.
  const emptyAtEnd = lines.length - 1 - lines.findLastIndex((line) => line !== '');
  const text = (style === '|' ? lines : foldLines(lines)).join('\n');
  const trimmed = withoutFinalLineFeeds(text);
  if (chomping === '-') return trimmed;
  if (chomping === '+') return trimmed + '\n'.repeat(emptyAtEnd + 1);
  // By default one line feed ends the text, however many empty lines follow, but an empty text
  // stays empty.
  return trimmed && `${trimmed}\n`;
}

/** Parses the list or map below a key. If both are mixed, the type of the last line wins. */
function readNestedBlock(lines: string[]): { value: FrontmatterValue; length: number } {
  const list: FrontmatterScalar[] = [];
  const map: Record<string, FrontmatterScalar> = Object.create(null);
  // Remains the value if nothing indented follows, so `key:` alone gives an empty string.
  let value: FrontmatterValue = '';
  let length = 0;
  for (const line of lines) {
    if (!isIndented(line)) break;
    const content = line.trimStart();
    const item = listItemOf(content);
    const entry = entryOf(content);
    if (item !== undefined) {
      list.push(parseYamlScalar(item));
      value = list;
    } else if (entry) {
      map[entry[0]] = parseYamlScalar(entry[1]);
      value = map;
    } else break;
    // Counts the lines used. The caller goes on after them, so an indented line that is neither
    // item nor entry, and has text other than a comment, is rejected there.
    length++;
  }
  return { value, length };
}

/** Throws a `MessageError` for invalid front matter. */
export function parseSimpleYamlObject(text: string): Frontmatter {
  const lines = text.split('\n').map((line) => (line.endsWith('\r') ? line.slice(0, -1) : line));
  // No prototype, so that "__proto__" is an ordinary key.
  const result: Frontmatter = Object.create(null);
  const count = (from: number, test: (line: string) => boolean) => {
    let end = from;
    while (end < lines.length && test(lines[end] as string)) end++;
    return end - from;
  };

  // The body moves the index: by one for the line itself, then by the lines that its nested value
  // takes up.
  for (let index = 0; index < lines.length; ) {
    const line = lines[index++] as string;
    if (isBlank(line) || line.trimStart().startsWith('#')) continue;
    if (isIndented(line))
      throw new MessageError('Unexpected indented frontmatter line without a key.');
    const entry = entryOf(line);
    if (!entry) throw new MessageError('Invalid frontmatter line: {line}', { line });

    const [key, value] = entry;
    const header = BLOCK_HEADER.exec(value);
    if (header) {
      // Empty lines belong to the block too, so a gap between paragraphs doesn't end it. The first
      // line with text at the margin does.
      const length = count(index, (next) => next === '' || isIndented(next));
      result[key] = decodeYamlBlockScalar(lines.slice(index, index + length), header);
      index += length;
    } else if (value.startsWith('[') && value.endsWith(']')) {
      result[key] = value
        .slice(1, -1)
        .split(',')
        .map(parseYamlScalar)
        .filter((item) => item !== '');
    } else if (value) {
      result[key] = parseYamlScalar(value);
    } else {
      const block = readNestedBlock(lines.slice(index, index + count(index, isIndented)));
      result[key] = block.value;
      index += block.length;
    }
  }
  return result;
}
