/*
 * Rewrites chat markup as plain prose that a speech engine can read. Code blocks go first, then
 * images, links and bare URLs, then the markup of each line, and last file paths, symbols and
 * spacing. The order matters: each step relies on the earlier ones having removed text it would
 * misread, and line breaks have to survive until the line steps are done. A text without a letter
 * or digit left becomes an empty string.
 */
import { stripEmphasis } from '../markdown/plainText';
import { urlPattern } from '../markdown/urlPattern';
import { withLineFeeds } from '../text/lineBreaks';

// All steps take linear time. Chat text is untrusted, and a regular expression that backtracks from
// each opening bracket would take seconds for a long message.

const CODE_LANGUAGES: Record<string, string> = {
  ts: 'TypeScript',
  tsx: 'TypeScript',
  js: 'JavaScript',
  jsx: 'JavaScript',
  py: 'Python',
  sh: 'shell',
  bash: 'shell',
  zsh: 'shell',
  json: 'JSON',
  yml: 'YAML',
  yaml: 'YAML',
  sql: 'SQL',
  rs: 'Rust',
  go: 'Go',
  swift: 'Swift',
  diff: 'diff',
};
/**
 * A snippet of 40 characters is still read out; one of 41 becomes "that snippet".
 */
const MAX_SPOKEN_CODE = 40;

/**
 * Built on first use and then shared. The global flag does no harm here, since replace starts from
 * index 0 each time.
 */
let anyUrl: RegExp | undefined;

/** Converts a chat text into prose for speech, without markup, code and URLs. */
export function speakable(text: string | null | undefined): string {
  if (!text) return '';
  anyUrl ??= new RegExp(`\\bhttps?:${urlPattern()}`, 'gi');
  let spoken = withoutCodeBlocks(withoutCodeBlocks(withLineFeeds(text), '```'), '~~~');
  // Images come before links, because "![" contains "[" and the link step would leave the
  // exclamation mark behind.
  spoken = replaceLinks(spoken, '![', (label) =>
    label ? `. (image: ${label}) ` : '. (an image) ',
  );
  // A link with an empty label is kept whole, so its target can still be handled by the URL steps.
  spoken = replaceLinks(spoken, '[', (label, whole) => label || whole)
    .replace(/<https?:\/\/[^>\s]*(>?)/g, (address, end) => (end ? ' a link ' : address))
    .replace(anyUrl, 'a link')
    // URLs with an invalid host.
    .replace(/\bhttps?:\/\/\S+/g, ' a link ');
  // Headings, list marks and table rows are recognized by their place in a line, so this has to
  // run before line breaks become periods.
  spoken = spoken.split('\n').map(spokenLine).join('\n');
  spoken = shortenPaths(spoken.replace(/\[[ xX]\]\s*/g, ''))
    .replace(/[\u{1F000}-\u{1FAFF}\u2600-\u27BF\u2190-\u21FF\u2B00-\u2BFF]|[\uFE00-\uFE0F]/gu, '')
    .replace(/\n+/g, '. ')
    .replace(/\s+/g, ' ')
    .replace(/ ([.,!?;:])/g, '$1')
    .replace(/(?:\. ?){2,}/g, '. ')
    .replace(/, ?\./g, '.')
    .trim();
  return /[\p{L}\p{N}]/u.test(spoken) ? spoken : '';
}

function withoutCodeBlocks(text: string, fence: string): string {
  let spoken = '';
  let from = 0;
  for (;;) {
    const start = text.indexOf(fence, from);
    const lineEnd = start < 0 ? -1 : text.indexOf('\n', start);
    // A fence without a line break after it opens no block and stays in the text.
    if (lineEnd < 0) return spoken + text.slice(from);
    const [info = ''] = text
      .slice(start + fence.length, lineEnd)
      .trim()
      .split(/\s/, 1);
    const name = info.replace(/[^a-z\d+#]/gi, '').toLowerCase();
    // An own-property check, since an info word such as "constructor" would otherwise find an
    // inherited member.
    const language = Object.hasOwn(CODE_LANGUAGES, name) ? `${CODE_LANGUAGES[name]} ` : '';
    spoken += `${text.slice(from, start)}. (a ${language}code block) `;
    const end = text.indexOf(fence, lineEnd);
    // An unclosed block swallows the rest of the text, which is how a reply cut off inside code is
    // spoken.
    if (end < 0) return spoken;
    from = end + fence.length;
  }
}

/** Finds the next occurrence of a mark. The result is cached until that position is passed. */
function finder(text: string, mark: string) {
  let found = -1;
  return (from: number) => {
    if (found < from) found = text.indexOf(mark, from);
    // Infinity records that the mark doesn't occur again, so thousands of unmatched brackets cost
    // one search. This requires callers to ask for positions that never decrease.
    if (found < 0) found = Number.POSITIVE_INFINITY;
    return found;
  };
}

/** Replaces links and images. `opening` is the text before the label, such as "[". */
function replaceLinks(
  text: string,
  opening: string,
  replace: (label: string, whole: string) => string,
): string {
  const labelEnd = finder(text, ']');
  const targetEnd = finder(text, ')');
  let spoken = '';
  let kept = 0;
  let start = text.indexOf(opening);
  while (start >= 0) {
    const label = start + opening.length;
    const close = labelEnd(label);
    const end = text[close + 1] === '(' ? targetEnd(close + 2) : Number.POSITIVE_INFINITY;
    if (end < text.length) {
      spoken += text.slice(kept, start);
      spoken += replace(text.slice(label, close), text.slice(start, end + 1));
      kept = end + 1;
    }
    // After a replacement the search goes on behind the link; otherwise it moves just past this
    // opening, so a later one can still match.
    start = text.indexOf(opening, Math.max(kept, label));
  }
  return spoken + text.slice(kept);
}

function spokenLine(line: string): string {
  // The separator row of a table, such as "|---|:-:|", has nothing to say.
  if (/^[|:\- ]*$/.test(line) && line.includes('|')) return '';
  const words = withoutRow(line)
    .replace(/`([^`]+)`/g, (_, code) => (code.length > MAX_SPOKEN_CODE ? ' that snippet ' : code))
    .replace(/^ {0,3}#{1,6}\s+(.+)$/, (_, title) => asSentence(title.trim()))
    .replace(/^\s*[-*+](?:\s+|$)/, '')
    .replace(/^>\s?/, '')
    .replace(/^(?:[-*_]\s*){3,}$/, '');
  return stripEmphasis(words);
}

/** Joins the cells of a table row. */
function withoutRow(line: string): string {
  if (!/^\s*\|/.test(line) || !line.endsWith('|')) return line;
  const cells = line.split('|').map((cell) => cell.trim());
  return cells.filter(Boolean).join(', ');
}

const asSentence = (title: string) => (/[.!?:;]$/.test(title) ? title : `${title}.`);

/** Shortens "src/voice/speech.ts" to "speech.ts". */
export const shortenPaths = (text: string): string =>
  text.replace(/[\w.@-]+(?:\/[\w.@-]+)*/g, shortenPath);

function shortenPath(path: string): string {
  const names = path.split('/');
  // Searches from the end for a name with an extension and keeps what follows it: "src/a.ts/b"
  // becomes "a.ts/b". Without such a name, as in "and/or", the path is unchanged.
  for (let place = names.length - 1; place > 0; place -= 1)
    if (/^[\w.-]+\.\w{1,6}\b/.test(names[place]!)) return names.slice(place).join('/');
  return path;
}
