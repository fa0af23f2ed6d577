/*
 * Checks the text helpers behind search: escaping for `LIKE`, snippets, link extraction, and the
 * identity and target of a hit. Expected snippets follow from fixed offsets in generated text, so
 * changing the lengths used there changes the results.
 */
import {
  dedupeSearchHits,
  escapeJsonSearchWildcards,
  escapeSearchWildcards,
  extractLinksFromText,
  searchHitThreadTarget,
  snippetAroundMatch,
} from '.';

test('escapes wildcards', () => {
  expect(escapeSearchWildcards('100% a_b \\ "c"')).toBe('100\\% a\\_b \\\\ "c"');
  // JSON first turns the quote and the newline into backslash sequences, then each backslash is
  // doubled for `LIKE`.
  expect(escapeJsonSearchWildcards('"a\n')).toBe('\\\\"a\\\\n');
});

/**
 * The match is at 100, so the snippet starts 40 characters earlier, at 60, which is already the
 * start of a word.
 */
const deep = `${'word '.repeat(20)}needle${' word'.repeat(40)}`;

// Each `İ` becomes two units in lowercase, so the match found at 100 maps back to 50 and the
// snippet starts at 10.
test.each([
  ['The needle is here', 'NEEDLE', 120, 'The needle is here'],
  ['The needle is here', '  ', 10, 'The needle'],
  ['The needle is here', 'hay', 10, 'The needle'],
  [deep, 'needle', 60, `…${deep.slice(60, 120)}…`],
  [`${'x'.repeat(100)}needle`, 'needle', 20, `…${'x'.repeat(20)}…`],
  // These letters get longer in lowercase.
  [`${'İ'.repeat(50)}needle`, 'needle', 120, `…${'İ'.repeat(40)}needle`],
])('snippet of "%s" around "%s"', (text, query, length, snippet) => {
  expect(snippetAroundMatch(text, query, length)).toBe(snippet);
});

// A closing bracket ends a link only if the link did not open it, which keeps `c_(d)` whole.
test.each([
  [
    'See (https://a.example/b), https://a.example/c_(d)!',
    ['https://a.example/b', 'https://a.example/c_(d)'],
  ],
  ['[x](http://a.example)(http://b.example)', ['http://a.example', 'http://b.example']],
  ['http://a.examplehttp://b.example', ['http://a.examplehttp://b.example']],
  ['HTTPS://A.EXAMPLE?? and HTTPS://A.EXAMPLE', ['HTTPS://A.EXAMPLE']],
  ['http:// https://"x"', []],
])('extracts the links from "%s"', (text, links) => {
  expect(extractLinksFromText(text)).toEqual(links);
});

const hit = { kind: 'message', botId: 'b', title: 'Otto', snippet: '', messageId: 'm' } as const;

// The title is not part of the key, and the first hit wins.
test('lists a hit once, even with different texts', () => {
  const file = { ...hit, kind: 'file', artifactId: 'f1' } as const;
  const other = { ...file, artifactId: 'f2' };
  expect(dedupeSearchHits([hit, { ...hit, title: 'New' }, file, other])).toEqual([
    hit,
    file,
    other,
  ]);
});

test('requires exactly one chat per hit', () => {
  expect(searchHitThreadTarget({ groupId: 'g', botId: '' })).toEqual({ groupId: 'g' });
  expect(() => searchHitThreadTarget({ groupId: 'g', botId: 'b' })).toThrow('exactly one');
  expect(() => searchHitThreadTarget({})).toThrow('exactly one');
});
