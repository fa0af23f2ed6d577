/*
 * Checks slug cleanup, the time-based fallback and the cut at 64 characters.
 */
import { deriveMcpSlug } from './mcpSlug';

test.each([
  ['  My Server!! ', /^my-server$/],
  ['__a__', /^a__$/],
  ['!?', /^mcp-\d+$/],
  [`${'a'.repeat(63)} b`, /^a{63}-$/],
])('the slug of %j is %s', (name, slug) => {
  expect(deriveMcpSlug(name)).toMatch(slug);
});
