/*
 * Checks that creating, joining and deleting have the right effect exactly once when responses are
 * lost, requests are doubled or others create records at the same time. Each case runs the app's
 * own function against a local server and compares the server's lists before and after. The tables
 * let the same test run for several procedures, chosen by path. 'cutAfter' loses the answer to a
 * request that was carried out, and 'cutBefore' stops one that wasn't.
 */
import type { CreationAttempts } from '@wemblix/client/server';
import { newSpaceAttempts, newSpaceDraft, newSpaceRequest } from '@wemblix/client/spaces';

import type { LocalServer } from '../../../localServer/src';
import { createInboxBot } from '../chats/newBot';
import { createGroup } from '../groups/groupCreation';
import { rpc } from '../server/procedureCall';
import { signedInServer } from '../server/testing/realServer';
import { acceptSeat, createOrganization, removeOrganization } from './organizationChanges';
import { createSpace } from './spaceCreation';

let server: LocalServer;
beforeEach(async () => {
  server = await signedInServer();
});
afterEach(() => server.stop());

const spaceIds = async () => (await rpc('spaces/list')).spaces.map(({ id }) => id);
const organizationIds = async () =>
  (await rpc('organizations/list')).organizations.map(({ id }) => id);

const botIds = async () => (await rpc('bots/list')).map(({ id }) => id);
/**
 * The new bot's id is read from the params handed to openChat, which is how this function makes it
 * known to the test.
 */
const makeBot = async () => {
  const openChat = jest.fn();
  await createInboxBot({ refreshBots: botIds, openChat });
  return openChat.mock.lastCall[0].params.botId;
};

const space = newSpaceRequest({ ...newSpaceDraft(), name: 'Garden' }, [], []);
const other = { id: 'other', spaceId: 'space-home' };
const group = { name: 'Two', botIds: ['bot-otto', 'bot-juno'] };

// In each row, act resolves to the id of what it made, and all lists the ids of the same kind in
// the server's order. Accepting a seat gives a space id, so its row lists spaces.
test.each([
  {
    path: 'spaces/createWithTeam',
    act: async () => (await createSpace(rpc, newSpaceAttempts(), space)).id,
    all: spaceIds,
  },
  {
    path: 'groups/create',
    act: async () => (await createGroup(rpc, {}, group)).id,
    all: async () => (await rpc('groups/list')).map(({ id }) => id),
  },
  { path: 'bots/create', act: makeBot, all: botIds },
  {
    path: 'organizations/create',
    act: async () => (await createOrganization({}, 'New')).id,
    all: organizationIds,
  },
  { path: 'organizations/acceptSeat', act: () => acceptSeat({}, 'x'.repeat(43)), all: spaceIds },
])('$path succeeds after a lost response', async ({ path, act, all }) => {
  const before = await all();
  server.failNext(path, 'cutAfter');
  const made = await act();
  // One comparison covers two mistakes: a repeated creation would add a second id, and a wrongly
  // identified record would give an id that isn't the new last one.
  expect(await all()).toEqual([...before, made]);
});

test('accepts an invitation if the browser has sent the request twice', async () => {
  // Taken before the spy replaces the global function. Calling fetch by its global name inside the
  // mock would call the mock again without end.
  const send = globalThis.fetch;
  const sendTwice = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    // The first answer is awaited and dropped, so the invitation is already used when the second
    // request arrives. The app sees only the second answer.
    if (String(input).endsWith('acceptSeat')) await send(input, init);
    return send(input, init);
  });
  const spaceId = await acceptSeat({}, 'x'.repeat(43));
  sendTwice.mockRestore();
  expect((await spaceIds()).at(-1)).toBe(spaceId);
});

test.each([
  {
    path: 'organizations/create',
    make: (attempts: CreationAttempts, name: string) => createOrganization(attempts, name),
    names: async () => (await rpc('organizations/list')).organizations.map(({ name }) => name),
  },
  {
    path: 'groups/create',
    make: (attempts: CreationAttempts, name: string) =>
      createGroup(rpc, attempts, { ...group, name }),
    names: async () => (await rpc('groups/list')).map(({ name }) => name),
  },
])(
  '$path does not return a record that was created after the first attempt',
  async ({ path, make, names }) => {
    const before = await names();
    const attempts: CreationAttempts = {};
    server.failNext(path, 'cutBefore');
    await expect(make(attempts, 'First')).rejects.toThrow();
    // The fresh object shares nothing with the attempts above, so this call acts like another
    // client.
    await make({}, 'First');
    // The first try never took effect, yet a 'First' now exists that its attempts don't know.
    // Returning that one would be wrong: 'Second' must be made, and both names must end up in the
    // list.
    expect(await make(attempts, 'Second')).toMatchObject({ name: 'Second' });
    expect(await names()).toEqual([...before, 'First', 'Second']);
  },
);

test.each([
  {
    path: 'bots/create',
    act: makeBot,
    createOther: () => server.world.addBot({ ...other, name: 'New bot' }),
  },
  {
    path: 'groups/create',
    act: () => createGroup(rpc, {}, group),
    // Has the requested name but bot-mira in place of bot-juno, so a match by name alone would
    // return the wrong group.
    createOther: () =>
      server.world.addGroup({ ...other, name: group.name, botIds: ['bot-otto', 'bot-mira'] }),
  },
])('$path does not return a record of another device', async ({ path, act, createOther }) => {
  const send = globalThis.fetch;
  const request = jest.spyOn(globalThis, 'fetch').mockImplementation((input, init) => {
    // Adds the other record just as the creation request goes out. It is therefore missing from
    // any list read earlier and looks new afterwards, while the request itself is cut and creates
    // nothing.
    if (String(input).endsWith(path)) createOther();
    return send(input, init);
  });
  server.failNext(path, 'cutBefore');
  await expect(act()).rejects.toThrow();
  request.mockRestore();
});

// The first call loses its answer and the second finds the organization gone, yet both resolve to
// the space to go to. The third shows that a refusal by the server still comes through as an
// error.
test('a deleted organization counts as deleted, whichever client did it', async () => {
  server.failNext('organizations/remove', 'cutAfter');
  expect(await removeOrganization('organization-cafe')).toBe('space-home');
  expect(await removeOrganization('organization-cafe')).toBe('space-home');
  await expect(removeOrganization('organization-ada')).rejects.toThrow('last organization');
  expect(await organizationIds()).toEqual(['organization-ada']);
});
