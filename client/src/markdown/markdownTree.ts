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
  /** A run of inline text. Images are siblings of such runs, never inside them. */
  | 'textgroup'
  | 'text'
  | 'code_inline'
  | 'strong'
  | 'em'
  | 's'
  | 'link'
  /** A link that contains an image, and is rendered as a block. */
  | 'blocklink'
  | 'image'
  | 'softbreak'
  | 'hardbreak'
  /** The position where streamed text continues. */
  | 'cursor';

export interface MarkdownNode {
  readonly kind: MarkdownKind;
  readonly children: readonly MarkdownNode[];
  /** Text, code, or the description of an image. */
  readonly content: string;
  /** The character after a list item's number ("." or ")"), or the info string of a fence. */
  readonly note?: string;
  /** The untrusted address of a link or image, as written. */
  readonly address?: string;
  readonly title?: string;
  /** The first number of an ordered list. */
  readonly start?: number;
  readonly task?: 'open' | 'done';
  readonly align?: 'left' | 'center' | 'right';
}

/** The visible text of a node, in one line. */
export function cellPlainText(node: MarkdownNode): string {
  if (node.kind === 'softbreak' || node.kind === 'hardbreak') return ' ';
  return node.children.length ? node.children.map(cellPlainText).join('') : node.content;
}

/** Measures each block only once: most blocks of a growing text are the same objects as before. */
function measuredOnce(measure: (block: MarkdownNode) => number) {
  const known = new WeakMap<MarkdownNode, number>();
  return (block: MarkdownNode): number => {
    const size = known.get(block) ?? measure(block);
    known.set(block, size);
    return size;
  };
}

/** The most nodes that a phone lays out without freezing for seconds. */
const MAX_NODES = 10_000;
/** A link also renders the icon of its site. */
const NODES_OF_LINK = 10;

const nodeCount = measuredOnce(function count({ kind, children }): number {
  const own = kind === 'link' ? NODES_OF_LINK : 1;
  return children.reduce((sum, child) => sum + count(child), own);
});

/** Whether a phone can render the text. Only malicious or broken texts have too many nodes. */
export const isRenderable = (blocks: readonly MarkdownNode[]): boolean =>
  blocks.reduce((sum, block) => sum + nodeCount(block), 0) <= MAX_NODES;

/** The most characters of code that a phone highlights without freezing for seconds. */
const MAX_HIGHLIGHTED_LENGTH = 24_000;

const codeLength = measuredOnce(function count({ kind, content, children }): number {
  return kind === 'fence' ? content.length : children.reduce((sum, child) => sum + count(child), 0);
});

/** The number of blocks, from the first, whose code is highlighted. */
export function colouredBlocks(blocks: readonly MarkdownNode[]): number {
  let left = MAX_HIGHLIGHTED_LENGTH;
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

/** Appends a cursor after the last word of a streamed text. Tables have none: they grow by rows. */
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
