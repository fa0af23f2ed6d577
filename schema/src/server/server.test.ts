import * as v from 'valibot';
import * as builds from './clientBuilds';
import { desktopSignInQuery, desktopSignInRedirect, readDesktopSignInQuery } from './desktop';
import { NavLinkSchema, parseNavLinks } from './navLinks';
import { serverHeadersFromRows } from './requestHeaders';

test.each([
  ['/apps', true],
  ['/APP/x', true],
  ['/docs/?next=/api', true],
  ['//evil.example', false],
  ['/\\evil.example', false],
  ['/a b', false],
  ['/a\nb', false],
  ['/api', false],
  ['/rpc/x', false],
  ['/docs/../app', false],
  ['/docs/%2e%2e/app/', false],
  ['https://evil.example', false],
  ['docs', false],
])('a link to %s is allowed: %s', (path, allowed) => {
  expect(v.is(NavLinkSchema, { id: 'a', label: 'A', path })).toBe(allowed);
});

test('parses the setting for navigation links', () => {
  const link = { id: 'a', label: ' A ', path: '/a' };
  const read = (value: unknown) => () => parseNavLinks(JSON.stringify(value));
  expect(parseNavLinks(' ')).toEqual([]);
  expect(read([link])()).toEqual([{ id: 'a', label: 'A', path: '/a', trusted: false }]);
  expect(() => parseNavLinks('[')).toThrow('WEMBLET_NAV_LINKS must be a JSON array');
  expect(read({})).toThrow('Invalid WEMBLET_NAV_LINKS: value: ');
  expect(read([link, link])).toThrow('Invalid WEMBLET_NAV_LINKS: value: ');
  expect(read([link, { ...link, id: 'b', path: '/api' }])).toThrow(
    'Invalid WEMBLET_NAV_LINKS: 1.path: ',
  );
  expect(read([{ ...link, extra: 1 }])).toThrow('0.extra: Unknown key');
  expect(read(Array.from({ length: 11 }, (_, id) => ({ ...link, id: `${id}` })))).toThrow('value');
});

test('a client below the minimum build must update', () => {
  const minimum = builds.parseMinimumClientBuilds(' mobile = 20261226002439 ,, ');
  const built = (time: string) =>
    builds.formatClientBuild('mobile', builds.buildIdAt(new Date(time)));
  expect(built('2026-12-26T00:24:39.123Z')).toBe('mobile/20261226002439');
  const asked = [
    built('2026-12-26T00:24:38Z'),
    built('2026-12-26T00:24:39Z'),
    'web/20200101000000',
    'mobile/2020',
    'mobile/20200101000000/x',
    undefined,
  ];
  expect(asked.map((build) => builds.clientUpdateRequired(build, minimum))).toEqual([
    true,
    false,
    false,
    false,
    false,
    false,
  ]);
  for (const entry of ['mobile=1=2', 'ios=20261226002439', 'web=202612260024'])
    expect(() => builds.parseMinimumClientBuilds(` ${entry} `)).toThrow(
      `Invalid WEMBLET_MIN_CLIENT_BUILD entry "${entry}": use web=`,
    );
});

test.each([
  ['http://127.0.0.1:49152/callback', true],
  ['http://127.0.0.1:65535/callback', true],
  ['http://127.0.0.1:49151/callback', false],
  ['http://127.0.0.1:65536/callback', false],
  ['http://localhost:50000/callback', false],
  ['http://127.0.0.1:50000/callback/', false],
  ['http://127.0.0.1:50000@evil.example/callback', false],
])('a desktop sign-in may return to %s: %s', (address, allowed) => {
  expect(desktopSignInRedirect(address) !== null).toBe(allowed);
});

test('the parameters of a desktop sign-in are restored from its query string', () => {
  const request = {
    redirectUri: 'http://127.0.0.1:50000/callback',
    state: 's'.repeat(16),
    challenge: 'c'.repeat(43),
  };
  const query = desktopSignInQuery({ ...request, method: 'sso', newUser: true });
  expect(readDesktopSignInQuery(query)).toEqual({ ...request, method: 'sso', newUser: true });
  expect(readDesktopSignInQuery(desktopSignInQuery({ ...request, method: 'password' }))).toEqual(
    request,
  );
  query.delete('state');
  expect(readDesktopSignInQuery(query)).toBeNull();
});

test('custom headers', () => {
  const row = (name: string, value = 'x') => ({ name, value });
  expect(serverHeadersFromRows([row(' X-Api-Key '), row(' ', '')])).toEqual({ 'X-Api-Key': 'x' });
  for (const rows of [
    [row('x-wemblet-space-id')],
    [row('Origin')],
    [row('Authorization')],
    [row('X-A'), row('x-a')],
    [row('X-A'), row('X-A')],
    [row('X-A', 'a\r\nX-B: c')],
    [row('', ' ')],
    Array.from({ length: 9 }, (_, index) => row(`X-${index}`)),
  ])
    expect(() => serverHeadersFromRows(rows)).toThrow('Invalid custom headers');
});
