import { withLineFeeds } from '../../src/text/lineBreaks';

// Parses the document that an assistant writes for an import. Assistants often wrap it in a code
// block with text around it. Nested code blocks can contain lines that look like headings.

export interface DocumentSection {
  /** In its original case. */
  heading: string;
  lines: string[];
}

export interface Subsection {
  /** Undefined for lines before the first heading. */
  heading?: string;
  lines: string[];
}

const SECTION_HEADING = /^#\s+(name|instructions|memory|skills)\s*$/i;
const OPENING_FENCE = /^(`{3,}|~{3,})\s*[\w-]*$/;

const isClosedBy = (opening: string, run: string): boolean =>
  run[0] === opening[0] && run.length >= opening.length;

function withFences(lines: readonly string[]): { line: string; fenced: boolean }[] {
  let open: string | undefined;
  return lines.map((line) => {
    const wasOpen = open !== undefined;
    const run = /^\s{0,3}(`{3,}|~{3,})/.exec(line)?.[1];
    if (run && open === undefined) open = run;
    else if (run && open !== undefined && isClosedBy(open, run)) open = undefined;
    return { line, fenced: wasOpen || open !== undefined };
  });
}

/** The document ends at the fence that closes the code block around it, if any. */
function endOfDocument(lines: readonly string[], start: number): number {
  const before = lines.slice(0, start).findLast((line) => line.trim() !== '');
  const opening = before && OPENING_FENCE.exec(before.trim())?.[1];
  if (!opening) return lines.length;
  const end = lines.findLastIndex((line) => {
    const run = line.trim();
    return /^(?:`+|~+)$/.test(run) && isClosedBy(opening, run);
  });
  return end > start ? end : lines.length;
}

/** Maps lowercase section names to sections. Empty if the text is not such a document. */
export function documentSections(text: string): Map<string, DocumentSection> {
  const lines = withLineFeeds(text).split('\n');
  const sections = new Map<string, DocumentSection>();
  const start = lines.findIndex((line) => SECTION_HEADING.test(line));
  if (start < 0) return sections;

  let current: DocumentSection | undefined;
  for (const { line, fenced } of withFences(lines.slice(start, endOfDocument(lines, start)))) {
    const heading = fenced ? undefined : SECTION_HEADING.exec(line)?.[1];
    if (heading) {
      const key = heading.toLowerCase();
      current = sections.get(key) ?? { heading, lines: [] };
      sections.set(key, current);
    } else current?.lines.push(line);
  }
  return sections;
}

/** The text of a "## " heading, without an optional closing "#" sequence. */
function subheadingIn(line: string): string | undefined {
  if (!/^##\s/.test(line)) return undefined;
  const text = line.slice(2).trim();
  let end = text.length;
  while (text[end - 1] === '#') end--;
  const isClosed = end > 0 && end < text.length && /\s/.test(text.charAt(end - 1));
  return (isClosed ? text.slice(0, end).trimEnd() : text) || undefined;
}

export function subsections(lines: readonly string[]): Subsection[] {
  const groups: Subsection[] = [{ lines: [] }];
  for (const { line, fenced } of withFences(lines)) {
    const heading = fenced ? undefined : subheadingIn(line);
    if (heading) groups.push({ heading, lines: [] });
    else groups.at(-1)?.lines.push(line);
  }
  return groups;
}
