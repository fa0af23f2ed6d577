/*
 * Compares the one-line plain text of many markdown samples with the exact result, then tests the
 * limits on length. The samples stay far below the default source limit, so truncation is covered
 * by the second test alone.
 */
import { plainTextFromMarkdown, truncatedPlainText } from './plainText';

test.each([
  ['# Title\n\n- **bold** and _it_', 'Title bold and it'],
  ['See [docs](guide.md) and ![chart](c.png)', 'See docs and chart'],
  ['[![build](badge.svg)](https://ci.example/a(b)) [x] (y)', 'build [x] (y)'],
  ['use `a_b_c` and snake_case_name', 'use a_b_c and snake_case_name'],
  ['`` a`b `` and `open', 'a`b and `open'],
  ['\\*not bold\\* \\[a\\](b)', '*not bold* [a](b)'],
  ['| A | B |\n|---|---|\n| 1 | 2 |', 'A, B 1, 2'],
  ['a | b\n--- | ---\n1 | 2\nafter', 'a, b 1, 2 after'],
  ['```js\ncode\n```', 'code'],
  ['````\n```\n_x_\n````', '``` _x_'],
  ['```\nnever closed', '``` never closed'],
  ['<b>x</b> a < b <!-- don’t --> c', 'x a < b c'],
  ['<b>if</b> i<n then stop', 'if i<n then stop'],
  [
    '<a title="a > b">x</a> <https://a.example/b_c_d> <me@x.example>',
    'x https://a.example/b_c_d me@x.example',
  ],
  ['***all*** ~~old~~ __new__ _a_b_', 'all old new a_b'],
  ['one\n\n***\n* * *\n> 2. two', 'one 2. two'],
  ['24. Dezember', '24. Dezember'],
  ['price * amount * 1.19', 'price * amount * 1.19'],
  ['**rm** -rf *.o *.a', 'rm -rf *.o *.a'],
  ['**2*3 = 6**', '2*3 = 6'],
  ['milk*, butter* in src/**/*.ts', 'milk*, butter* in src/**/*.ts'],
  ['これは**「注意」**です', 'これは「注意」です'],
  ['**<u>Total</u>** ~~<s>5</s>~~', 'Total 5'],
  ['\uE0000\uE000 `\uE000` \uE000', '\uE0000\uE000 \uE000 \uE000'],
])('the plain text of %j is %j', (markdown, plain) => {
  expect(plainTextFromMarkdown(markdown)).toBe(plain);
});

test('truncated code is kept as code', () => {
  // The emoji takes up two UTF-16 units, so a cut at 4096 would split it. It is dropped whole.
  expect(plainTextFromMarkdown(`${'a'.repeat(4095)}😀 tail`)).toBe('a'.repeat(4095));
  // The cut after 13 characters leaves a fence without an end. As the source was cut, the rest
  // counts as code and keeps its marks.
  expect(plainTextFromMarkdown('```\na_b_c *d* and more', 13)).toBe('a_b_c *d*');
  // Leading space is removed before the limit applies; otherwise the first 4 characters would all
  // be blank.
  expect(plainTextFromMarkdown('      ab', 4)).toBe('ab');
  expect(truncatedPlainText('**ab**😀', 3)).toBe('ab');
});
