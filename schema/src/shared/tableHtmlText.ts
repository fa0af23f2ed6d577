const LINE_BREAK = /^<br[\s/>]/i;
const IMAGE = /^<img(?=[\s/>])((?:[^"'<>]|"[^"]*"|'[^']*')*)>/i;
const ATTRIBUTE = /\s([^\s"'<>/=]+)(?:\s*=\s*("[^"]*"|'[^']*'|[^\s"'=<>`]+))?/g;

/**
 * Plain text for an HTML tag in the cell of a markdown table: a space for a line break, the
 * alternative text for an image, or null for other tags.
 */
export function droppedTableHtmlText(html: string): string | null {
  if (LINE_BREAK.test(html)) return ' ';
  const attributes = IMAGE.exec(html)?.[1] ?? '';
  for (const [, name = '', value = ''] of attributes.matchAll(ATTRIBUTE))
    if (name.toLowerCase() === 'alt')
      return decodeHtmlEntities(value.replace(/^(["'])(.*)\1$/s, '$2'));
  return null;
}

const NAMED: Record<string, string> = {
  amp: '&',
  apos: "'",
  gt: '>',
  lt: '<',
  nbsp: '\u00a0',
  quot: '"',
};

const decodeHtmlEntities = (text: string): string =>
  text.replace(
    /&(?:(amp|apos|gt|lt|nbsp|quot)|#(\d+)|#x([\da-f]+));/gi,
    (reference, name?: string, decimal?: string, hex?: string) => {
      if (name) return NAMED[name.toLowerCase()]!;
      const code = decimal ? Number(decimal) : Number.parseInt(hex!, 16);
      return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : reference;
    },
  );
