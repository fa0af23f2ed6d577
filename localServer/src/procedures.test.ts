/*
 * Runs the procedures of a local server over its real client, from account settings to long lists.
 * One server and one signed-in client serve all tests, so changes made by one test are still there
 * in the next. Several expected counts include the sample data, and tests often remove what they
 * add. The order of the tests therefore matters, and a new test must leave the counts that later
 * ones expect.
 */
import { type LocalServer, startLocalServer } from '.';
import { signedInClient, type TestClient } from './testClient';

// The client throws on error responses, and the server on violations of the contract.

const OTTO = { botId: 'bot-otto' };
const LAUNCH = { groupId: 'group-launch' };
let server: LocalServer;
let call: TestClient['call'];
// The server must run before a client can sign in to it. Both are made once, not for each test.
beforeAll(async () => {
  server = await startLocalServer();
  ({ call } = await signedInClient(server));
});
afterAll(() => server.stop());

test('account settings are saved', async () => {
  await call('health', undefined);
  expect(await call('preferences/update', { locale: 'de' })).toMatchObject({ locale: 'de' });
  expect(await call('me', undefined)).toMatchObject({ locale: 'de', spaceId: 'space-home' });
  await call('analytics/screen', { screen: 'home', surface: 'android' });
  await call('notifications/registerPush', { token: 'push-token' });
  const deviceId = 'a3bb189e-8bf9-4c4b-9d3e-0a1b2c3d4e5f';
  const expoToken = 'push-token';
  await call('notifications/registerCallPush', { deviceId, platform: 'android', expoToken });
  await call('notifications/unregisterPush', undefined);

  // A null key names no single recipient; the next check expects all three to be refused
  // afterwards.
  await call('aiConsent/revoke', { key: null });
  const { scope, version, recipients } = await call('aiConsent/status', {});
  expect(recipients.map(({ allowed }) => allowed)).toEqual([false, false, false]);
  // Scope and version are passed back as the status call returned them. Allowing one key must
  // leave the other two recipients refused.
  const allowed = await call('aiConsent/allow', { scope, version, keys: [recipients[0]!.key] });
  expect(allowed.recipients.map(({ allowed }) => allowed)).toEqual([true, false, false]);
});

test('the operator console lists tenants and updates support tickets', async () => {
  const { tenants, nextCursor } = await call('operator/tenants', {});
  // The first page holds three of the four tenants and returns a cursor. The second holds the last
  // one and ends with null.
  const rest = await call('operator/tenants', { cursor: nextCursor! });
  expect([...tenants, ...rest.tenants].map(({ name }) => name)).toHaveLength(4);
  expect(rest.nextCursor).toBeNull();
  await call('operator/overview', undefined);

  const [support] = (await call('operator/supports', { status: 'new' })).supports;
  // The request is moved from 'new' to 'done'. No sample request starts as done, so the list below
  // must contain this one alone.
  await call('operator/moveSupport', { id: support!.id, status: 'done' });
  expect((await call('operator/supports', { status: 'done' })).supports).toMatchObject([
    { id: support!.id },
  ]);
});

test('links to a site are trusted until the site is removed', async () => {
  // The full address goes in and the site comes back. The later calls use the returned value, so
  // the test does not depend on its exact form.
  const { site } = await call('trustedLinkSites/trust', { url: 'https://shop.quay.example/a?b' });
  expect(await call('trustedLinkSites/list', undefined)).toEqual(['harbour.example', site]);
  await call('trustedLinkSites/remove', { site });
  expect(await call('trustedLinkSites/list', undefined)).toEqual(['harbour.example']);
});

test('chats are sorted into sections, archived and deleted', async () => {
  // The section starts with the Launch group, and Otto is moved into it below. Removing it must
  // therefore release one bot and one group, not delete them.
  const { id: sectionId } = await call('botSections/create', { ...LAUNCH, name: 'Work' });
  await call('botSections/update', { sectionId, name: 'Fun' });
  await call('bots/update', { ...OTTO, sectionId, pinned: true });
  expect(await call('bots/get', OTTO)).toMatchObject({ sectionId, pinned: true, name: 'Otto' });
  const released = { releasedBots: 1, releasedGroups: 1 };
  expect(await call('botSections/remove', { sectionId })).toMatchObject(released);
  // The two sections that remain come from the sample data.
  expect(await call('botSections/list', undefined)).toHaveLength(2);

  const { id: botId } = await call('bots/create', { name: 'New bot' });
  await call('onboarding/start', { botId });
  await call('onboarding/promptFocus', { botId });
  await call('onboarding/choose', { botId, optionId: 'focus-1' });
  await call('onboarding/dismissFocus', { botId });
  // While the bot is paused, a sent message has to wait. This keeps the run in the state 'queued'
  // until it is checked; resuming comes after the check.
  await call('bots/pause', { botId });
  await call('threads/send', { botId, text: 'Hello' });
  expect(await call('threads/get', { botId })).toMatchObject({ run: { status: 'queued' } });
  await call('bots/resume', { botId });

  // The group joins a new bot and a sample bot, so archiving the new one also touches a member of
  // a group.
  const botIds = [botId, OTTO.botId];
  const { id: groupId } = await call('groups/create', { name: 'Two', botIds });
  await call('groups/update', { groupId, name: 'Both' });
  await call('bots/archive', { botId });
  await call('groups/archive', { groupId });
  expect(await call('bots/list', undefined)).not.toContainEqual(expect.objectContaining({ botId }));
  // One bot was archived above, so the sample data must already hold another. No group is archived
  // there, which is why the next list contains 'Both' alone.
  expect(await call('bots/listArchived', undefined)).toHaveLength(2);
  expect(await call('groups/listArchived', undefined)).toMatchObject([{ name: 'Both' }]);
  await call('bots/restore', { botId });
  await call('groups/restore', { groupId });
  // The group goes before its member. Afterwards the sample group is the only one left, and the
  // chat of the removed bot answers with 404.
  await call('groups/remove', { groupId });
  await call('bots/remove', { botId });
  expect(await call('groups/list', undefined)).toMatchObject([{ name: 'Launch' }]);
  await expect(call('threads/get', { botId })).rejects.toThrow('404');
});

test('a chat is accessible only from its own space', async () => {
  // Sol belongs to the café space. Calls without a third argument use the home space, so the first
  // one finds nothing, while the second names the right space.
  const sol = { botId: 'bot-sol' };
  await expect(call('threads/markRead', sol)).rejects.toThrow('404');
  await call('threads/markUnread', sol, 'space-cafe');
  const { spaces, current } = await call('spaces/list', undefined);
  // Naming another space for one call must not change the current space.
  expect(current.id).toBe('space-home');
  expect(spaces[2]?.bots[0]).toMatchObject({ name: 'Sol', unread: true });
});

test('spaces and organizations are created and deleted, except the last ones', async () => {
  // A new space comes with a leader bot. Its chat is still empty, which the head reports as cursor
  // -1.
  const { id: spaceId, leaderBotId } = await call('spaces/create', { name: 'Garden' });
  expect(await call('threads/head', { botId: leaderBotId }, spaceId)).toMatchObject({ cursor: -1 });
  expect(await call('spaces/remove', { spaceId })).toMatchObject({ activeSpaceId: 'space-home' });
  // After the new space is gone, the home space cannot be deleted and the server answers with 403.
  await expect(call('spaces/remove', { spaceId: 'space-home' })).rejects.toThrow('403');

  const { id: organizationId } = await call('organizations/create', { name: 'New' });
  await call('organizations/rename', { organizationId, name: 'Newer' });
  // The same code is used twice. The first call creates an organization and the second must fail
  // with 409.
  const seat = { code: 'x'.repeat(43) };
  await call('organizations/acceptSeat', seat);
  await expect(call('organizations/acceptSeat', seat)).rejects.toThrow('409');
  await call('organizations/remove', { organizationId });
  const { organizations } = await call('organizations/list', undefined);
  // The created organization is gone again. The two sample organizations have two spaces and one,
  // and the joined one has the default space it was given.
  expect(organizations.map(({ spaceIds }) => spaceIds.length)).toEqual([2, 1, 1]);
  const joined = { organizationId: organizations[2]!.id };
  // Whoever joins by invitation is not a manager, so the refusal comes from the rights check; with
  // three organizations left, the rule about the last one does not apply.
  await expect(call('organizations/remove', joined)).rejects.toThrow('403');
});

test('creating a space with a team is idempotent', async () => {
  const [preset] = await call('spaces/presets', undefined);
  await call('spaces/listTemplates', undefined);
  expect(await call('availability/items', undefined)).toHaveLength(2);
  // The key identifies the request, not the name. Sending the same object again must return the
  // space that was made first.
  const request = {
    name: 'Bakery',
    idempotencyKey: 'a3bb189e-8bf9-4c4b-9d3e-0a1b2c3d4e5f',
    leader: { name: 'Crumb' },
    team: preset!.members,
  };
  const made = await call('spaces/createWithTeam', request);
  // The leader comes first, followed by the members of the preset.
  expect(made.bots.map(({ name }) => name)).toEqual(['Crumb', 'Ivy', 'Theo']);
  expect(await call('spaces/createWithTeam', request)).toMatchObject({ id: made.id });
  // Removes the space so that later tests find the spaces they expect.
  await call('spaces/remove', { spaceId: made.id });
});

test('sending files is idempotent', async () => {
  const contentBase64 = Buffer.from('Twelve chairs').toString('base64');
  // The nonce marks a repeated upload: the second call below must return the id of the first file.
  const file = { name: 'Chairs.txt', mimeType: 'text/plain', contentBase64, clientNonce: 'file' };
  const { id: artifactId } = await call('artifacts/create', { ...OTTO, ...file });
  expect(await call('artifacts/create', { ...OTTO, ...file })).toMatchObject({ id: artifactId });
  const [target] = (await call('threads/get', OTTO)).messages;
  const message = {
    ...OTTO,
    artifactIds: [artifactId],
    replyToMessageId: target?.id,
    clientNonce: 'message',
  };
  // Makes the next send fail for the client, as a lost connection would. The client cannot know
  // whether its message arrived, so it sends the same nonce again.
  server.failNext('threads/send', 'cutAfter');
  await expect(call('threads/send', message)).rejects.toThrow('fetch failed');
  const { seq } = await call('threads/send', message);
  const { messages } = await call('threads/messages', OTTO);
  const sent = messages.filter(({ blocks }) => blocks[0]?.kind === 'file');
  // The list must hold exactly one message with a file, carrying the number that the repeated call
  // returned. A second copy would fail here, because matching an array also compares its length.
  expect(sent).toMatchObject([{ seq, replyPreview: { role: 'user', text: expect.any(String) } }]);

  expect(await call('artifacts/get', { ...OTTO, artifactId })).toMatchObject({ contentBase64 });
  // 'Twelve chairs' has 13 characters of one byte each, so the size is that of the decoded content
  // and not of the longer base64 text.
  expect(await call('artifacts/getById', { artifactId })).toMatchObject({ size: 13 });
  expect(await call('artifacts/listVersions', { familyId: artifactId })).toHaveLength(1);
  await call('artifacts/remove', { artifactId });
  const { items } = await call('artifacts/listSpace', {});
  expect(items.map(({ id }) => id)).not.toContain(artifactId);
  // With the upload removed, the first item is a sample file. Its three versions appear as one
  // item that shows the latest.
  expect(items[0]).toMatchObject({ name: 'Plan for the evening.md', version: 3, versionCount: 3 });
});

test('routines run, and activity and search include the results', async () => {
  const [routine] = await call('routines/list', OTTO);
  const routineId = routine!.id;
  expect(await call('routines/listForMentions', { botIds: [OTTO.botId] })).toHaveLength(1);
  // Holds the bots at 'queued' and returns a function that lets them go on. Without it, the run
  // could finish before the active list is read.
  const open = server.holdBots('queued');
  const { runId } = await call('routines/testRun', { routineId });
  const withRoutine = { ...OTTO, routineIds: [routineId], clientNonce: 'routine' };
  expect(await call('threads/sendWithRoutines', withRoutine)).not.toHaveProperty('send');
  await call('threads/followUp', { ...OTTO, text: 'And the deposit?' });
  const { runs } = await call('runs/list', { filter: 'active' });
  expect(runs).toContainEqual(expect.objectContaining({ runId, trigger: 'routine' }));
  // Stops the chat before the bots are released.
  await call('threads/stop', OTTO);
  open();
  expect((await call('runs/list', { filter: 'recent' })).runs.length).toBeGreaterThan(3);

  // The capitals show that the search ignores case. The hit is in the Launch group, not in the
  // chat used above.
  expect((await call('search/query', { q: 'DEPOSIT' })).hits).toContainEqual(
    expect.objectContaining({ kind: 'message', groupName: 'Launch' }),
  );
  const kinds = async (q: string) =>
    (await call('search/query', { q })).hits.map(({ kind }) => kind);
  // One address is found twice, as the message that contains it and as a link, in this order.
  expect(await kinds('paper.example')).toEqual(['message', 'link']);
  expect(await kinds('unpaid')).toEqual(['routine']);
  const [ticket] = (await call('tickets/list', {})).tickets;
  await call('tickets/move', { id: ticket!.id, status: 'done' });
  await call('agentSkills/list', undefined);
  await call('connections/list', undefined);
  await call('connections/catalog', {});
  await call('creativeWorkflows/list', OTTO);
});

test('received messages are unread until they are marked as read', async () => {
  await call('threads/markRead', OTTO);
  // Remembers the last position that was read. The check after the new messages compares with it.
  const { cursor } = await call('threads/head', OTTO);
  const text = 'Paid!';
  server.receive('bot-otto', { role: 'bot', blocks: [{ kind: 'text', text }] });
  // A plain string stands for a text that the user wrote elsewhere, while the call above gives the
  // role and the blocks itself.
  const { id: messageId } = server.receive('bot-otto', 'A text from another phone');
  expect(await call('bots/get', OTTO)).toMatchObject({ unread: true });
  // The first call returns where the unread messages began, which is the cursor from before they
  // arrived. It also marks them as read, so the second call has no such position and returns null.
  expect(await call('threads/markRead', OTTO)).toMatchObject({ unreadAfterSeq: cursor });
  expect(await call('threads/markRead', OTTO)).toMatchObject({ unreadAfterSeq: null });

  await call('threads/react', { ...OTTO, messageId, reaction: '🎉', clientNonce: 'party' });
  // Clearing removes the run along with the messages, so the chat looks unused.
  await call('threads/clear', OTTO);
  expect(await call('threads/get', OTTO)).toMatchObject({ messages: [], run: null });
});

test('a held response contains the state at the time of the request', async () => {
  const { cursor } = await call('threads/head', OTTO);
  // From here on, answers to this path wait until the returned function is called.
  const release = server.holdAnswers('threads/head');
  // Not awaited on purpose: the answer is held, so waiting here would never end.
  const late = call('threads/head', OTTO);
  // Sending takes a moment, so the loop waits until the server has recorded the request. Each
  // round yields to the event loop; without that, the request could not make progress.
  while (server.requests.at(-1)?.path !== 'threads/head') await new Promise(setImmediate);
  // Another full round trip passes before the message arrives, which gives the held request time
  // to read the old state.
  await call('health', undefined);
  server.receive('bot-otto', 'Later');
  release();
  // The cursor is still the one from before 'Later', although the answer arrives after that
  // message.
  expect(await late).toMatchObject({ cursor });
});

test('hundreds of bots fit into one response', async () => {
  // These bots stay on the server, so a test that counts bots belongs before this one.
  server.addBots(500, 20);
  const { spaces } = await call('spaces/list', undefined);
  // The bots are counted over all spaces. More than 500 means that the added ones arrived together
  // with those from the sample data.
  expect(spaces.flatMap(({ bots }) => bots).length).toBeGreaterThan(500);
});
