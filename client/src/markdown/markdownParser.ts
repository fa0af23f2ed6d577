import MarkdownIt, { type Token } from 'markdown-it';
import { withLineFeeds } from '../text/lineBreaks';
import { limitStackedMarks } from '../text/stackedMarks';
import { letEmphasisTouchCjk } from './cjkEmphasis';
import type { MarkdownKind, MarkdownNode } from './markdownTree';
import { linkifyExplicitUrls } from './mentionLinks';

let chatParser: MarkdownIt | undefined;

function parser(): MarkdownIt {
  chatParser ??= createParser();
  return chatParser;
}

function createParser(): MarkdownIt {
  const created = linkifyExplicitUrls(new MarkdownIt({ html: false, typographer: false }));
  // By default, the parser decodes hosts, and "xn--…" could look like a host that the user trusts.
  created.normalizeLinkText = (address) => address;
  letEmphasisTouchCjk(created);
  // Unsafe links are kept for the renderer, which shows only their text.
  created.validateLink = keepMarkdownLinkToken;
  created.core.ruler.before('inline', 'reused_inlines', reuseInlines);
  created.core.ruler.after('inline', 'task_list_items', ({ tokens }) => markTasks(tokens));
  // "<br>" is the only way to break a line in a table cell.
  created.inline.ruler.before('autolink', 'line_break_tag', (state, silent) => {
    if (state.src[state.pos] !== '<') return false;
    LINE_BREAK_TAG.lastIndex = state.pos;
    const [tag] = LINE_BREAK_TAG.exec(state.src) ?? [];
    if (!tag) return false;
    if (!silent) state.push('hardbreak', 'br', 0);
    state.pos += tag.length;
    return true;
  });
  return created;
}

const LINE_BREAK_TAG = /<br\s*\/?>/iy;

const keepMarkdownLinkToken = () => true;

const TASK_MARK = /^\[([ xX])\]\s+/;

/** Removes "[ ] " and "[x] " from the start of list items, and sets `data-task` instead. */
function markTasks(tokens: Token[]): void {
  tokens.forEach((inline, index) => {
    const item = tokens[index - 2];
    if (item?.type !== 'list_item_open' || tokens[index - 1]?.type !== 'paragraph_open') return;
    const mark = TASK_MARK.exec(inline.content);
    const [first, second] = inline.children ?? [];
    if (!mark || first?.type !== 'text' || !/^\[[ xX]\](?:\s|$)/.test(first.content)) return;
    first.content = first.content.replace(/^\[.\]\s*/, '');
    if (!first.content && second?.type === 'softbreak') inline.children!.splice(1, 1);
    item.attrSet('data-task', mark[1] === ' ' ? 'open' : 'done');
  });
}

/** Nodes of inline content, by its source. */
type Inlines = ReadonlyMap<string, readonly MarkdownNode[]>;

interface Environment {
  /** Set by the parser if the text contains link reference definitions. */
  references?: object;
  /** Inline content that needn't be parsed again. */
  inlines?: Inlines;
}

function reuseInlines({ tokens, env }: { tokens: Token[]; env: Environment }): void {
  // The same source can mean something else with other definitions.
  if (env.references) return;
  for (const token of tokens) {
    const nodes = token.type === 'inline' && env.inlines?.get(token.content);
    if (nodes) Object.assign(token, { type: 'reused_inline', meta: nodes });
  }
}

function inlinesOf(tokens: readonly Token[], { references }: Environment): Inlines {
  const inlines = new Map<string, readonly MarkdownNode[]>();
  if (references) return inlines;
  // The nodes of a task lack its mark, which is text anywhere else.
  for (const { content, meta } of tokens)
    if (meta && !TASK_MARK.test(content)) inlines.set(content, meta);
  return inlines;
}

export const markdownTree = (text: string): readonly MarkdownNode[] =>
  treeOf(parser().parse(text, {}));

/** Deeper nodes are flattened: endless nesting would break rendering and layout. */
const MAX_DEPTH = 24;
/** Nodes that can be replaced by their children. */
const CAN_BE_FLATTENED = /^(?:blockquote|bullet_list|ordered_list|table|em|strong|s|link)_open$/;

interface Level {
  opening?: Token;
  children: MarkdownNode[];
  /** The node is too deep: its children are added to its parent. */
  isFlattened?: boolean;
}

function treeOf(tokens: readonly Token[]): MarkdownNode[] {
  const levels: Level[] = [{ children: [] }];
  for (const token of tokens) {
    const around = levels.at(-1)!;
    if (token.nesting > 0) {
      const isTooDeep = levels.length > MAX_DEPTH && CAN_BE_FLATTENED.test(token.type);
      const isFlattened = around.isFlattened || isTooDeep;
      levels.push({ opening: token, children: isFlattened ? around.children : [], isFlattened });
    } else if (token.type === 'inline' || token.type === 'reused_inline') {
      token.meta ??= runsOf(token.children ?? []);
      for (const run of token.meta) around.children.push(run);
    } else if (token.nesting === 0) {
      around.children.push(nodeOf(token, []));
    } else {
      levels.pop();
      if (!around.isFlattened)
        levels.at(-1)!.children.push(nodeOf(around.opening!, around.children));
    }
  }
  return levels[0]!.children;
}

function nodeOf(token: Token, children: readonly MarkdownNode[]): MarkdownNode {
  const { type, tag, info, markup } = token;
  const content = limitStackedMarks(token.content);
  const kind =
    type === 'heading_open' ? `heading${tag[1]}` : token.nesting ? type.slice(0, -5) : type;
  const node: Writable<MarkdownNode> = { kind: kind as MarkdownKind, children, content };
  if (kind === 'fence') node.note = info;
  else if (kind === 'ordered_list' || kind === 'list_item') node.note = markup;
  for (const [name, value] of token.attrs ?? []) {
    if (name === 'href' || name === 'src') node.address = value;
    else if (name === 'title') node.title = value;
    else if (name === 'start') node.start = Number(value);
    else if (name === 'data-task') node.task = value as 'open' | 'done';
    else if (name === 'style') node.align = value.slice('text-align:'.length) as 'left';
  }
  return node;
}

type Writable<Type> = { -readonly [Name in keyof Type]: Type[Name] };

/** Groups the inline content of a block into runs of text, with images between them. */
const runsOf = (tokens: readonly Token[]): MarkdownNode[] => {
  const words = treeOf(tokens);
  return runs(
    tokens.some(({ type }) => type === 'image') ? words.flatMap(splitAroundImages) : words,
  );
};

const standsAlone = ({ kind }: MarkdownNode) => kind === 'image' || kind === 'blocklink';
const isBlank = ({ kind, content }: MarkdownNode) =>
  kind === 'softbreak' || kind === 'hardbreak' || (kind === 'text' && !content.trim());

function runs(words: readonly MarkdownNode[]): MarkdownNode[] {
  const result: MarkdownNode[] = [];
  let run: MarkdownNode[] = [];
  const endRun = () => {
    while (run.length && isBlank(run[0]!)) run.shift();
    while (run.length && isBlank(run.at(-1)!)) run.pop();
    if (run.length) result.push({ kind: 'textgroup', children: run, content: '' });
    run = [];
  };
  for (const word of words) {
    if (standsAlone(word)) {
      endRun();
      result.push(word);
    } else run.push(word);
  }
  endRun();
  return result;
}

/** Splits emphasis around an image. A link keeps its image. */
function splitAroundImages(word: MarkdownNode): MarkdownNode[] {
  const parts = word.children.flatMap(splitAroundImages);
  if (!parts.some(standsAlone)) return [word];
  if (word.kind === 'link') return [{ ...word, kind: 'blocklink', children: runs(parts) }];
  return runs(parts).map((part) =>
    standsAlone(part) ? part : { ...word, children: part.children },
  );
}

interface Reading {
  text: string;
  blocks: readonly MarkdownNode[];
  /** The position in the text where each block starts. */
  starts: readonly number[];
  /** The text contains link reference definitions. */
  hasDefinitions: boolean;
  /** Some blocks were reused from an earlier parse. */
  reusesBlocks: boolean;
  /** The inline content of all blocks that aren't finished. */
  inlines?: Inlines;
}

const NOTHING: Reading = {
  text: '',
  blocks: [],
  starts: [],
  hasDefinitions: false,
  reusesBlocks: false,
};

/**
 * Parses a growing text. Nodes that more text doesn't change stay the same objects, so they are
 * neither parsed nor rendered again.
 */
export function createMarkdownReader() {
  let last = NOTHING;
  return (markdown: string, isComplete: boolean): readonly MarkdownNode[] => {
    const text = withLineFeeds(markdown);
    if (text !== last.text) last = readOn(text, last);
    // Link references may be defined far away, so the complete text is parsed once more.
    if (isComplete && last.reusesBlocks && last.hasDefinitions) last = readOn(text, last, 0);
    return last.blocks;
  };
}

/**
 * The number of blocks to reuse. More text changes only the last block, and can merge its first
 * line into the previous one.
 */
const reusableBlocks = (text: string, last: Reading): number =>
  text.startsWith(last.text.slice(0, last.starts.at(-1))) ? Math.max(0, last.blocks.length - 2) : 0;

function readOn(text: string, last: Reading, reused = reusableBlocks(text, last)): Reading {
  const start = reused ? last.starts[reused]! : 0;
  const environment: Environment = { inlines: last.inlines };
  const tokens = parser().parse(text.slice(start), environment);

  const starts = last.starts.slice(0, reused);
  let line = 0;
  let position = start;
  for (const { level, nesting, map } of tokens) {
    if (level || nesting < 0 || !map) continue;
    for (; line < map[0]; line += 1) position = text.indexOf('\n', position) + 1;
    starts.push(position);
  }
  const read = treeOf(tokens).map((block, index) => retained(last.blocks[reused + index], block));
  return {
    text,
    blocks: [...last.blocks.slice(0, reused), ...read],
    starts,
    hasDefinitions: !!environment.references || (reused > 0 && last.hasDefinitions),
    reusesBlocks: reused > 0,
    inlines: inlinesOf(tokens, environment),
  };
}

const FIELDS = ['kind', 'content', 'note', 'address', 'title', 'start', 'task', 'align'] as const;

/** Replaces the parts of a new node that are equal in the old one by the old objects. */
function retained(old: MarkdownNode | undefined, piece: MarkdownNode): MarkdownNode {
  if (!old || old === piece) return piece;
  const children = piece.children.map((child, index) => retained(old.children[index], child));
  const isSame =
    children.length === old.children.length &&
    children.every((child, index) => child === old.children[index]) &&
    FIELDS.every((field) => piece[field] === old[field]);
  return isSame ? old : { ...piece, children };
}

/** The code blocks of a text, each without its last line break. */
export const markdownCodeBlocks = (text: string): string[] =>
  parser()
    .parse(text, {})
    .filter(({ type }) => type === 'fence' || type === 'code_block')
    .map(({ content }) => withoutLastBreak(content))
    .filter((code) => code.trim());

export const withoutLastBreak = (code: string): string => code.replace(/\n$/, '');
