/*
 * Checks how apps of the catalog are matched, named and connected. The first tests cover pure
 * lookups by name, slug and account. The tests of the sign-in drive the polling with fake timers
 * and scripted replies, so the number of polls is exact and no real time passes. The last one
 * covers the cards that a new connection updates.
 */
import type { Connection, ConnectionCatalogItem } from '@wemblix/schema/integrations';

import {
  appConnectedInput,
  buildFeaturedConnectorTiles,
  connectCatalogItem,
  connectedAppBlocks,
  featuredConnectorProvidersMatch,
  filterConnectionCatalogItems,
  isCatalogItemConnected,
  matchAppCatalog,
  matchFeaturedConnectorId,
  nextCatalogAccountLabel,
  waitForConnection,
} from '.';

/**
 * The slug is the name in lower case, so the app "Gmail" belongs to the accounts below, whose
 * provider is `gmail`.
 */
const anApp = (name: string, own: Partial<ConnectionCatalogItem> = {}): ConnectionCatalogItem => ({
  connectorId: 'composio',
  slug: name.toLowerCase(),
  name,
  logo: null,
  connected: false,
  noAuth: false,
  ...own,
});
const gmail = anApp('Gmail');
/**
 * The display name doubles as the id, which lets a later test recognize the returned row.
 */
const anAccount = (status: Connection['status'], displayName = 'Gmail'): Connection => ({
  id: displayName,
  connectorId: 'composio',
  provider: 'gmail',
  displayName,
  status,
  capabilities: [],
  createdAt: '',
});

// Case, spaces, underscores and hyphens don't matter, and a text without letters matches nothing.
test.each([
  ['Google Mail', 'gmail'],
  ['GOOGLE_MAIL', 'gmail'],
  ['G-Cal', 'google-calendar'],
  ['', null],
  ['?!', null],
])('%j is the featured app %s', (text, id) => {
  expect(matchFeaturedConnectorId(text)).toBe(id);
});

test('apps match by name, featured ones only with a query', () => {
  // The last app has a slug of its own, but its name still makes it count as a featured one.
  const catalog = [gmail, anApp('Postbox'), anApp('Google Mail', { slug: 'mail2' })];
  const found = (query: string) =>
    filterConnectionCatalogItems(catalog, query).map(({ name }) => name);
  // Without a query, the two featured apps are left out, since they have tiles of their own.
  expect(found('  ')).toEqual(['Postbox']);
  expect(found('GMA')).toEqual(['Gmail']);
  // A part of the connector id, which all apps share.
  expect(found('pos')).toEqual(['Postbox']);
  // The whole connector id finds all three apps, unlike a part of it.
  expect(found('Composio')).toHaveLength(3);

  expect(matchAppCatalog(catalog, ' postbox ')).toBe(catalog[1]);
  // The other name of the featured app leads to the entry with the slug `gmail`, although another
  // entry is literally called "Google Mail".
  expect(matchAppCatalog(catalog, 'googlemail')).toBe(gmail);
  const [tile, calendar] = buildFeaturedConnectorTiles(catalog);
  expect(tile).toMatchObject({ label: 'Gmail', item: gmail, missing: false });
  expect(calendar).toMatchObject({ item: undefined, missing: true });
  // An empty catalog tells nothing about which apps exist, so no tile is marked as missing, unlike
  // the calendar above.
  expect(buildFeaturedConnectorTiles([]).some(({ missing }) => missing)).toBe(false);
  expect(featuredConnectorProvidersMatch('slack', 'notion')).toBe(false);
});

// A pending account already takes its name but doesn't count as connected. A revoked one does
// neither, so the plain name is free again.
test.each([
  [[], 'Gmail', false],
  [[anAccount('connected')], 'Gmail 2', true],
  [[anAccount('pending')], 'Gmail 2', false],
  [[anAccount('connected', 'Gmail 2')], 'Gmail 3', true],
  [[anAccount('revoked')], 'Gmail', false],
])('another account gets a unique name (%#)', (accounts, label, connected) => {
  expect(nextCatalogAccountLabel(accounts, gmail)).toBe(label);
  expect(isCatalogItemConnected(accounts, gmail)).toBe(connected);
});

describe('waiting for a sign-in', () => {
  // `void` keeps the hooks from returning the `jest` object.
  beforeEach(() => void jest.useFakeTimers());
  afterEach(() => void jest.useRealTimers());
  const signal = new AbortController().signal;
  // Gives the answers in order, one for each poll: a status resolves, an object with a code
  // rejects. After the last one, every poll is pending.
  const replies = (...answers: (Connection['status'] | { code: string })[]) => {
    const complete = jest.fn<Promise<Connection>, []>();
    for (const answer of answers)
      if (typeof answer === 'string') complete.mockResolvedValueOnce(anAccount(answer));
      else complete.mockRejectedValueOnce(answer);
    return complete.mockResolvedValue(anAccount('pending'));
  };

  // An `error` status and a timeout are passing troubles, so polling goes on to the fourth call.
  // An unknown or revoked connection ends it after one call, and endless pending stops after the 5
  // attempts.
  test.each([
    ['connected', replies('pending', 'error', { code: 'TIMEOUT' }, 'connected'), 4],
    ['aborted', replies({ code: 'NOT_FOUND' }), 1],
    ['aborted', replies('revoked'), 1],
    ['pending', replies(), 5],
  ])('ends %s (%#)', async (status, complete, calls) => {
    // Not awaited yet, since the pauses between polls end only when the fake clock is advanced
    // below.
    const waiting = waitForConnection('id', complete, { signal, attempts: 5 });
    await jest.advanceTimersByTimeAsync(10_000);
    expect(await waiting).toMatchObject({ status });
    expect(complete).toHaveBeenCalledTimes(calls);
  });

  test('stops at once when aborted, and polls at once when woken', async () => {
    const leaving = new AbortController();
    const complete = replies();
    let wake = () => {};
    const forget = jest.fn();
    // Hands the wake callback to the test and returns the function that unsubscribes it.
    const onWake = (end: () => void) => {
      wake = end;
      return forget;
    };
    const options = { signal: leaving.signal, attempts: 5, onWake };
    const waiting = waitForConnection('id', complete, options);
    // Advancing by 0 lets pending promises settle without time passing, so the first poll is done
    // and the pause has begun before the wake.
    await jest.advanceTimersByTimeAsync(0);
    wake();
    await jest.advanceTimersByTimeAsync(0);
    // The clock hasn't moved, so only the wake can have caused the second poll.
    expect(complete).toHaveBeenCalledTimes(2);
    leaving.abort();
    expect(await waiting).toEqual({ status: 'aborted' });
    // Each of the two pauses must unsubscribe its callback, whether it ended by the wake or by the
    // abort.
    expect(forget).toHaveBeenCalledTimes(2);
    // With a signal that is already aborted, it must end before polling, so the count of calls
    // stays at 2.
    expect(await waitForConnection('id', complete, options)).toEqual({ status: 'aborted' });
    expect(complete).toHaveBeenCalledTimes(2);
  });

  test('an app without a sign-in is connected at once', async () => {
    const begin = async () => ({ connectionId: 'id', authorizationUrl: null });
    const complete = replies('connected');
    const options = { begin, complete, openUrl: jest.fn(), signal };
    const free = anApp('Weather', { noAuth: true });
    // An app with `noAuth` is done after `begin`, so nothing is polled.
    expect(await connectCatalogItem(free, [], options)).toEqual({ status: 'connected' });
    expect(complete).not.toHaveBeenCalled();
    // Gmail needs a sign-in in general, but here `begin` returns no address to open. The
    // connection is completed without the browser, and its account is returned as `row`.
    expect(await connectCatalogItem(gmail, [], options)).toMatchObject({ row: { id: 'Gmail' } });
    expect(options.openUrl).not.toHaveBeenCalled();
  });
});

test('a connected app updates its cards', () => {
  const card = {
    kind: 'app_connect',
    provider: 'googlemail',
    name: 'Gmail',
    description: '',
    logo: null,
    status: 'pending',
  } as const;
  const other = { ...card, provider: 'slack' };
  // The card says `googlemail` and the connection `gmail`, so they must be matched as the same
  // app. The card of another provider stays pending.
  expect(connectedAppBlocks([card, other], 'composio', 'gmail')).toEqual([
    { ...card, status: 'connected' },
    other,
  ]);
  expect(appConnectedInput('bot', 'thread', card, '')).not.toHaveProperty('messageId');
});
