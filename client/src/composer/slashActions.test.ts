/*
 * Checks how a skill name is put before the prompt, and how descriptions are shortened.
 */
import { serializeComposerPrompt, truncateSlashDescription } from './slashActions';

const pdf = { name: 'pdf' };
test.each([
  ['  hello  ', undefined, 'hello'],
  ['  hello  ', pdf, '/pdf\nhello  '],
  ['   ', pdf, '/pdf'],
  ['   ', undefined, ''],
])('the prompt of %j with %j', (text, skill, prompt) =>
  expect(serializeComposerPrompt(text, skill)).toBe(prompt),
);

test('truncates a description to one line without splitting characters', () => {
  expect(truncateSlashDescription('a'.repeat(100))).toBe(`${'a'.repeat(71)}…`);
  // This string has 144 UTF-16 units but 72 characters, which just fit the default limit.
  expect(truncateSlashDescription('😀'.repeat(72))).toBe('😀'.repeat(72));
  expect(truncateSlashDescription(' one\n two ')).toBe('one two');
  // Four characters remain beside the ellipsis, and the trailing space is dropped.
  expect(truncateSlashDescription('one two', 5)).toBe('one…');
});
