/*
 * Converts single HTML tags and compares the text, where null means that a tag has none.
 */
import { droppedTableHtmlText } from './tableHtmlText';

// Entities are decoded once: "&AMP;lt;" ends as "&lt;" and not as "<".
test.each([
  ['<br>', ' '],
  ['<BR/>', ' '],
  ['<br', null],
  ['<brx>', null],
  ['<b>', null],
  ['<img src="a.png" alt="Logo &amp; name">', 'Logo & name'],
  ["<img alt='a>b' alt='c'>", 'a>b'],
  ['<img title=" alt=x" alt>', ''],
  ['<img alt=x/>', 'x/'],
  ["<img/alt='x'>", null],
  ['<img src=a.png>', null],
  ['<img alt="x>', null],
  ['<img alt="&#65;&#x42;&AMP;lt;&#0;&#x110000;&copy;&amp">', 'AB&lt;&#0;&#x110000;&copy;&amp'],
])('%s becomes %j', (html, text) => {
  expect(droppedTableHtmlText(html)).toBe(text);
});
