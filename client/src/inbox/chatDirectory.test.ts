/*
 * Checks how the chat directory merges responses that arrive late, out of order or incomplete. A
 * mark from directory.now() is taken when a request is sent and handed over with its response, so
 * the directory can tell whether its own data is newer. The tests feed it lists, single chats and
 * replies to procedures, then read the result through spaces(). The order of the now() calls is
 * what each scenario depends on.
 */
import { t } from '@wemblix/i18n';
import { aBot, aGroup, aSpace } from '../testing';
import { createChatDirectory, homeInboxItems, type InboxSpace, inboxItemKey, takeReply } from '.';

const mira = aBot();
const nova = aBot({ id: 'bot-nova', name: 'Nova', spaceId: 'space-studio' });
const home = aSpace({ bots: [mira], groups: [] });
const studio = (...bots: InboxSpace['bots']) =>
  aSpace({ id: 'space-studio', isDefault: false, bots: [...bots], groups: [] });
/**
 * The current space is home with Mira, even when the list of spaces is empty. The cast allows a
 * partial navigation object.
 */
const navigation = (...spaces: InboxSpace[]) =>
  ({ current: { ...home, bots: [mira], groups: [] }, spaces }) as never;

const directoryOf = (...spaces: InboxSpace[]) => {
  const onChange = jest.fn();
  const directory = createChatDirectory(onChange);
  directory.takeSpaces(navigation(...spaces), directory.now());
  return { directory, onChange };
};
/**
 * Flattens the spaces in order, with bots before groups, so one list shows both content and
 * position.
 */
const names = ({ directory }: Pick<ReturnType<typeof directoryOf>, 'directory'>) =>
  directory.spaces().flatMap(({ bots, groups }) => [...bots, ...groups].map(({ name }) => name));

test('a response doesn’t overwrite later changes and requests', () => {
  const held = directoryOf(home, studio(nova));
  const { directory } = held;
  const [early, late] = [directory.now(), directory.now()];
  // The later request is answered first, so the answer to the earlier one must not bring back its
  // older name.
  directory.takeBots('space-studio', [{ ...nova, name: 'Nova 2' }], late);
  directory.takeBots('space-studio', [{ ...nova, name: 'Nova 1' }], early);
  expect(names(held)).toEqual(['Mira', 'Nova 2']);

  // Taken before the two local changes, so the response below can't know about them: Mira stays
  // removed and Launch stays listed. Nova's name does change, because this mark is newer than the
  // one of Nova 2.
  const asked = directory.now();
  directory.removeChat(mira.id);
  directory.putChat({ kind: 'group', group: aGroup({ name: 'Launch', spaceId: 'space-studio' }) });
  directory.takeSpaces(navigation(home, studio(nova)), asked);
  expect(names(held)).toEqual(['Nova', 'Launch']);
  // A list requested after the changes is authoritative, so Mira returns and Launch goes.
  directory.takeSpaces(navigation(home, studio(nova)), directory.now());
  expect(names(held)).toEqual(['Mira', 'Nova']);
});

test('fields that changed after a request keep their value, and the response updates the others', () => {
  const { directory } = directoryOf(home);
  const shown = () => directory.spaces()[0]?.bots[0];
  const asked = directory.now();
  const input = { botId: mira.id };
  takeReply(directory, 'threads/markRead', { input, reply: { ok: true }, spaceId: null, asked });
  const answered = { ...mira, unread: true, preview: 'Done' };
  // The list was requested before the chat was marked as read. Its unread flag is therefore
  // outdated, but its preview is still news.
  directory.takeBots(home.id, [answered], asked);
  expect(shown()).toMatchObject({ unread: false, preview: 'Done' });
  directory.takeBots(home.id, [answered], directory.now());
  expect(shown()).toMatchObject({ unread: true });
});

test('fields that a full record omits are removed', () => {
  const { directory } = directoryOf(home);
  // Leaves out the role. A chat passed to putChat is a full record, so a missing field means that
  // it was cleared.
  const { role: _, ...bot } = mira;
  directory.putChat({ kind: 'bot', bot: { ...mira, role: 'Cook' } });
  directory.putChat({ kind: 'bot', bot });
  expect(directory.spaces()[0]?.bots[0]?.role).toBeUndefined();
});

test('a deleted chat doesn’t reappear with a stale response', () => {
  const held = directoryOf(home, studio(nova));
  const { directory } = held;
  const old = directory.now();
  // The newer empty list deletes Nova. Neither the older list of spaces nor the older change may
  // restore it.
  directory.takeBots('space-studio', [], directory.now());
  directory.takeSpaces(navigation(home, studio(nova)), old);
  directory.putChanged({ kind: 'bot', bot: nova }, old);
  expect(names(held)).toEqual(['Mira']);
  directory.removeSpace('space-studio');
  // The same holds for a whole space: the old response still lists it after its removal.
  directory.takeSpaces(navigation(home, studio(nova)), old);
  expect(directory.spaces()).toHaveLength(1);
});

test('equal data keeps the same objects, and a list of outlines keeps the details', () => {
  const { directory, onChange } = directoryOf(home, studio(nova));
  directory.takeBots('space-studio', [aBot({ ...nova, threadId: 'thread-nova' })], directory.now());
  const before = directory.spaces();
  onChange.mockClear();
  // The list of spaces carries outlines, so here a missing threadId means unknown, not cleared.
  const { threadId: _, ...outline } = nova;
  directory.takeSpaces(navigation(home, studio(outline)), directory.now());
  // Identity matters, not just equality: unchanged data must neither create new objects nor call
  // onChange.
  expect(directory.spaces()).toBe(before);
  expect(onChange).not.toHaveBeenCalled();
  expect(before[1]?.bots[0]?.threadId).toBe('thread-nova');
});

test('restored data doesn’t overwrite data of the server', () => {
  const directory = createChatDirectory(() => {});
  directory.removeChat(mira.id);
  directory.takeBots('space-studio', [{ ...nova, name: 'Nova 2' }], directory.now());
  // Restored data fills gaps. The removed Mira stays away and the name from the server wins, while
  // the group, which nothing has touched yet, is added.
  directory.restore([home, { ...studio(nova), groups: [aGroup({ name: 'Launch' })] }]);
  expect(names({ directory })).toEqual(['Nova 2', 'Launch']);
});

test('without a list of spaces, there is only the current one', () => {
  const { directory } = directoryOf();
  expect(directory.spaces()).toMatchObject([{ id: home.id, name: 'Personal', bots: [mira] }]);
});

test('a chat that arrives before a list that was requested earlier is kept', () => {
  const directory = createChatDirectory(() => {});
  const asked = directory.now();
  directory.putChat({ kind: 'bot', bot: { ...nova, name: 'Nova 2' } });
  // The space of the chat isn't known yet, so nothing is shown; the chat waits for the list and
  // then keeps its newer name.
  expect(directory.spaces()).toEqual([]);
  directory.takeSpaces(navigation(home, studio(nova)), asked);
  expect(names({ directory })).toEqual(['Mira', 'Nova 2']);
});

test('an incomplete space doesn’t hide the others', () => {
  // Has neither bots nor groups, which the type doesn't allow; hence the cast below.
  const { id, name } = aSpace({ id: 'space-odd', name: 'Odd' });
  const { directory } = directoryOf({ id, name } as InboxSpace, home);
  const options = { collapsed: new Set<string>(), t };
  const items = homeInboxItems(directory.spaces(), options);
  expect(items.map(inboxItemKey)).toEqual(['heading-space-odd', 'heading-space-home', mira.id]);
});

test('chats of an unlisted space are cached, and shown once it is listed', () => {
  const { directory } = directoryOf();
  directory.takeBots('space-studio', [nova], directory.now());
  // Only the current space is shown, but the bots can already be looked up by the id of their
  // space.
  expect(directory.spaces()).toHaveLength(1);
  expect(directory.space('space-studio')?.bots).toEqual([nova]);
  directory.takeSpaces(navigation(home, studio(nova)), directory.now());
  expect(directory.spaces()[1]?.bots).toEqual([nova]);
});

// Two of the procedures reply with just ok, so the change has to follow from the procedure and its
// input; bots/update returns the bot itself.
test.each([
  ['bots/pause', { botId: mira.id }, { ok: true }, { pausedAt: expect.any(String) }],
  ['bots/update', { botId: mira.id, name: 'Mia' }, { ...mira, name: 'Mia' }, { name: 'Mia' }],
  ['threads/markUnread', { botId: mira.id }, { ok: true }, { unread: true }],
] as const)('the response to %s updates the directory', (procedure, input, reply, shown) => {
  const { directory } = directoryOf(home);
  takeReply(directory, procedure, { input, reply, spaceId: null, asked: directory.now() } as never);
  expect(directory.spaces()[0]?.bots[0]).toMatchObject(shown);
});
