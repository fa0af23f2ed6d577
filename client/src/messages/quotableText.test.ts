/*
 * Checks what can be quoted from a message, how a selection is found in it, and how a reply
 * previews it. The role decides how text is read: that of users literally, that of bots as
 * markdown. Pages appear beside the text to show that they add nothing to a quote, though a
 * preview can fall back to their title.
 */
import type { MessageBlock } from '@wemblix/schema/thread';
import {
  deriveMessageQuote,
  isQuotable,
  MAX_QUOTABLE_SOURCE_LENGTH,
  messageReplyExcerpt,
  messageReplyPreview,
  quotableMessageSegments,
} from './quotableText';

const text = (words: string): MessageBlock => ({ kind: 'text', text: words });
const page: MessageBlock = { kind: 'page', pageId: 'page-1', version: 1, title: 'Plan' };
const file: MessageBlock = {
  kind: 'file',
  artifactId: 'file-1',
  mimeType: 'text/csv',
  name: 'costs.csv',
  size: 9,
};

test('text of users is quoted as written, markdown of bots as rendered', () => {
  const blocks = [text('**Hi** [Ada](x)'), text(' '), page, text('')];
  expect(quotableMessageSegments('user', blocks)).toEqual(['**Hi** [Ada](x)']);
  expect(quotableMessageSegments('bot', blocks)).toEqual(['Hi Ada']);
  // `toBe` compares identity: asking again for the same list of blocks must return the same array,
  // not an equal one. The role still counts, as the line for the user shows.
  expect(quotableMessageSegments('bot', blocks)).toBe(quotableMessageSegments('bot', blocks));
});

// What matters is whether any text is left once the markup is gone. An image, an empty fence, a
// comment and a link definition leave none.
test.each([
  ['## 1. **Plan**', true],
  ['[a](b)', true],
  ['42', true],
  ['![a](b)', false],
  ['```js\n```', false],
  ['> <!-- a -->', false],
  ['[a]: b', false],
])('whether %j can be quoted: %j', (words, expected) => {
  expect(isQuotable('bot', [page, text(words)])).toBe(expected);
});

test('a message that is too long in total cannot be quoted', () => {
  // Two halves reach the limit exactly and are still allowed. One more character empties the whole
  // result instead of shortening it.
  const half = 'a'.repeat(MAX_QUOTABLE_SOURCE_LENGTH / 2);
  expect(quotableMessageSegments('user', [text(half), text(half)])).toHaveLength(2);
  const blocks = [text(half), text(half), text('b')];
  expect(quotableMessageSegments('user', blocks)).toEqual([]);
  expect(deriveMessageQuote(blocks, 'b', 'plain')).toBeNull();
});

// White space and the encoding of accents may differ between selection and message. The quote
// takes its line breaks from the message, with at most one empty line in a row, and ends after
// 2000 characters.
test.each([
  ['one two', 'one  \n**two**', 'one\ntwo'],
  [' Cafe\u0301  au lait', 'Un Café\n\n\n\nau lait!', 'Café\n\nau lait'],
  ['x'.repeat(2500), 'x'.repeat(2400), 'x'.repeat(2000)],
  ['three', 'one two', null],
  [' ', 'one two', null],
])('finds the selection %j in the message', (selection, message, quote) => {
  expect(deriveMessageQuote([page, text(message)], selection, 'markdown')).toBe(quote);
});

test('an excerpt is the first line, preferably of a text block', () => {
  expect(messageReplyExcerpt([page, text('\n\n- **Hi**\n- you')], 'bot')).toBe('Hi');
  // The emoji takes two UTF-16 units, so a cut after 280 would split it; it is dropped whole.
  expect(messageReplyExcerpt([text(`${'a'.repeat(279)}🎉`)], 'user')).toBe('a'.repeat(279));
});

test('builds the preview of a replied message', () => {
  expect(messageReplyPreview([file], 'user')).toMatchObject({
    text: 'costs.csv',
    attachment: { kind: 'file', artifactId: 'file-1' },
  });
  expect(messageReplyPreview([page, page], 'bot', 'ada')).toEqual({
    role: 'bot',
    botId: 'ada',
    text: 'Plan',
    page: true,
  });
  // Checks that the key is absent, which `toEqual` wouldn't tell from an undefined value.
  expect(messageReplyPreview([page, text('See')], 'bot')).not.toHaveProperty('page');
});
