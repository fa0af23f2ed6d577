/*
 * Checks the HTML document built for a page: that page code cannot break out of its script
 * element, and that only valid look options add styles.
 */
import { pageViewerDocument } from './pageDocument';

const OPTIONS = { runtime: 'RUNTIME', code: 'x', theme: 'dark', errorTitle: 'Oh', lang: 'de' };

test('escapes page code inside the script element', () => {
  const code = '</script><script>alert("1")</script>\u2028';
  const html = pageViewerDocument({ ...OPTIONS, code, touch: true, reply: true });
  expect(html).toMatch(/^<!DOCTYPE html><html data-touch data-reply><head>/);
  expect(html.match(/<script>/g)).toHaveLength(2);
  // "." does not match U+2028, so a raw one in the script would leave nothing to parse and fail
  // the test.
  const [, mounted = ''] = /WembletPage\.mount\((.*)\)<\/script>/.exec(html) ?? [];
  expect(mounted).not.toContain('<');
  expect(Object.entries(JSON.parse(mounted))).toEqual([
    ['code', code],
    ['theme', 'dark'],
    ['errorTitle', 'Oh'],
    ['lang', 'de'],
  ]);
});

test.each([
  [{ surface: '#0f0f0f' }, '<style>@media screen{:root[data-theme]{--background:#0f0f0f}}</style>'],
  [{ bottomInset: 12.6 }, '<style>:root{--rk-bottom-inset:13px}</style>'],
  [{ surface: 'red' }, ''],
  [{ surface: '#12' }, ''],
  [{ surface: '#123456789' }, ''],
  [{ bottomInset: -1 }, ''],
  [{ bottomInset: Number.POSITIVE_INFINITY }, ''],
])('adds styles for %j: %j', (look, style) => {
  // With an empty style, the head must close directly after the runtime script.
  expect(pageViewerDocument({ ...OPTIONS, ...look })).toContain(`</script>${style}</head>`);
});
