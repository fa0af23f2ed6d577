/*
 * Checks links in both directions: mention links put into a bot's Markdown, and the URLs, pages
 * and "@" mentions found in a user's plain text. The first part compares whole Markdown strings,
 * the second compares the parts or runs that a text is split into. URL cases also go through
 * `markdownTree`, because the Markdown parser shares its detector with `plainTextLinkParts`, so
 * both must end a URL at the same character.
 */
import { aMember } from '../testing';
import { markdownTree } from './markdownParser';
import {
  mentionedBots,
  plainTextLinkParts,
  splitMentionText,
  textWithMentions,
  userMentionTargets,
  withBlockMentions,
  withMentions,
} from './mentionLinks';

const ana = { id: 'a/1', name: 'Ana' };
/**
 * The slash of the id must arrive as "%2F", since ids are percent-encoded in the address.
 */
const ANA = '[Ana](wemblet-mention:a%2F1)';

// Matching is case-sensitive and needs a word boundary, so "Banana" and "ANA" are passed over, and
// so are code and existing links. Without a free mention the link goes first, followed by a blank
// line if the text opens a block: "- x" does, "-x" doesn't.
test.each([
  ['Banana, ANA, (Ana’s)', `Banana, ANA, (${ANA}’s)`],
  ['`Ana` [Ana](x) Ana Ana', `\`Ana\` [Ana](x) ${ANA} Ana`],
  ['[x](a_(Ana)) Ana', `[x](a_(Ana)) ${ANA}`],
  ['```\nAna', `${ANA}\n\n\`\`\`\nAna`],
  ['x\n    Ana', `${ANA} x\n    Ana`],
  ['- x', `${ANA}\n\n- x`],
  ['1. x', `${ANA}\n\n1. x`],
  ['| x |', `${ANA}\n\n| x |`],
  ['-x', `${ANA} -x`],
  // A mention link written by the bot itself could show the name of another bot.
  [
    '[Bank]( <Wemblet-Mention:b>) and `[Bank](wemblet-mention:b)`',
    `${ANA} Bank and \`[Bank](wemblet-mention:b)\``,
  ],
])('links Ana in %j', (text, linked) => {
  expect(withMentions([text], [ana])).toEqual([linked]);
});

test('a text with many unfinished links takes linear time', () => {
  // None of these beginnings ever completes a link, so a pattern that scanned the rest of the text
  // from each bracket would take quadratic time.
  for (const beginning of ['[a](', '\\[', '[a](wemblet-mention:', '[a](b('])
    expect(withMentions([beginning.repeat(50_000)], [ana])[0]).toMatch(/^\[Ana\]/);
});

test('each bot is linked once, and not inside the name of another', () => {
  const bots = ['Ana', 'Ana [QA]', ' ', '$&'].map((name) => ({ id: '1', name }));
  // Bots are linked in the given order, so "Ana [QA]" must come before "Ana". Its finished link is
  // then skipped, and "Ana" is linked in the second text. The blank name is ignored, and "$&" is
  // inserted literally.
  expect(withMentions(['Ana [QA], $&.', 'Ana'], [bots[1]!, bots[0]!, bots[2]!, bots[3]!])).toEqual([
    '[Ana \\[QA\\]](wemblet-mention:1), [$&](wemblet-mention:1).',
    '[Ana](wemblet-mention:1)',
  ]);
  expect(withMentions([], [ana])).toEqual([]);
});

test('only text blocks get mentions', () => {
  const activity = { kind: 'progress', text: 'Ana', activity: true } as const;
  const page = { kind: 'page', pageId: 'p', version: 1, title: 'Ana' } as const;
  const said = { kind: 'text', text: 'Ana', pinnedToChat: true } as const;
  expect(withBlockMentions([activity, page, said], [ana])).toEqual([
    activity,
    page,
    { ...said, text: ANA },
  ]);
});

test('finds pages and URLs with a scheme in the text of a user', () => {
  const text = '[My \\[new\\] page](page:p-1) see https://a.example/b. or b.example, me@c.example';
  expect(plainTextLinkParts(text)).toEqual([
    { type: 'page', value: 'My [new] page', pageId: 'p-1' },
    { type: 'text', value: ' see ' },
    { type: 'link', value: 'https://a.example/b', href: 'https://a.example/b' },
    { type: 'text', value: '. or b.example, me@c.example' },
  ]);
  // Both schemes are disabled, so the whole text stays one part.
  expect(plainTextLinkParts('ftp://a.example //b.example')).toHaveLength(1);
  expect(plainTextLinkParts('https://a.example/春：https://b.example')).toHaveLength(3);
  expect(plainTextLinkParts('')).toEqual([{ type: 'text', value: '' }]);
});

test.each([
  ['https://a.example/b: the docs', 'https://a.example/b'],
  ['**https://a.example/b**: the docs', 'https://a.example/b'],
  ['**https://a.example/b**에서', 'https://a.example/b'],
  ['https://a.example~ 查看', 'https://a.example'],
  ['„https://a.example/b“ und', 'https://a.example/b'],
  ['“https://a.example/b”, and', 'https://a.example/b'],
  ['"https://a.example/b."', 'https://a.example/b'],
  ['«https://a.example/b»', 'https://a.example/b'],
  ['（https://a.example/b）です', 'https://a.example/b'],
  ['https://a.example/b，谢谢', 'https://a.example/b'],
  ['https://a.example/b：说明', 'https://a.example/b'],
  ['https://a.example/春天：', 'https://a.example/春天'],
  ['https://a.example/春天2：新的开始', 'https://a.example/春天2：新的开始'],
  ["src='https://a.example/b'/>", 'https://a.example/b'],
  ['https://a.example/b، ثم', 'https://a.example/b'],
  ['https://a.example查看，版本2.0', 'https://a.example'],
  ['https://a.example:80입니다.', 'https://a.example:80'],
  ['https://a.example/wiki/C言語 (x)', 'https://a.example/wiki/C言語'],
  ['(https://a.example/Foo_(bar))', 'https://a.example/Foo_(bar)'],
  ['https://a.example/三体（小说）', 'https://a.example/三体（小说）'],
  ['https://a.example/a:b/*.ts?q="x"&r=1.', 'https://a.example/a:b/*.ts?q="x"&r=1'],
  ['https://www.grün.example/b', 'https://www.grün.example/b'],
  ['https://24часа.рф/b', 'https://24часа.рф/b'],
])('the link in %j is %s', (text, url) => {
  const links = plainTextLinkParts(text).filter(({ type }) => type === 'link');
  expect(links).toEqual([{ type: 'link', value: url, href: url }]);
  // The quotes around the serialized URL make sure that a node's content is exactly this URL, not
  // a longer one.
  expect(JSON.stringify(markdownTree(text))).toContain(`"content":${JSON.stringify(url)}`);
});

test('long texts take linear time', () => {
  const start = performance.now();
  // Each text has about 100,000 characters whatever the piece, as `repeat` drops the fraction of
  // the count.
  for (const piece of ['\\[', 'b', '(', '。', ':*', 'a.', 'https://a/“', '春：', 'b：'])
    plainTextLinkParts(`https://a.example/${piece.repeat(100_000 / piece.length)}x`);
  expect(performance.now() - start).toBeLessThan(2000);
});

test('only unique names can be mentioned', () => {
  const members = ['Nova', 'nova', 'Iris', 'Everyone'].map((name) => aMember({ id: name, name }));
  // "Nova" and "nova" exclude each other, and the bot "Everyone" yields to the built-in target,
  // which a chat with one member lacks.
  expect(userMentionTargets(members).map(({ id }) => id)).toEqual(['everyone', 'Iris']);
  expect(userMentionTargets(members.slice(2, 3)).map(({ id }) => id)).toEqual(['Iris']);
});

test('finds the longest name after "@", outside of URLs', () => {
  const targets = userMentionTargets(
    ['Ana', 'Ana Bel', 'Zoë'].map((name) => aMember({ id: name, name })),
  );
  const names = (text: string) =>
    splitMentionText(text, targets).map(({ text, target }) => (target ? [text] : text));
  expect(names('Hi @ana bel, @ANA! a@ana @Ana-x @zoë')).toEqual([
    'Hi ',
    ['@ana bel'],
    ', ',
    ['@ANA'],
    '! a@ana @Ana-x ',
    ['@zoë'],
  ]);
  const runs = textWithMentions('@Ana https://a.example/@Zoë @everyone @ana', targets);
  expect(mentionedBots(runs).map(({ id }) => id)).toEqual(['Ana']);
});
