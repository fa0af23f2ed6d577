/** The kinds of piece that a text is made of. */
export type MarkdownKind =
  | 'paragraph'
  | 'heading1'
  | 'heading2'
  | 'heading3'
  | 'heading4'
  | 'heading5'
  | 'heading6'
  | 'blockquote'
  | 'bullet_list'
  | 'ordered_list'
  | 'list_item'
  | 'table'
  | 'thead'
  | 'tbody'
  | 'tr'
  | 'th'
  | 'td'
  | 'fence'
  | 'code_block'
  | 'hr'
  /** The words of a block: one run of text. Pictures stand between such runs, never within one. */
  | 'textgroup'
  | 'text'
  | 'code_inline'
  | 'strong'
  | 'em'
  | 's'
  | 'link'
  /** A link with a picture in it, which stands on its own like the picture. */
  | 'blocklink'
  | 'image'
  | 'softbreak'
  | 'hardbreak'
  /** Where the next words of a text will appear. */
  | 'cursor';

export interface MarkdownNode {
  readonly kind: MarkdownKind;
  readonly children: readonly MarkdownNode[];
  /** The words of a text, the code of a fence, what describes a picture. */
  readonly content: string;
  /** What a list item has behind its number, "." or ")"; what a fence says behind its backticks. */
  readonly note?: string;
  /** Where a link leads, where an image lies: as written, so not to be trusted. */
  readonly address?: string;
  readonly title?: string;
  /** The first number of a list. */
  readonly start?: number;
  readonly task?: 'open' | 'done';
  readonly align?: 'left' | 'center' | 'right';
}

/** What a reader sees of a piece, in one line. */
export function cellPlainText(node: MarkdownNode): string {
  if (node.kind === 'softbreak' || node.kind === 'hardbreak') return ' ';
  return node.children.length ? node.children.map(cellPlainText).join('') : node.content;
}

/** The most pieces of one text that a phone lays out without stopping for seconds. */
const MAX_PIECES = 10_000;
/** A link brings the icon of its site. */
const PIECES_OF_LINK = 10;

/** Could a phone draw the whole text? No reader needs so many pieces, but a text can be made of them. */
export function isDrawable(blocks: readonly MarkdownNode[]): boolean {
  let left = MAX_PIECES;
  const fits = ({ kind, children }: MarkdownNode): boolean => {
    left -= kind === 'link' ? PIECES_OF_LINK : 1;
    return left >= 0 && children.every(fits);
  };
  return blocks.every(fits);
}

/** Characters of code in one text of which a phone finds the colours without stopping for seconds. */
const MAX_COLOURED = 24_000;

const codeLength = ({ kind, content, children }: MarkdownNode): number =>
  kind === 'fence' ? content.length : children.reduce((sum, child) => sum + codeLength(child), 0);

/** How many blocks of a text can have their code in colours; in those after them it stays plain. */
export function colouredBlocks(blocks: readonly MarkdownNode[]): number {
  let left = MAX_COLOURED;
  const end = blocks.findIndex((block) => {
    left -= codeLength(block);
    return left < 0;
  });
  return end < 0 ? blocks.length : end;
}

const CURSOR: MarkdownNode = { kind: 'cursor', children: [], content: '' };
const CURSOR_ALONE: MarkdownNode = { kind: 'textgroup', children: [CURSOR], content: '' };
const ENDS_IN_WORDS: readonly MarkdownKind[] = [
  'paragraph',
  'blockquote',
  'bullet_list',
  'ordered_list',
  'list_item',
  'textgroup',
  'fence',
];

/** The blocks of a text that grows, with a cursor behind the last word. A table grows by whole rows. */
export function withCursor(blocks: readonly MarkdownNode[]): readonly MarkdownNode[] {
  const last = blocks.at(-1);
  if (last?.kind === 'table') return blocks;
  if (!last || !(ENDS_IN_WORDS.includes(last.kind) || last.kind.startsWith('heading')))
    return [...blocks, { kind: 'paragraph', children: [CURSOR_ALONE], content: '' }];
  return [...blocks.slice(0, -1), endingInCursor(last)];
}

function endingInCursor(node: MarkdownNode): MarkdownNode {
  const last = node.children.at(-1);
  if (node.kind === 'textgroup' || node.kind === 'fence')
    return { ...node, children: [...node.children, CURSOR] };
  if (!last || !ENDS_IN_WORDS.includes(last.kind))
    return { ...node, children: [...node.children, CURSOR_ALONE] };
  return { ...node, children: [...node.children.slice(0, -1), endingInCursor(last)] };
}
