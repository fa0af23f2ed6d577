import { growingMarkdown } from './growingMarkdown';
import { createMarkdownReader, markdownCodeBlocks, markdownTree } from './markdownParser';
import {
  cellPlainText,
  colouredBlocks,
  isRenderable,
  type MarkdownNode,
  withCursor,
} from './markdownTree';

/** A tree in short notation: each kind with its content. */
const outline = ({ kind, content, address, task, children }: MarkdownNode): string => {
  const words = [task, address, kind === 'text' ? content : content && `"${content}"`];
  const inside = [...words.filter(Boolean), ...children.map(outline)].join(' ');
  return kind === 'text' || kind === 'textgroup' ? inside : `${kind}(${inside})`;
};

test.each([
  // Unsafe links are kept, so that the renderer shows only their text.
  ['[x](javascript:alert)', 'paragraph(link(javascript:alert x))'],
  [
    'a.example https://a.example',
    'paragraph(a.example  link(https://a.example https://a.example))',
  ],
  ['me@a.example "q" -- ...', 'paragraph(me@a.example "q" -- ...)'],
  ['a<br>b <b>c</b>', 'paragraph(a hardbreak() b <b>c</b>)'],
  // These languages have no spaces that mark the end of emphasis.
  ['**「重要」**です', 'paragraph(strong(「重要」) です)'],
  ['これは**「重要」**。~~(旧)~~です', 'paragraph(これは strong(「重要」) 。 s((旧)) です)'],
  ['a ** b ** c*「d', 'paragraph(a ** b ** c*「d)'],
  [
    'https://xn--80ak6aa92e.com',
    'paragraph(link(https://xn--80ak6aa92e.com https://xn--80ak6aa92e.com))',
  ],
  // Images are always nodes of their own.
  ['a\n![b](c) **d ![e](f) g**', 'paragraph(a image(c "b") strong(d ) image(f "e") strong( g))'],
  ['[a ![b](c)](d)', 'paragraph(blocklink(d a  image(c "b")))'],
])('parses %j', (text, tree) => {
  expect(markdownTree(text).map(outline).join(' ')).toBe(tree);
});

test.each([
  ['- [ ] a', 'open a'],
  ['1. [X] a', 'done a'],
  ['- [x]\n  a', 'done a'],
  ['- [x]', ' [x]'],
  ['- [x]a', ' [x]a'],
  ['- a\n\n  [x] b', ' a[x] b'],
])('parses the task in %j', (text, task) => {
  const [item] = markdownTree(text)[0]!.children;
  expect(`${item!.task ?? ''} ${cellPlainText(item!)}`).toBe(task);
});

test('finds the code blocks of a text', () => {
  const text = '```js\na\n\n```\n- b\n\n      c\n\n```\n \n```';
  expect(markdownCodeBlocks(text)).toEqual(['a\n', 'c']);
});

const REPLY = `# Title
Words with a [link][site] and
a second line

1. one

2. two
   - deep

- [x] done

  [x] done
- other
===
| a | b |
|---|---|
| 1 | 2 |
> quote
on

\`\`\`js
code

more
\`\`\`
    indented

[site]: https://site.example "Site"
`;

test('a streamed text is parsed like a complete one, and keeps finished nodes', () => {
  const read = createMarkdownReader();
  const withoutLink = REPLY.replace('[site]:', 'site:');
  const readShown = createMarkdownReader();
  for (let end = 0; end <= withoutLink.length; end += 1) {
    const text = withoutLink.slice(0, end);
    expect(read(text, false)).toEqual(markdownTree(text));
    expect(readShown(growingMarkdown(text), false)).toEqual(markdownTree(growingMarkdown(text)));
  }

  const before = read(REPLY.slice(0, -60), false);
  const last = read(REPLY, true);
  expect(last).toEqual(markdownTree(REPLY));
  expect(last[1]).not.toBe(before[1]);
  expect(last[2]).toBe(before[2]);
  const reference = '[a][b]\n\n[b]: c';
  read(reference.slice(0, 6), false);
  expect(read(reference, true)).toEqual(markdownTree(reference));
  // Including the items of a list that is still growing.
  const [list] = read('- a\n- b', false);
  expect(read('- a\n- b\n- c', false)[0]!.children[0]).toBe(list!.children[0]);
});

test.each([
  ['', 'paragraph(cursor())'],
  ['# a', 'heading1(a cursor())'],
  ['- a\n- b', 'bullet_list(list_item(paragraph(a)) list_item(paragraph(b cursor())))'],
  ['- ```\n  a', 'bullet_list(list_item(fence("a" cursor())))'],
  ['---', 'hr() paragraph(cursor())'],
])('puts the cursor after %j', (text, tree) => {
  expect(withCursor(markdownTree(text)).map(outline).join(' ')).toBe(tree);
});

const depthOf = ({ children }: MarkdownNode): number => 1 + Math.max(0, ...children.map(depthOf));

test.each([
  ['emphasis', `${'*a '.repeat(2200)}${'a* '.repeat(2200)}`, 4400],
  ['quotes', `${'> '.repeat(90)}a`, 1],
  ['lists', Array.from({ length: 40 }, (_, depth) => `${'  '.repeat(depth)}- a`).join('\n'), 40],
])('flattens endless %s, but keeps their text', (_, text, words) => {
  const [block] = markdownTree(text);
  expect(depthOf(block!)).toBeLessThan(60);
  expect(cellPlainText(block!).match(/a/g)).toHaveLength(words);
});

test('recognizes texts that are too large to render', () => {
  const code = `\`\`\`js\n${'x = 1\n'.repeat(1000)}\`\`\`\n`;
  expect(colouredBlocks(markdownTree(code.repeat(3)))).toBe(3);
  expect(colouredBlocks(markdownTree(code.repeat(6)))).toBe(4);
  expect(isRenderable(markdownTree('word '.repeat(20_000)))).toBe(true);
  expect(isRenderable(markdownTree('https://a.example '.repeat(2000)))).toBe(false);
});
