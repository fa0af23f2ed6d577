/** @jest-environment node */
import type { LocalServer } from '../../../localServer/src';
import { chatOnScreen } from '../chats/chatOnScreen';
import { signedInServer } from '../server/testing/realServer';
import { clearSessionCaches } from '../session/sessionHooks';
import { getLatestPage, removePage, renamePage } from './pageReads';

let server: LocalServer;
beforeAll(async () => {
  server = await signedInServer();
});
afterAll(() => server.stop());
// Each test starts with an empty cache and an empty request log. The log is emptied in place
// because it belongs to the server.
beforeEach(() => {
  clearSessionCaches();
  server.requests.length = 0;
});
const requested = () => server.requests.map(({ path }) => path);

const ID = 'page-1';
const read = () => getLatestPage(ID);

test('cards share a response until their chat gains focus, or the page or session changes', async () => {
  // Both reads start before a response exists. `toBe` checks that they get the very same object.
  const [one, other] = await Promise.all([read(), read()]);
  expect(other).toBe(one);
  expect(requested()).toEqual(['pages/get']);

  // Each step makes the cached page unusable in its own way. The last one renames the page only
  // after renaming a missing page has failed.
  for (const renew of [
    chatOnScreen.mark,
    clearSessionCaches,
    () => renamePage(ID, 'Costs'),
    () => renamePage('gone', 'x').catch(() => renamePage(ID, 'Budget')),
  ]) {
    await renew();
    // The renames are logged too, so only requests after this point are compared.
    const before = requested().length;
    await Promise.all([read(), read()]);
    expect(requested().slice(before)).toEqual(['pages/get']);
  }
});

test('refetches the page once for all cards that need a newer version', async () => {
  await read();
  // Changes the page on the server alone, so the cache still holds the older version.
  const { version } = server.world.pages.rewrite(ID, 'new');
  const newer = () => getLatestPage(ID, { atLeastVersion: version });
  // Both calls find the cached version too old. The first sends a request, and the second finds
  // that new entry and waits for it, which makes two requests with the initial read.
  const pages = await Promise.all([newer(), newer()]);
  expect(pages.map(({ code }) => code)).toEqual(['new', 'new']);
  expect(requested()).toEqual(['pages/get', 'pages/get']);
});

test('does not cache a failed request', async () => {
  server.failNext('pages/get', { status: 500 });
  await expect(read()).rejects.toThrow();
  // The fault applies to one request. This read succeeds only because the rejected one has left
  // the cache.
  await expect(read()).resolves.toMatchObject({ id: ID });
});

test('removing a missing page succeeds, but other errors are reported', async () => {
  // "Not found" means that the page is already gone, which is what the caller wanted. A 403 must
  // still be reported.
  await removePage('gone');
  server.failNext('pages/remove', { status: 403 });
  await expect(removePage(ID)).rejects.toThrow();
});
