/*
 * Tests that a share link leads back to its token, and that titles and sources are normalized or
 * limited.
 */
import * as v from 'valibot';
import { PageSourceSchema, PageTitleSchema, pageShareTokenFromSlug, pageShareUrl } from './pages';

/**
 * 10 × 4 + 3 = 43 characters, the exact length of a token, including both permitted symbols.
 */
const token = `${'Ab_-'.repeat(10)}xyz`;

// The accent of "á" is split off and becomes a hyphen. In the last case, the cut after 60
// characters leaves a hyphen, which is removed before the separator is added.
test.each([
  ['Página 2', 'pa-gina-2-'],
  ['ＡＢ ﬁ', 'ab-fi-'],
  ['你好 🎉', ''],
  ['A'.repeat(70), `${'a'.repeat(60)}-`],
  [`${'a'.repeat(59)} b`, `${'a'.repeat(59)}-`],
])('the page "%s" is shared under "%s"', (title, slug) => {
  const url = pageShareUrl('https://a.example:8443/x?y#z', title, token);
  expect(url).toBe(`https://a.example:8443/p/${slug}${token}`);
  expect(pageShareTokenFromSlug(url.split('/').at(-1)!)).toBe(token);
});

test('a slug without a token', () => {
  for (const slug of [token.slice(1), `${token.slice(1)}.`, `${token.slice(1)}é`])
    expect(pageShareTokenFromSlug(slug)).toBeNull();
});

test('a title has one line, and the source is limited in bytes', () => {
  expect(v.parse(PageTitleSchema, '\u0000 a\t\n\u00a0b \u2028')).toBe('a b');
  expect(v.is(PageTitleSchema, '\u0007 \n')).toBe(false);
  const full = 'a'.repeat(262_144);
  expect(v.is(PageSourceSchema, full)).toBe(true);
  // Still 262144 characters, but "é" takes two bytes, which makes 262145.
  expect(v.safeParse(PageSourceSchema, `${full.slice(1)}é`).issues?.[0].message).toBe(
    'Page source must fit within 262144 UTF-8 bytes',
  );
});
