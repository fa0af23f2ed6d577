/*
 * Compares the visible text of markdown samples exactly, including the line breaks between blocks
 * and the tabs between cells.
 */
import { visibleTextFromMarkdown } from './visibleText';

test.each([
  ['# A\n\n**b** [c](d)\ne ~~f~~', 'A\n\nb c e ~~f~~'],
  ['- a\n- b\n  1. c\n\nd', 'a\nb\nc\n\nd'],
  ['a  \nb\n```\n c  d\n```', 'a\nb\n\n c  d\n'],
  // Other HTML isn't visible, and neither are images.
  ['a <b>b</b><br>c ![d](e)\n\n<p>f</p>', 'a bc'],
  ['| a | b |\n|-|-|\n| c<br>d | <img alt="&lt;e"> |\n\nf', 'a\tb\nc d\t<e\n\nf'],
])('the visible text of %j is %j', (markdown, text) => {
  expect(visibleTextFromMarkdown(markdown)).toBe(text);
});
