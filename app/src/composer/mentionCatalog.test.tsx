/*
 * Checks when the catalog of mentionable routines and connectors is loaded, kept and reloaded. The
 * mocked `rpc` logs its calls in `requests` and throws for the one named in `failing`. The tests
 * render the hook, simulate typing "@" with `typeAt`, and compare the result as one line of text
 * from `shown`. Hiding the screen, changing the roster and switching the space are done by
 * rendering again.
 */
import { act, renderHook } from '@testing-library/react-native';

import { rpc } from '../server/procedureCall';
import { selectSpace } from '../session/spaceSelection';
import { useThreadMentionCatalog } from './mentionCatalog';

jest.mock('../server/procedureCall');

const bots = ['ana', 'otto'].map((id) => ({ id, name: id.toUpperCase() }));
const connections = [{ id: 'c1', provider: 'mail', displayName: 'Mail', status: 'connected' }];
const app = { connectorId: 'hub', slug: 'notes', name: 'Notes', connected: false, noAuth: false };

let failing = '';
const requests: string[] = [];
(rpc as jest.Mock).mockImplementation(async (procedure: string, { botId } = {}) => {
  const call = botId ? `${procedure} ${botId}` : procedure;
  // Logged before the possible error, so failed calls count too.
  requests.push(call);
  if (call === failing) throw new Error('down');
  if (botId) return [{ id: `daily-${botId}`, name: 'Daily' }];
  // Returns a copy, so adding a connection later doesn't change a list that was already loaded.
  return procedure === 'connections/list' ? [...connections] : [app];
});

const open = (roster = bots) =>
  renderHook(
    ({ roster, isVisible = true }: { roster: typeof bots; isVisible?: boolean }) =>
      useThreadMentionCatalog('bot:ana', roster, isVisible),
    { initialProps: { roster } },
  );
type Opened = Awaited<ReturnType<typeof open>>['result'];
/**
 * The async `act` lets the requests finish and the hook render their results.
 */
const typeAt = (result: Opened) => act(async () => result.current.onMentionRequested());
const shown = ({ current }: Opened) =>
  [
    ...current.routines.map(({ id, botName }) => `${id} of ${botName}`),
    ...current.connectors.map(({ name }) => name),
  ].join(', ');

const ALL = 'daily-ana of ANA, daily-otto of OTTO, Mail, Notes';

beforeEach(() => {
  failing = '';
  requests.length = 0;
});

test('loads everything once, at the first "@"', async () => {
  const { result } = await open();
  expect(requests).toEqual([]);
  await typeAt(result);
  expect(shown(result)).toBe(ALL);
  // One request for the routines of each of the two bots, one for the connections and one for the
  // catalog.
  expect(requests).toHaveLength(4);
  await typeAt(result);
  expect(requests).toHaveLength(4);
});

test('starts loading as soon as the bots are available', async () => {
  const { result, rerender } = await open([]);
  await typeAt(result);
  expect(requests).toEqual([]);
  // The earlier "@" is remembered, so no second one is needed once there are bots.
  await rerender({ roster: bots });
  expect(shown(result)).toBe(ALL);
});

test.each([
  ['routines/list ana', 'daily-otto of OTTO, Mail, Notes'],
  ['connections/catalog', 'daily-ana of ANA, daily-otto of OTTO, Mail'],
])('if %s fails, shows the rest and retries at the next "@"', async (call, rest) => {
  const { result } = await open();
  failing = call;
  await typeAt(result);
  expect(shown(result)).toBe(rest);
  failing = '';
  await typeAt(result);
  expect(shown(result)).toBe(ALL);
});

test('reloads the lists after each return, and keeps the old ones until then', async () => {
  const { result, rerender } = await open();
  await typeAt(result);
  await rerender({ roster: bots, isVisible: false });
  // Leaving out `isVisible` makes it true again, which is the return to the screen.
  await rerender({ roster: bots });
  connections.push({ ...connections[0]!, id: 'c2', provider: 'agenda', displayName: 'Agenda' });
  failing = 'routines/list ana';
  expect(shown(result)).toBe(ALL);
  await typeAt(result);
  // The failed request keeps ANA's old routine, while the new connection appears from the list
  // that did load.
  expect(shown(result)).toBe('daily-ana of ANA, daily-otto of OTTO, Mail, Agenda, Notes');
  // Four requests from the first "@" and four from the one after the return, including the failed
  // one.
  expect(requests).toHaveLength(8);
  // The array is shared by the tests, so the next one needs it restored.
  connections.pop();
});

test('reloads the lists for another space', async () => {
  const { result, rerender } = await open();
  await typeAt(result);
  await selectSpace('other');
  await rerender({ roster: bots });
  // Unlike after a return, the old lists disappear at once, before the next "@", because they
  // belong to the other space.
  expect(shown(result)).toBe('');
  await typeAt(result);
  expect(shown(result)).toBe(ALL);
});
