/*
 * Runs the chat actions against a local server and checks the requests, the alerts, the inbox in
 * memory and its saved copy. Each test starts signed in, with `space-home` selected and an inbox
 * saved. `failNext` makes the next request to a path fail, either with a status or by cutting the
 * connection before or after the server has handled it, which separates a lost request from a lost
 * response.
 */
import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { captureRequestScope } from '../session/requestScope';
import { selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { loadAllArchivedChats, onArchivedChatsChanged } from './archivedChats';
import {
  archiveBot,
  archiveGroup,
  confirmClearConversation,
  confirmDeleteBot,
  confirmDeleteGroup,
  onConversationCleared,
  restoreArchivedBot,
  setBotPaused,
} from './chatActions';
import { getSearchInbox } from './chatDirectory';
import { loadSavedInbox, saveInbox } from './savedChats';

/** Selects the last button of every alert. */
jest.mock('../platform/alertDialog', () => ({
  presentAlert: jest.fn(async ({ buttons }) => buttons.length - 1),
}));

let server: LocalServer;
beforeEach(async () => {
  jest.clearAllMocks();
  server = await signedInServer();
  await selectSpace('space-home');
  await rpc('spaces/list');
  // Gives `savedIds` a stored inbox to read, so that the tests can tell whether a change reaches
  // the saved copy as well.
  await saveInbox(captureRequestScope(), await rpc('me'));
});
afterEach(() => server.stop());

const alerts = () => jest.mocked(presentAlert).mock.calls.map(([{ title }]) => title);
type Listed = readonly { id: string }[];
/**
 * Flattens bots and groups of all spaces into one list of IDs. A missing inbox counts as empty.
 */
const idsIn = (spaces: readonly { bots: Listed; groups: Listed }[] = []) =>
  spaces.flatMap(({ bots, groups }) => [...bots, ...groups].map(({ id }) => id));
const listedIds = () => idsIn(getSearchInbox());
/** The chats that the next start shows before the server responds. */
const savedIds = async () => idsIn((await loadSavedInbox())?.spaces);
/**
 * Counts attempts too, whether or not they succeeded.
 */
const sent = (path: string) => server.requests.filter((request) => request.path === path);

const otto = { id: 'bot-otto', name: 'Otto' };
const menu = { id: 'group-menu', name: 'Autumn menu', spaceId: 'space-cafe' };

// Covers a bot without a `spaceId`, and a group in a space other than the selected one.
test.each([
  { path: 'bots/remove', chat: otto, remove: () => confirmDeleteBot(otto), kind: 'bot' },
  { path: 'groups/remove', chat: menu, remove: () => confirmDeleteGroup(menu), kind: 'group' },
])('$path succeeds after a lost response', async (deletion) => {
  const { path, chat, remove, kind } = deletion;
  const onChange = jest.fn();
  const unsubscribe = onArchivedChatsChanged(onChange);
  // The server refuses the deletion, so the result is false and listeners stay silent.
  server.failNext(path, { status: 400 });
  expect(await remove()).toBe(false);
  expect(onChange).not.toHaveBeenCalled();
  // The server deletes the chat but its response is lost. The action has to find out that the
  // deletion worked.
  server.failNext(path, 'cutAfter');
  expect(await remove()).toBe(true);
  unsubscribe();
  const question = `Delete ${chat.name}?`;
  // The first attempt shows the question and the error, the second just the question.
  expect(alerts()).toEqual([question, `Could not delete ${kind}`, question]);
  expect(listedIds()).not.toContain(chat.id);
  expect(await savedIds()).toEqual(listedIds());
  expect(onChange).toHaveBeenCalledTimes(1);
});

test('retries a deletion in its own space, even if another one is selected', async () => {
  const send = globalThis.fetch;
  const request = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    // True for the first attempt alone: the handler selects another space before it throws, so the
    // retry goes through to the server.
    const isFirst = String(input).endsWith('bots/remove') && selectedSpaceId() === 'space-home';
    if (!isFirst) return send(input, init);
    await selectSpace('space-studio');
    throw new Error('fetch failed');
  });
  expect(await confirmDeleteBot(otto)).toBe(true);
  request.mockRestore();
  // The deletion reached the bot although `space-studio` was selected by then.
  expect(server.world.bots.has(otto.id)).toBe(false);
});

test.each([
  ['bots/archive', otto.id, () => archiveBot(otto.id)],
  ['groups/archive', menu.id, () => archiveGroup(menu.id, menu.spaceId)],
])('%s succeeds after a lost response', async (path, id, archive) => {
  // Cut before the server handles it, so the chat is still active: the action must reject and
  // leave the inbox as it is.
  server.failNext(path, 'cutBefore');
  await expect(archive()).rejects.toThrow();
  expect(listedIds()).toContain(id);
  server.failNext(path, 'cutAfter');
  await archive();
  expect(listedIds()).not.toContain(id);
  // The saved inbox must match the one in memory, or the archived chat would reappear at the next
  // start.
  expect(await savedIds()).toEqual(listedIds());
});

// These actions are checked on the server's own data, since it shows whether the change was
// applied.
test.each([
  ['bots/pause', () => setBotPaused(otto.id, true), { pausedAt: expect.any(String) }],
  ['bots/restore', () => restoreArchivedBot('bot-basil'), { archivedAt: null }],
])('%s succeeds after a lost response', async (path, change, expected) => {
  server.failNext(path, 'cutBefore');
  await expect(change()).rejects.toThrow();
  server.failNext(path, 'cutAfter');
  await change();
  const id = path === 'bots/pause' ? otto.id : 'bot-basil';
  expect(server.world.bots.get(id)).toMatchObject(expected);
});

test('an error in another space does not change the selected one, and is not shown after leaving', async () => {
  // A 401 from a space that isn't selected must not switch the selection.
  server.failNext('bots/remove', { status: 401 }, { status: 401 });
  const pixel = { id: 'bot-pixel', name: 'Pixel', spaceId: 'space-studio' };
  // The callback reports that the screen has been left, so the question is still asked but no
  // error alert follows.
  expect(await confirmDeleteBot(pixel, () => false)).toBe(false);
  // The header names the space of the bot, not the selected one.
  expect(sent('bots/remove')[0]?.headers['x-wemblet-space-id']).toBe('space-studio');
  expect(selectedSpaceId()).toBe('space-home');
  expect(alerts()).toEqual(['Delete Pixel?']);

  await restoreArchivedBot('bot-fern', 'space-studio');
  expect(server.world.bots.get('bot-fern')?.archivedAt).toBeNull();
});

test('notifies listeners after the server has cleared a conversation', async () => {
  const cleared = jest.fn();
  const unsubscribe = onConversationCleared(cleared);
  // The first attempt fails, so the single call expected below comes from the second.
  server.failNext('threads/clear', { status: 500 });
  await confirmClearConversation('bot-otto');
  expect(cleared).not.toHaveBeenCalled();
  await confirmClearConversation('bot-otto');
  unsubscribe();
  expect(cleared.mock.calls).toEqual([['bot-otto']]);
  expect(server.world.threads.get('bot-otto')?.messages()).toEqual([]);
});

test('loading the archived chats of many spaces does not delay other requests', async () => {
  server.addBots(0, 20);
  // Holds the responses back, so that the requests sent so far can be counted while the load is
  // stuck.
  const answer = server.hold('bots/listArchived');
  const answerGroups = server.hold('groups/listArchived');
  const asked = () => sent('bots/listArchived').length + sent('groups/listArchived').length;
  // Not awaited yet, as it can't finish before the held responses are released.
  const load = loadAllArchivedChats();
  // Other requests are still processed.
  for (let turn = 0; turn < 5; turn += 1) await rpc('me');
  // Two spaces at a time with two requests each: 2 × 2 = 4. The other spaces wait for a free
  // place.
  expect(asked()).toBe(4);
  // One failed list of groups makes the groups of all spaces null, since a partial list would pass
  // for a complete one. The bots are unaffected.
  server.failNext('groups/listArchived', { status: 500 });
  answer();
  answerGroups();

  const { bots, groups, error } = await load;
  // A failure in one space doesn't stop the others: each is asked for its bots and its groups.
  expect(asked()).toBe(2 * server.world.spaces.size);
  // Results are stored by the index of their space, so the order doesn't depend on which response
  // arrives first. Each bot carries the ID of the space it was loaded from.
  expect(bots?.map(({ id, spaceId }) => [id, spaceId])).toEqual([
    ['bot-basil', 'space-home'],
    ['bot-fern', 'space-studio'],
  ]);
  expect([groups, error]).toEqual([null, expect.any(Error)]);
});
