import type { MessageBlock } from '@wemblix/schema/thread';
import {
  deriveMessageQuote,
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

test('offers what the reader sees: plain text of a user, markdown of a bot', () => {
  const blocks = [text('**Hi** [Ada](x)'), text(' '), page, text('')];
  expect(quotableMessageSegments('user', blocks)).toEqual(['**Hi** [Ada](x)']);
  expect(quotableMessageSegments('bot', blocks)).toEqual(['Hi Ada']);
  expect(quotableMessageSegments('bot', blocks)).toBe(quotableMessageSegments('bot', blocks));
});

test('quotes nothing of a message that is too long, however short its blocks', () => {
  const half = 'a'.repeat(MAX_QUOTABLE_SOURCE_LENGTH / 2);
  expect(quotableMessageSegments('user', [text(half), text(half)])).toHaveLength(2);
  const blocks = [text(half), text(half), text('b')];
  expect(quotableMessageSegments('user', blocks)).toEqual([]);
  expect(deriveMessageQuote(blocks, 'b', 'plain')).toBeNull();
});

test.each([
  ['one two', 'one  \n**two**', 'one\ntwo'],
  [' Cafe\u0301  au lait', 'Un Café\n\n\n\nau lait!', 'Café\n\nau lait'],
  ['x'.repeat(2500), 'x'.repeat(2400), 'x'.repeat(2000)],
  ['three', 'one two', null],
  [' ', 'one two', null],
])('finds the selection %j again', (selection, message, quote) => {
  expect(deriveMessageQuote([page, text(message)], selection, 'markdown')).toBe(quote);
});

test('shortens a message to the first line that it says, its own words first', () => {
  expect(messageReplyExcerpt([page, text('\n\n- **Hi**\n- you')], 'bot')).toBe('Hi');
  expect(messageReplyExcerpt([text(`${'a'.repeat(279)}🎉`)], 'user')).toBe('a'.repeat(279));
});

test('keeps of a message what a reply shows of it', () => {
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
  expect(messageReplyPreview([page, text('See')], 'bot')).not.toHaveProperty('page');
});
