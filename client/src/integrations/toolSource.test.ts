/*
 * Checks how one form becomes a request for a tool source or for an MCP server, and when it is
 * refused beforehand. The forms have padded or left-over values, so that the expected requests
 * also prove the trimming and the choice of credentials.
 */
import { TREG_MCP_URL } from '@wemblix/schema/shared';
import {
  emptyToolSourceForm,
  isOwnMcpServer,
  mcpServerInput,
  type ToolSourceForm,
  toolSourceInput,
  toolSourceProblem,
} from './toolSource';

/**
 * Starts with the defaults of the kind, so an executor has bearer auth unless a test overrides it.
 * The spaces around the endpoint must be gone in each request.
 */
const aForm = (own: Partial<ToolSourceForm> = {}): ToolSourceForm => ({
  ...emptyToolSourceForm(own.kind ?? 'mcp'),
  endpoint: ' https://tools.example/mcp ',
  ...own,
});

test.each([
  [
    { kind: 'mcp', auth: 'bearer', credential: ' key ' },
    { preset: 'custom', auth: 'bearer' },
  ],
  [
    { kind: 'mcp', auth: 'none', credential: 'left over' },
    { preset: 'custom', auth: 'none' },
  ],
  [
    { kind: 'executor', credential: 'key' },
    { preset: 'custom', auth: 'bearer' },
  ],
  [
    { kind: 'api', auth: 'bearer' },
    { openApi: true, auth: 'bearer' },
  ],
  [{ kind: 'graphql' }, { auth: 'none' }],
] as const)('a source %j is configured as %j', (own, { auth, ...config }) => {
  const input = toolSourceInput(aForm(own));
  expect(input.config).toEqual({ ...config, auth: { type: auth } });
  // A key that is left over under auth "none" must not be sent, and bearer auth without a key must
  // not add an empty field.
  const hasKey = auth !== 'none' && 'credential' in own;
  expect(input).toEqual(hasKey ? expect.objectContaining({ credential: 'key' }) : input);
  expect('credential' in input).toBe(hasKey);
});

test('a source without a name is named after its kind', () => {
  // The name is a space, which counts as missing after trimming.
  const named = (kind: ToolSourceForm['kind']) => toolSourceInput(aForm({ kind, name: ' ' })).name;
  expect((['mcp', 'api', 'graphql', 'executor', 'treg'] as const).map(named)).toEqual([
    ...['Custom connector', 'Custom connector', 'GraphQL', 'Executor', 'Treg'],
  ]);
  expect(toolSourceInput(emptyToolSourceForm('treg')).source).toBe(TREG_MCP_URL);
});

test('an MCP server of its own is needed for OAuth and for single bots', () => {
  expect(isOwnMcpServer(aForm())).toBe(false);
  expect(isOwnMcpServer(aForm(), 'bot-otto')).toBe(true);
  // A bot alone isn't enough: the kind must be "mcp" too.
  expect(isOwnMcpServer(aForm({ kind: 'api' }), 'bot-otto')).toBe(false);
  expect(isOwnMcpServer(aForm({ auth: 'oauth' }))).toBe(true);

  // The blank header name makes mcpServerInput fall back to "Authorization".
  const key = { auth: 'header', credential: 'key', headerName: ' ' } as const;
  const server = { name: 'Custom connector', endpoint: 'https://tools.example/mcp' };
  expect(mcpServerInput(aForm(key), 'a', 'bot-otto')).toEqual({
    slug: 'a',
    transport: 'streamable_http',
    ...server,
    headers: { Authorization: 'key' },
    botId: 'bot-otto',
  });
  // OAuth ignores the left-over key, so neither a secret nor headers are expected.
  expect(mcpServerInput(aForm({ auth: 'oauth', credential: 'left over' }), 'a')).toEqual({
    slug: 'a',
    transport: 'streamable_http',
    ...server,
  });
});

const key = { auth: 'header', credential: 'key' } as const;
// "tools" and "X Key" pass without a bot, since the schemas are applied just to servers of their
// own. A blank endpoint is refused in either case.
test.each([
  [{ endpoint: ' ' }, undefined, 'Use an http or https URL'],
  [{ endpoint: 'tools' }, undefined, undefined],
  [{ endpoint: 'tools' }, 'bot-otto', 'Use an http or https URL'],
  [{ ...key, headerName: 'X Key' }, undefined, undefined],
  [{ ...key, headerName: 'X Key' }, 'bot-otto', 'Invalid custom headers'],
  [{ ...key, headerName: 'X-Key' }, 'bot-otto', undefined],
])('the source %j for the bot %s is refused with "%s"', (own, botId, problem) => {
  expect(toolSourceProblem(aForm(own), botId)).toBe(problem);
});
