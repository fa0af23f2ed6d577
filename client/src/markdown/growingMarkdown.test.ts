import { growingMarkdown } from './growingMarkdown';

test.each([
  ['a **bo', 'a **bo**'],
  ['a **bold*', 'a **bold**'],
  ['a **bold** an', 'a **bold** an'],
  ['**a *b `c ', '**a *b `c`***'],
  ['`a * b', '`a * b`'],
  ['2 * 3 = 2*3, snake_ca', '2 * 3 = 2*3, snake_ca'],
  ['これは**「重', 'これは**「重**'],
  ['a\n- b\n  -', 'a\n- b\n'],
  ['a\n1', 'a\n'],
  ['- [ ', ''],
  ['- [x] a', '- [x] a'],
  ['a [site](https://a.ex', 'a '],
  ['a [site](https://a.example) b', 'a [site](https://a.example) b'],
  ['a [site](https://a.example)', 'a [site](https://a.example)'],
  ['a <https://a.example>', 'a <https://a.example>'],
  ['a https://a.exa', 'a '],
  ['a https://a.example/_b c', 'a https://a.example/_b c'],
  ['- **[b', ''],
  ['a\n| Shop | Pri', 'a\n'],
  ['a\n| Shop |\n|--', 'a\n'],
  ['a\n| Shop |\n|--|\n| Cor', 'a\n'],
  ['a\n| Shop |\n|--|\n| Corner |\n| H', 'a\n| Shop |\n|--|\n| Corner |\n'],
  ['a\n``', 'a\n'],
  ['a\n```t', 'a\n'],
  ['a\n```ts\nb **', 'a\n```ts\nb **'],
  ['a\n```ts\nb\n``', 'a\n```ts\nb\n'],
])('the stable part of %j is %j', (text, shown) => {
  expect(growingMarkdown(text)).toBe(shown);
});
