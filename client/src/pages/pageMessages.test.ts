/*
 * Feeds messages from a page's frame to the three request readers and checks what they accept, at
 * and just past each length limit, and that everything else gives null.
 */
import { pageCopyRequest, pageLinkRequest, pageReplyRequest } from './pageMessages';

const copy = (id: string, text: string) => ({ type: 'wemblet-page:copy', id, text });

test.each([
  ['  hello \n\t world  ', 'hello world'],
  [' \n ', null],
  ['x'.repeat(300), 'x'.repeat(300)],
  ['x'.repeat(301), null],
  [5, null],
])('sanitizes the reply %j to %j', (text, words) => {
  expect(pageReplyRequest({ type: 'wemblet-page:reply', text })).toBe(words);
});

test('accepts copy requests within the limits, unchanged', () => {
  // Unlike a reply, a copied text keeps its whitespace, so a single space is accepted.
  const [kept, others] = [
    [copy('x'.repeat(64), 'x'.repeat(20_000)), copy('1', ' ')],
    [copy('', 'x'), copy('x'.repeat(65), 'x'), copy('1', ''), copy('1', 'x'.repeat(20_001))],
  ];
  expect(kept.map(pageCopyRequest)).toEqual(kept.map(({ id, text }) => ({ id, text })));
  expect(others.map(pageCopyRequest)).toEqual(others.map(() => null));
});

// "/path" fails to parse because no base URL is given, the file and data links fail on their
// scheme, and the last one on its length.
test.each([
  ['HTTPS://site.example/a b', 'https://site.example/a%20b'],
  ['mailto:ada@site.example', 'mailto:ada@site.example'],
  ['/path', null],
  ['file:///etc/passwd', null],
  ['data:text/html,x', null],
  [`https://site.example/${'x'.repeat(4096)}`, null],
])('resolves the link %j to %j', (url, address) => {
  expect(pageLinkRequest({ type: 'wemblet-page:open-link', url })).toBe(address);
});

// The last message has every field the readers look for but no type.
test.each([null, 'text', [], { text: 'x', id: '1', url: 'https://x.example' }])(
  'ignores %j',
  (message) => {
    const readers = [pageReplyRequest, pageCopyRequest, pageLinkRequest];
    expect(readers.map((read) => read(message))).toEqual([null, null, null]);
  },
);
