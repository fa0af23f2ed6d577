/*
 * Checks which card of a page counts as current, how a reply refers to its page, and how page
 * links turn into plain titles. The cards come from one helper, so the cases differ only in
 * message id, version and page id.
 */
import { aMessage } from '../testing';
import { newestPageCards, pageCardSuperseded, pageLinksAsTitles, pageReply, uniquePages } from '.';

const card = (id: string, version: number, pageId = 'plan') =>
  aMessage({ id, blocks: [{ kind: 'page', pageId, version, title: 'Plan' }] });

test('only the last card of a page is current', () => {
  // The map ends with "m3:2" for the page: the last message wins, even though m2 carries a higher
  // version.
  const newest = newestPageCards([card('m1', 2), card('m2', 3), card('m3', 2)]);
  const isOld = (owner: string, version: number, pageId = 'plan') =>
    pageCardSuperseded(newest, owner, { pageId, version });
  expect([isOld('m1', 2), isOld('m2', 3), isOld('m3', 2), isOld('m1', 1, 'new')]).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

test('a reply from a page quotes its card, or else links to the page', () => {
  // m2 is the target: m3 shows another page, and the id of the progress message contains a ":".
  const messages = [card('m1', 1), card('m2', 2), card('progress:run-1', 3), card('m3', 1, 'x')];
  const page = { id: 'plan', title: 'A [draft]\\' };
  const link = '[A \\[draft\\]\\\\](page:plan)';
  expect(pageReply('Good', messages, page)).toEqual({ text: 'Good', replyToMessageId: 'm2' });
  expect(pageReply('Good', [], page)).toEqual({ text: `${link}\nGood` });
  // The caller already has a reply target, so neither a quote nor a link is added.
  expect(pageReply('Good', messages, page, 'm9')).toEqual({ text: 'Good' });
  expect(pageLinksAsTitles(link)).toBe(page.title);
});

test('lists each page once', () => {
  const [a, b, again] = [{ id: 'a' }, { id: 'b' }, { id: 'a' }];
  expect(uniquePages([a, b, again])).toEqual([a, b]);
  const pages = [a, b];
  // Without duplicates the same array comes back, not a copy.
  expect(uniquePages(pages)).toBe(pages);
});

const LINK = '[P](page:x)';

// A row with undefined expects its text unchanged, through the default of the second parameter.
// The 65-character id is one over the limit. In the fence rows, "~~~" does not close a fence of
// backticks but a longer run of backticks does, "~~~ x" closes nothing, and an indent of four
// spaces opens no fence.
test.each([
  ['See [Plan](page:abc_1) now', 'See Plan now'],
  ['[Pl\\]an](page:x)', 'Pl]an'],
  [`[a ${LINK}`, '[a P'],
  [`[a\n](page:x) ${LINK}`, '[a\n](page:x) P'],
  [`[P](page:${'x'.repeat(65)})`, undefined],
  ['[P](page:x y)', undefined],
  [`\\${LINK}`, undefined],
  // Code spans and fenced code blocks.
  [`\`${LINK}\` ${LINK}`, `\`${LINK}\` P`],
  [`\`\`${LINK}\` ${LINK}`, '``P` P'],
  [`\\\`${LINK}\``, '\\`P`'],
  [`~${LINK}~`, '~P~'],
  [`\`\`\`md\n${LINK}\n~~~\n\`\`\`\`\n${LINK}`, `\`\`\`md\n${LINK}\n~~~\n\`\`\`\`\nP`],
  [`  ~~~\n${LINK}\n~~~ x\n${LINK}`, undefined],
  [`    ~~~\n${LINK}`, '    ~~~\nP'],
])('converts %j to %j', (text, expected = text) => {
  expect(pageLinksAsTitles(text)).toBe(expected);
});
