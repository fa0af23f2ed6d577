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
beforeEach(() => {
  clearSessionCaches();
  server.requests.length = 0;
});
const asked = () => server.requests.map(({ path }) => path);

const ID = 'page-1';
const read = () => getLatestPage(ID);

test('one read serves all cards, until their chat comes back, the page or the session changes', async () => {
  const [one, other] = await Promise.all([read(), read()]);
  expect(other).toBe(one);
  expect(asked()).toEqual(['pages/get']);

  for (const renew of [
    chatOnScreen.mark,
    clearSessionCaches,
    () => renamePage(ID, 'Costs'),
    () => renamePage('gone', 'x').catch(() => renamePage(ID, 'Budget')),
  ]) {
    await renew();
    const before = asked().length;
    await Promise.all([read(), read()]);
    expect(asked().slice(before)).toEqual(['pages/get']);
  }
});

test('cards of a newer version than was read have it read once more, together', async () => {
  await read();
  const { version } = server.world.pages.rewrite(ID, 'new');
  const newer = () => getLatestPage(ID, { atLeastVersion: version });
  const pages = await Promise.all([newer(), newer()]);
  expect(pages.map(({ code }) => code)).toEqual(['new', 'new']);
  expect(asked()).toEqual(['pages/get', 'pages/get']);
});

test('a failed read is not kept', async () => {
  server.failNext('pages/get', { status: 500 });
  await expect(read()).rejects.toThrow();
  await expect(read()).resolves.toMatchObject({ id: ID });
});

test('a page that is gone counts as removed, any other refusal does not', async () => {
  await removePage('gone');
  server.failNext('pages/remove', { status: 403 });
  await expect(removePage(ID)).rejects.toThrow();
});
