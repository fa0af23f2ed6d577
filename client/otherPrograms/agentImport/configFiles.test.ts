import { parse } from 'yaml';
import {
  hasAgentImportSecrets,
  prepareAgentImportFiles,
  readAgentImportConfig,
  stripAgentImportSecrets,
} from './configFiles';
import { looksLikeCredential } from './credentialCheck';
import { parseDotEnv } from './dotEnv';
import { mcpServerImportable } from './mcpServers';
import { folderOf, uploadOf } from './testing/importing';

/** Has the format of an API key. Generated, so that secret scanners don't report this file. */
const KEY = `sk-${'marker0123'.repeat(3)}`;

const servers = {
  headers: { url: 'https://a.example/mcp', headers: { Authorization: `Bearer ${KEY}` } },
  env: { command: 'npx', args: ['-y', '@a/b@1.2'], env: { A_TOKEN: KEY }, cwd: `/x/${KEY}` },
  argument: { command: 'npx', args: [KEY] },
  option: { command: 'npx', args: [`--token=${KEY}`] },
  unused: { url: 'https://a.example/mcp', command: 'npx', args: ['--token', KEY] },
  path: { url: `https://a.example/${KEY}/mcp` },
  query: { url: `https://a.example/mcp?key=${KEY}` },
  login: { url: `https://${KEY}@a.example/mcp` },
  nested: { url: 'https://a.example/mcp', auth: { token: KEY }, tls: { key: KEY } },
};
const openClaw = {
  agents: {
    list: [{ id: 'a', workspace: 'C:\\x\\workspace-a\\', model: { primary: 'm', key: KEY } }],
  },
  mcp: { servers },
  models: {
    providers: {
      Claude: { apiKey: { source: 'env', id: 'MY_KEY', value: KEY }, baseUrl: ' ', note: KEY },
      openai: { apiKey: KEY },
      zhipu: { apiKey: KEY },
    },
  },
  env: { GROQ_API_KEY: KEY, OTHER: KEY, vars: { GROQ_BASE_URL: 'https://g.example' } },
  gateway: { token: KEY },
};
const hermes = {
  model: { default: 'm', provider: 'Claude', api_key: KEY, note: KEY },
  providers: { groq: { api_key: `\${SECOND}` }, zhipu: { api_key: KEY } },
  custom_providers: [{ name: 'kimi', base_url: 'https://k.example', api_key: 7 }, { api_key: KEY }],
  mcp_servers: servers,
};
const environment = [
  `# ${KEY}`,
  `export OPENAI_API_KEY = '${KEY}' # mine`,
  'OPENAI_BASE_URL=https://o.example # mine',
  `MY_KEY=${KEY}`,
  `OTHER="${KEY}"`,
  '',
].join('\n');
const credentials = {
  credential_pool: {
    openai: [
      { auth_type: 'api_key', source: 'manual', access_token: KEY, refresh: KEY },
      { auth_type: 'oauth', source: 'manual', access_token: KEY },
    ],
    other: [{ auth_type: 'api_key', source: 'manual', access_token: KEY }],
  },
};
const home = {
  'openclaw.json': JSON.stringify(openClaw),
  '.env': environment,
  'auth.json': JSON.stringify(credentials),
  'config.yaml': JSON.stringify(hermes),
  'SOUL.md': 'Kind',
};
const projectedServers = {
  headers: { url: 'https://a.example/mcp', headers: { Authorization: '' }, env: {} },
  env: { command: 'npx', args: ['-y', '@a/b@1.2'], cwd: true, headers: {}, env: { A_TOKEN: '' } },
  ...Object.fromEntries(
    ['argument', 'option', 'unused', 'path', 'query', 'login'].map((name) => [
      name,
      { skipped: true },
    ]),
  ),
  nested: { url: 'https://a.example/mcp', auth: true, tls: true, headers: {}, env: {} },
};

test('exports no keys by default', async () => {
  const { files } = await uploadOf(folderOf(home));
  const texts = new Map(files.map(({ path, content }) => [path, content]));
  expect([...texts.keys()]).toEqual(['openclaw.json', 'config.yaml', 'SOUL.md']);
  expect(JSON.stringify(files)).not.toContain('marker');
  expect(JSON.parse(texts.get('openclaw.json') ?? '')).toEqual({
    agents: {
      defaults: {},
      entries: {},
      list: [{ id: 'a', workspace: 'workspace-a', model: { primary: 'm' } }],
    },
    mcp: { servers: projectedServers },
  });
  expect(parse(texts.get('config.yaml') ?? '')).toEqual({
    model: { default: 'm', provider: 'Claude' },
    mcp_servers: projectedServers,
  });
});

test('exports only keys of known providers on request', () => {
  const files = prepareAgentImportFiles(new Map(Object.entries(home)), { includeSecrets: true });
  expect([...files.keys()].slice(-2)).toEqual(['.env', 'auth.json']);
  expect(JSON.parse(files.get('openclaw.json') ?? '')).toEqual({
    agents: expect.anything(),
    mcp: { servers: projectedServers },
    models: {
      providers: { Claude: { apiKey: { source: 'env', id: 'MY_KEY' } }, openai: { apiKey: KEY } },
    },
    env: { vars: { GROQ_API_KEY: KEY, GROQ_BASE_URL: 'https://g.example' } },
  });
  expect(parse(files.get('config.yaml') ?? '')).toEqual({
    model: { default: 'm', provider: 'Claude', api_key: KEY },
    providers: { groq: { api_key: `\${SECOND}` } },
    custom_providers: [{ name: 'kimi', base_url: 'https://k.example' }],
    mcp_servers: projectedServers,
  });
  expect(files.get('.env')).toBe(
    `OPENAI_API_KEY='${KEY}'\nOPENAI_BASE_URL=https://o.example\nMY_KEY=${KEY}\n`,
  );
  expect(JSON.parse(files.get('auth.json') ?? '')).toEqual({
    credential_pool: { openai: [{ auth_type: 'api_key', source: 'manual', access_token: KEY }] },
  });
});

test.each([
  ['openclaw.json', '{a: 1, /* b */ }', { a: 1 }],
  ['openclaw.json', '{a: "\u2028"}', { a: ' ' }],
  ['openclaw.json', '[]', undefined],
  ['openclaw.json', '{"a": {"__proto__": 1}}', undefined],
  ['openclaw.json', `{a: ${'['.repeat(31)}${']'.repeat(31)}}`, { a: expect.anything() }],
  ['openclaw.json', `{a: ${'['.repeat(33)}${']'.repeat(33)}}`, undefined],
  ['config.yaml', 'a: yes\nb: !other 1', { a: 'yes', b: '1' }],
  ['config.yaml', 'a: 1\na: 2', undefined],
  ['config.yaml', 'a: &a [*a]', undefined],
  ['config.yaml', `a: &a 1\nb: [${'*a,'.repeat(20)}]`, { a: 1, b: Array(20).fill(1) }],
  ['config.yaml', `a: &a 1\nb: [${'*a,'.repeat(21)}]`, undefined],
])('parses %s %j as %j', (name, text, settings) => {
  const warnings = [jest.spyOn(process, 'emitWarning'), jest.spyOn(console, 'warn')];
  expect(readAgentImportConfig(name, text)).toEqual(settings);
  for (const warning of warnings) expect(warning).not.toHaveBeenCalled();
});

test('parses a config file of the maximum length', () => {
  const line = (index: number) => (index % 20 ? `  setting_${index}: on` : `part_${index}:`);
  const text = Array.from({ length: 4900 }, (_, index) => line(index)).join('\n');
  expect(readAgentImportConfig('config.yaml', text)).toHaveProperty('part_4880.setting_4899', 'on');
});

test.each([
  ['.env', '\n ', false],
  ['auth.json', '{}', true],
  ['openclaw.json', '{env: {vars: {GROQ_API_KEY: ""}}}', true],
  ['openclaw.json', '{models: {providers: {zhipu: {apiKey: 1}}}}', false],
  ['config.yaml', 'model: {provider: claude, api_key: ""}', false],
  ['config.yaml', 'custom_providers: [{name: grok, api_key: a}]', true],
  ['SOUL.md', KEY, false],
])('%s with %j contains keys: %s', (name, text, hasSecrets) => {
  expect(hasAgentImportSecrets(name, text)).toBe(hasSecrets);
});

test.each([
  [{ command: 'uvx', args: ['--from', './a/b', 'tool'] }, true],
  [{ command: '/bin/sh' }, false],
  [{ command: 'npx', args: ['--signal'] }, false],
  [{ command: 'npx', args: '-y' }, false],
  [{ command: 'npx', env: { 'a b': '' } }, false],
  [{ url: 'ftp://a.example' }, false],
  [{ url: 'no address' }, false],
  [{}, false],
])('the server %j can be imported: %s', (server, isImportable) => {
  expect(mcpServerImportable(server)).toBe(isImportable);
});

test('parses .env files like dotenv', () => {
  const text = `A=1\r\n B = "x \\" y" # z\nC='it''s'\nD=a#b #c\n1E=2\nA=3\nF='x' #\u2028'\nEXPORT G=1`;
  expect([...parseDotEnv(text)]).toEqual([
    ['A', '3'],
    ['B', 'x \\" y'],
    ['C', "it''s"],
    ['D', 'a#b'],
    ['F', 'x'],
  ]);
  expect(stripAgentImportSecrets('.env', text)).toBe('');
  expect(stripAgentImportSecrets('openclaw.json', '{')).toBe('');
});

test.each([
  [`sk-${'abcdefghij'.repeat(3)}`, false],
  [`task-${'marker0123'.repeat(3)}`, false],
  [`sk-ant-api03-${'marker0123'.repeat(3)}`, true],
  [`Bearer ${'a1'.repeat(12)}`, false],
  [`bearer  ${'a1b2c3'.repeat(4)}==`, true],
  [`AKIA${'A1'.repeat(8)}`, true],
  [`AKIA${'A1'.repeat(9)}`, false],
  [`${'-'.repeat(5)}BEGIN RSA PRIVATE KEY${'-'.repeat(5)}`, true],
])('%s looks like a credential: %s', (text, isKey) => {
  expect(looksLikeCredential(text)).toBe(isKey);
});
