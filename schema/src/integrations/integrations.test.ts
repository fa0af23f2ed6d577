/*
 * Runs fixed inputs through the MCP server schema, the OAuth template and relay helpers, and the
 * public address schema. Schema cases mostly go through `refusals`, where an empty list means that
 * the input was accepted. Relay cases share one attempt id and check that what one helper writes,
 * its counterpart reads back. The tests keep no state between them, so their order doesn't matter.
 */
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import { McpServerConfigInput } from './connection';
import {
  mcpOAuthEnvReferences,
  mcpOauthLaunchUrl,
  mcpOauthRefusalCode,
  mcpOauthRelayState,
  parseMcpOAuthAuthorizationParams,
  readMcpOauthRefusal,
  readMcpOauthRelayState,
  resolveMcpOAuthEnv,
  resolveMcpOAuthFileTemplate,
} from './mcpTransport';
import { PublicHttpsUrlSchema } from './plugins';

/**
 * A successful parse has no issues, hence the fallback to an empty list. Each text is the path of
 * the field and the message, with "input" as the path of the value itself.
 */
const refusals = (schema: v.GenericSchema, input: unknown) =>
  issueTexts(v.safeParse(schema, input).issues ?? []);

const ENDPOINT = 'MCP remote endpoint must be an HTTP(S) URL without credentials or a fragment';
/**
 * A valid server. Each case below overrides one field, so a refusal can only come from that field.
 * It also shows that plain HTTP, a host without a dot and an empty header value are accepted.
 */
const remote = {
  transport: 'sse',
  slug: 'tools',
  name: 'Tools',
  endpoint: 'http://mcp-box:8080/mcp',
  headers: { Authorization: '' },
};
const local = { transport: 'stdio', slug: 'tools', name: 'Tools', command: 'tools' };
/**
 * Builds keys from X0 on, which are valid both as header and as variable names. With 33 entries,
 * X0 to X32, only the limit of 32 is exceeded.
 */
const numbered = (count: number) =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`X${index}`, '']));

// The URL parser reports an empty hash for a bare "#", so that address needs its own case.
// "mcp-box" isn't a URL, and the pipe aborts early, so the endpoint message doesn't follow.
test.each([
  [remote, []],
  [{ ...remote, endpoint: 'https://a.example/#' }, [`endpoint: ${ENDPOINT}`]],
  [{ ...remote, endpoint: 'https://a.example/#b' }, [`endpoint: ${ENDPOINT}`]],
  [{ ...remote, endpoint: 'https://user@a.example' }, [`endpoint: ${ENDPOINT}`]],
  [{ ...remote, endpoint: 'ftp://a.example' }, [`endpoint: ${ENDPOINT}`]],
  [{ ...remote, endpoint: 'mcp-box' }, ['endpoint: Invalid value']],
  [{ ...remote, headers: { 'X-A': 'a\r\nX-B: c' } }, ['headers.X-A: Header values are one line']],
  [{ ...remote, headers: { 'X A': '' } }, [expect.stringContaining('headers.X A: ')]],
  [{ ...remote, headers: numbered(33) }, ['headers: At most 32 headers are allowed']],
  [{ ...remote, slug: '-tools' }, [expect.stringContaining('slug: ')]],
  [{ ...remote, slug: 'x'.repeat(65) }, [expect.stringContaining('slug: ')]],
  [
    { ...remote, oauthClient: { clientId: 'c', authorizationParams: '?a=b&state=1' } },
    [
      "oauthClient.authorizationParams: Extra authorization parameters cannot set the OAuth flow's own parameters",
    ],
  ],
  [{ ...local, env: numbered(33) }, ['env: At most 32 environment variables are allowed']],
  [{ ...local, env: { key: '' } }, [expect.stringContaining('env.key: ')]],
  [{ ...local, files: numbered(9) }, ['files: At most 8 credential files are allowed']],
])('an MCP server set up as %j', (input, refused) => {
  expect(refusals(McpServerConfigInput, input)).toEqual(refused);
});

test('a local MCP server has neither arguments nor variables by default', () => {
  expect(v.parse(McpServerConfigInput, local)).toMatchObject({ args: [], env: {}, enabled: true });
});

test.each([
  [' shop.example ', 'https://shop.example'],
  ['https://shop.example/a', 'https://shop.example/a'],
  ['http://shop.example', undefined],
  ['info@shop.example', undefined],
  ['javascript:alert(1)', undefined],
])('the address of a submission typed as %s', (typed, address) => {
  const result = v.safeParse(PublicHttpsUrlSchema, typed);
  if (address) expect(result.output).toBe(address);
  else expect(issueTexts(result.issues ?? [])).toEqual(['input: Use an https:// URL']);
});

test('the length limit of a submitted address includes its prefix', () => {
  // The schema adds the 8 characters of the prefix itself, so 2040 typed characters make an
  // address of 2048.
  const ofLength = (length: number) => 'shop.example/'.padEnd(length - 'https://'.length, 'x');
  expect(v.is(PublicHttpsUrlSchema, ofLength(2048))).toBe(true);
  expect(v.is(PublicHttpsUrlSchema, ofLength(2049))).toBe(false);
});

// Names are trimmed and collected in a set, so both spellings of access_token count once. An empty
// name is reported as unknown, while "{{other}}" is no OAuth template at all.
test('finds OAuth values in a template', () => {
  expect(
    mcpOAuthEnvReferences(
      '{{oauth.access_token}} {{ oauth. access_token }} {{oauth.x}} {{oauth.}} {{other}}',
    ),
  ).toEqual({ fields: ['access_token'], unknown: ['x', ''] });
});

test('variables contain unescaped OAuth values, and errors name missing ones', () => {
  // "$&" and "$'" have a special meaning in a replacement string. They stay literal because the
  // value is returned from a replacer function.
  const values = { access_token: "$& $'", refresh_token: '', x: 'x' };
  expect(resolveMcpOAuthEnv({ A: '<{{ oauth.access_token }}>', B: '{{x}}' }, values)).toEqual({
    A: "<$& $'>",
    B: '{{x}}',
  });
  // An empty value counts as missing. "x" has a value but is no OAuth field, and "constructor"
  // must not be found on the object's prototype.
  for (const name of ['refresh_token', 'x', 'constructor'])
    expect(() => resolveMcpOAuthEnv({ KEY: `{{oauth.${name}}}` }, values)).toThrow(
      `MCP OAuth value oauth.${name} is not available for KEY`,
    );
});

test('values in a JSON credential file are escaped', () => {
  // A file counts as JSON if it parses with each template replaced by 0. `{"a": "0"}` does, `a =
  // 0` doesn't, so the second file gets the raw value.
  const fill = (file: string) => resolveMcpOAuthFileTemplate(file, { access_token: 'a"\n' }, 'F');
  expect(fill('{"a": "{{oauth.access_token}}"}')).toBe('{"a": "a\\"\\n"}');
  expect(fill('a = {{oauth.access_token}}')).toBe('a = a"\n');
});

test('a long file with incomplete templates is parsed quickly', () => {
  const start = performance.now();
  // Both inputs are 65,536 characters long, the maximum for a credential file, and never close a
  // template.
  for (const file of [`{{oauth.${' '.repeat(65_528)}`, '{{oauth.'.repeat(8192)])
    expect(mcpOAuthEnvReferences(file)).toEqual({ fields: [], unknown: [] });
  expect(performance.now() - start).toBeLessThan(3000);
});

test("extra authorization parameters can't override those of the sign-in", () => {
  expect(parseMcpOAuthAuthorizationParams(' ?a=1&a=b+c%26&d ')).toEqual({ a: 'b c&', d: '' });
  expect(() => parseMcpOAuthAuthorizationParams('a=1&resource=x&state=y')).toThrow(
    'resource is set by the OAuth flow and cannot be an extra parameter',
  );
});

const ATTEMPT = '0b9f3c52-9d0e-4f43-8f0a-0123456789ab';

test('a relay state contains the attempt and its port', () => {
  const state = mcpOauthRelayState(ATTEMPT, 49_152);
  expect(readMcpOauthRelayState(state)).toEqual({ id: ATTEMPT, port: 49_152 });
  // "49152.1" splits into a third part. "49152\n" would convert to a valid number, so only the
  // digit pattern refuses it.
  for (const bad of ['9999', '49151', '65536', '49152.1', '49152\n', '0x0c0'])
    expect(readMcpOauthRelayState(`${ATTEMPT}.${bad}`)).toBeNull();
  expect(() => mcpOauthRelayState(ATTEMPT.toUpperCase(), 49_152)).toThrow(
    new RangeError('An attempt id is a lowercase UUID'),
  );
  for (const port of [49_151, 65_536, 50_000.5])
    expect(() => mcpOauthRelayState(ATTEMPT, port)).toThrow(
      new RangeError('The loopback port is outside the allowed range'),
    );
});

test('a relayed sign-in starts at the origin of the server and requires https', () => {
  const state = `${ATTEMPT}.50000`;
  expect(mcpOauthLaunchUrl('https://a.example/x?y#z', state)).toBe(
    `https://a.example/api/v1/mcp/oauth/launch?redirect_uri=http%3A%2F%2F127.0.0.1%3A50000%2Fcallback&state=${state}`,
  );
  expect(mcpOauthLaunchUrl('http://a.example', state)).toBeNull();
  // A state without a port is unreadable, which gives null as well.
  expect(mcpOauthLaunchUrl('https://a.example', ATTEMPT)).toBeNull();
});

test('a rejected sign-in is encoded as an authorization code', () => {
  expect(readMcpOauthRefusal(mcpOauthRefusalCode('access_denied'))).toBe('access_denied');
  // A missing reason, one with a space and one above 64 characters all become "unknown", so the
  // code stays readable.
  for (const reason of [undefined, 'a b', 'x'.repeat(65)])
    expect(mcpOauthRefusalCode(reason)).toBe('wemblet-refused.unknown');
  expect(readMcpOauthRefusal('access_denied')).toBeNull();
});
