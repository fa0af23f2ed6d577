/** @jest-environment node */
import type { LocalServer } from '../../../localServer/src';
import { chatOnScreen } from '../chats/chatOnScreen';
import { signedInServer } from '../server/testing/realServer';
import { clearSessionCaches } from '../session/sessionHooks';
import { createPagedPages } from './pagedPages';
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

describe('a list of 12 pages', () => {
  const botId = 'bot-juno';
  beforeAll(() => {
    for (let number = 1; number <= 12; number += 1)
      server.world.pages.write({ id: `juno-${number}`, title: `Page ${number}`, botId });
  });
  const shown = (list: ReturnType<typeof createPagedPages>) => {
    const listed = list.getSnapshot();
    return listed.status === 'ready' ? listed.items.length : listed.status;
  };

  test('grows by five, and is read again as long as it was', async () => {
    const list = createPagedPages({ botId });
    const lengths = [];
    for (const step of [list.refresh, list.showMore, list.showMore, list.showMore, list.refresh]) {
      await step();
      lengths.push(shown(list));
    }
    expect(lengths).toEqual([5, 10, 12, 12, 12]);
    expect(JSON.parse(server.requests.at(-1)!.body).json).toEqual({ botId, limit: 12 });
  });

  test('a reload outruns what was to be shown more, and its failure', async () => {
    const list = createPagedPages({ botId });
    await list.refresh();
    const answer = server.holdAnswers('pages/list');
    const more = list.showMore();
    answer();
    await Promise.all([list.refresh(), more]);
    expect(shown(list)).toBe(5);

    server.failNext('pages/list', { status: 500 });
    await expect(list.showMore()).rejects.toThrow();
    expect(shown(list)).toBe(5);
    await list.showMore();
    expect(shown(list)).toBe(10);
  });
});
