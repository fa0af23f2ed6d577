/*
 * Tests forced reads, session and space scoping, and the trusted sites list against the real query
 * cache, with `rpc` mocked in place of the server. Most tests share the module's one
 * `queryClient`, which is emptied after each of them, while session changes made through the token
 * functions carry over. A query's key is fixed when it is built, so building it before or after a
 * session change matters.
 */
import { QueryClient, QueryObserver } from '@tanstack/react-query';

import {
  clearSessionToken,
  currentSessionGeneration,
  rotateSessionTokenIfCurrent,
  saveSessionToken,
} from '../session/sessionToken';
import { rpc } from './procedureCall';
import {
  accountRpcQuery,
  fetchFresh,
  queryClient,
  removeSpaceQueries,
  rpcQuery,
} from './queryCache';
import { removeTrustedLinkSite, trustedLinkSitesRead, trustLinkSite } from './trustedSites';

jest.mock('./procedureCall');
const call = jest.mocked(rpc);
afterEach(() => {
  call.mockReset();
  queryClient.clear();
});

test('a forced read replaces the pending ones, and all callers get the new data', async () => {
  // With cached data, a canceled read resolves to the old value; without it, the read rejects with
  // `CancelledError`. `fetchFresh` handles these on separate paths, so both are run.
  for (const cached of [undefined, 'cached']) {
    const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
    const queryKey = ['key'];
    if (cached) client.setQueryData(queryKey, cached);
    let count = 0;
    const answers: ((text: string) => void)[] = [];
    const queryFn = () => new Promise<string>((resolve) => answers.push(resolve));
    const reads: Promise<string>[] = [];
    while (reads.length < 3) {
      reads.push(fetchFresh(client, { queryKey, queryFn }));
      // Lets this read start its request, so that the next one has a pending request to replace.
      await new Promise(setImmediate);
    }
    // The replaced requests are answered too, and first: "answer 1" and "answer 2" must reach no
    // caller.
    for (const answer of answers) answer(`answer ${++count}`);
    expect(await Promise.all(reads)).toEqual(Array(3).fill('answer 3'));
    client.clear();
  }
});

test('a forced read sends a request even if the clock was set back', async () => {
  let answers = 0;
  const query = { queryKey: ['key'], queryFn: async () => ++answers };
  await fetchFresh(queryClient, query);
  // Taken before the spy is installed; calling `Date.now` inside the mock would recurse endlessly.
  const { now } = Date;
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() - 3_600_000);
  // The cached answer now seems to come from an hour ahead, so a stale time of zero would still
  // count it as fresh and return 1.
  expect(await fetchFresh(queryClient, query)).toBe(2);
  clock.mockRestore();
});

test('a query of an old session sends no request', async () => {
  const old = [rpcQuery('bots/list'), accountRpcQuery('bots/list')];
  await clearSessionToken();
  for (const query of old)
    await expect(queryClient.fetchQuery(query)).rejects.toThrow('Something went wrong');
  expect(call).not.toHaveBeenCalled();
});

test('a query that starts during a token change uses the new token', async () => {
  call.mockResolvedValue([]);
  await saveSessionToken('old');
  // Not awaited yet, so that the query starts while the token is being replaced.
  const rotation = rotateSessionTokenIfCurrent(currentSessionGeneration(), 'old', 'new');
  await queryClient.fetchQuery(accountRpcQuery('spaces/list'));
  expect(call).toHaveBeenCalledWith('spaces/list', undefined, {
    signal: expect.anything(),
    requestContext: expect.objectContaining({
      headers: expect.objectContaining({ authorization: 'Bearer new' }),
    }),
  });
  await rotation;
});

test('removes only the queries of the given space that no screen shows', () => {
  const reads = [
    rpcQuery('bots/list', undefined, 's1'),
    rpcQuery('bots/list', undefined, 's2'),
    accountRpcQuery('bots/list'),
    rpcQuery('groups/list', undefined, 's1'),
  ];
  for (const { queryKey } of reads) queryClient.setQueryData(queryKey, []);
  const shown = new QueryObserver(queryClient, {
    queryKey: reads[3]?.queryKey ?? [],
    enabled: false,
  });
  // Subscribing makes the fourth query count as shown, and `enabled: false` keeps the observer
  // from fetching.
  const unsubscribe = shown.subscribe(() => {});
  removeSpaceQueries(['s1']);
  unsubscribe();
  expect(reads.map(({ queryKey }) => queryClient.getQueryData(queryKey))).toEqual([
    undefined,
    [],
    [],
    [],
  ]);
});

test('adds and removes trusted sites, and loads the list if needed', async () => {
  const { queryKey } = trustedLinkSitesRead();
  const sites = () => queryClient.getQueryData(queryKey);
  call.mockImplementation(async (procedure) =>
    procedure === 'trustedLinkSites/trust' ? { site: 'b.example' } : ['a.example', 'b.example'],
  );
  await trustLinkSite('https://www.b.example/page');
  // The list wasn't cached, so at first it holds just the new site; the full list arrives during
  // the wait below.
  expect(sites()).toEqual(['b.example']);
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(sites()).toEqual(['a.example', 'b.example']);
  await trustLinkSite('https://b.example');
  expect(sites()).toEqual(['a.example', 'b.example']);

  await removeTrustedLinkSite('a.example');
  expect(call).toHaveBeenLastCalledWith('trustedLinkSites/remove', { site: 'a.example' });
  expect(sites()).toEqual(['b.example']);
});
