import * as v from 'valibot';
import { OLLAMA_CLOUD_BASE_URL } from '../shared/deploymentValues';
import { issueTexts } from '../shared/fields';
import {
  isOllamaCloudBaseUrl,
  normalizeOpenAiCompatibleBaseUrl,
  openAiCompatibleConnectReady,
  selectCompatibleModelCredential,
} from './compatibleServer';
import { cloudflareModelRouting } from './gateways';
import {
  type ModelCatalogEntry,
  ModelConnectInputSchema,
  type ModelCredential,
  usableModelId,
} from './modelConnection';
import {
  assertHeaderSafeApiKey,
  MODEL_KEY_FORMAT_ERROR,
  ModelHeaderRowsSchema,
  modelHeadersInput,
  parseModelHeaders,
} from './modelKeys';
import { parseModelMaxImagesPerPrompt, parseModelMaxTokens } from './modelLimits';
import {
  backupChoiceKey,
  connectedBackupOptions,
  connectionDisplayName,
  ModelRoleSettingsSchema,
  modelSupportsRole,
  moveBackupChoice,
  withConnectionName,
} from './modelRoles';

const refusals = (schema: v.GenericSchema, input: unknown) =>
  issueTexts(v.safeParse(schema, input).issues ?? []);

test.each([
  [' 4096 ', 4096],
  ['', undefined],
  ['1.5', undefined],
  ['many', undefined],
  [2_147_483_648, undefined],
])('%j reads as %s tokens', (value, tokens) => {
  expect(parseModelMaxTokens(value)).toBe(tokens);
});

test('a model without image support has no image limit', () => {
  expect(parseModelMaxImagesPerPrompt('5')).toBe(5);
  expect(parseModelMaxImagesPerPrompt('5', false)).toBeUndefined();
});

test('the string forms of absent values are not model ids', () => {
  expect([' m ', ' null ', '', 5].map(usableModelId)).toEqual(['m', null, null, null]);
});

const SHORT_KEY = 'apiKey: API key must contain at least 8 characters';
const GATEWAY = 'Cloudflare AI Gateway needs an account ID and a gateway ID.';
test.each([
  [{ provider: 'p', apiKey: ' 12345678 ' }, []],
  [{ provider: 'p', apiKey: ' 1234567 ', maxTokens: null }, [SHORT_KEY]],
  [{ provider: 'p' }, [SHORT_KEY]],
  [{ provider: 'p', maxTokens: null }, []],
  [
    { provider: 'p', maxTokens: 10, contextWindow: 10 },
    ['maxTokens: Maximum output tokens must leave room for input'],
  ],
  [
    { provider: 'openai-compatible', baseUrl: ' ' },
    [
      'baseUrl: Base URL is required for OpenAI-compatible models',
      'modelId: Model id is required for OpenAI-compatible models',
    ],
  ],
  [
    { provider: 'cloudflare-ai-gateway', apiKey: '12345678', accountId: '', gatewayId: 'a b' },
    [`accountId: ${GATEWAY}`, `gatewayId: ${GATEWAY}`],
  ],
  [
    { provider: 'cloudflare-workers-ai', apiKey: '12345678', accountId: ' a ', gatewayId: 'a b' },
    [],
  ],
])('connecting %j', (input, refused) => {
  expect(refusals(ModelConnectInputSchema, input)).toEqual(refused);
});

test('the routing ids depend on the provider', () => {
  const ids = { accountId: ' a ', gatewayId: 'g' };
  expect(cloudflareModelRouting({ provider: 'cloudflare-ai-gateway', ...ids })).toEqual({
    accountId: 'a',
    gatewayId: 'g',
  });
  expect(cloudflareModelRouting({ provider: 'cloudflare-workers-ai', ...ids })).toEqual({
    accountId: 'a',
  });
  expect(cloudflareModelRouting({ provider: 'cloudflare-ai-gateway', accountId: 'a' })).toBe(
    undefined,
  );
  expect(cloudflareModelRouting({ provider: 'other', ...ids })).toBe(undefined);
});

const named = (count: number) => Array.from({ length: count }, (_, index) => `x-${index}`);
test.each([
  [['X-Api-Key', ' x-b\t'], true],
  [named(8), true],
  [named(9), false],
  [[' X-A ', 'x-a'], false],
  [['HOST '], false],
  [['Sec-Fetch-Mode'], false],
  [['x a'], false],
  [['x-a\n'], false],
])('custom headers %j are accepted: %s', (names, accepted) => {
  const map = Object.fromEntries(names.map((name) => [name, 'value']));
  const rows = names.map((name) => ({ name, value: 'value' }));
  expect(v.is(ModelHeaderRowsSchema, rows)).toBe(accepted);
  if (!accepted) {
    expect(() => parseModelHeaders(map)).toThrow(/^Invalid custom headers$/);
    expect(() => modelHeadersInput(rows)).toThrow(/^Invalid custom headers$/);
    return;
  }
  expect(Object.keys(parseModelHeaders(map))).toEqual(names.map((name) => name.trim()));
  expect(modelHeadersInput(rows)).toEqual(parseModelHeaders(map));
});

test.each(['', 'a\tb', 'é', 'a\r\nHost: b'])('the header value %j is rejected', (value) => {
  expect(() => parseModelHeaders({ 'x-a': value })).toThrow('Invalid custom headers');
});

test('a key must not be pasted with other text', () => {
  expect(() => assertHeaderSafeApiKey('')).not.toThrow();
  for (const key of ['my key', 'key\n', 'clé'])
    expect(() => assertHeaderSafeApiKey(key)).toThrow(MODEL_KEY_FORMAT_ERROR);
});

test.each([
  ['http://localhost:8080', 'http://localhost:8080/v1'],
  [' https://a.example:443/x/?q#f ', 'https://a.example/x/v1'],
  ['http://a.example//', 'http://a.example/v1'],
  ['http://a.example/v1/', 'http://a.example/v1'],
  ['http://a.example/v1beta/models', 'http://a.example/v1beta/models'],
  ['http://a.example/V1', 'http://a.example/V1/v1'],
])('the server %s is stored as %s', (typed, stored) => {
  expect(normalizeOpenAiCompatibleBaseUrl(typed)).toBe(stored);
});

test.each([
  ['/v1', 'Base URL must be an absolute HTTP(S) URL'],
  ['localhost:8080', 'Base URL must use http or https'],
  ['http://user:password@a.example', 'Base URL must not contain credentials'],
])('the server %s is refused', (typed, message) => {
  expect(() => normalizeOpenAiCompatibleBaseUrl(typed)).toThrow(message);
});

test('only the hosted service requires a key', () => {
  const hosted = OLLAMA_CLOUD_BASE_URL.replace(/v1$/, '');
  expect(isOllamaCloudBaseUrl(hosted)).toBe(true);
  expect(isOllamaCloudBaseUrl()).toBe(false);
  const ready = (baseUrl: string, apiKey?: string) =>
    openAiCompatibleConnectReady({ baseUrl, modelId: 'm', apiKey });
  expect([ready('http://a.example'), ready(hosted), ready(hosted, 'key')]).toEqual([
    true,
    false,
    true,
  ]);
});

test('a connection without a list of models is used for models that no other has enabled', () => {
  type Served = { defaultModel?: string; enabledModelIds?: string[] };
  const any: Served = { defaultModel: 'a' };
  const listed: Served = { defaultModel: 'a', enabledModelIds: ['b'] };
  const other: Served = { enabledModelIds: ['b', 'c'] };
  expect(selectCompatibleModelCredential(listed, [other], 'b')).toBe(listed);
  expect(selectCompatibleModelCredential(any, [any, other], 'c')).toBe(other);
  expect(selectCompatibleModelCredential(any, [other], 'd')).toBe(any);
  expect(selectCompatibleModelCredential(listed, [other], 'd')).toBe(undefined);
});

test('duplicate fallbacks are rejected', () => {
  const choice = { provider: 'p', modelId: 'm' };
  const backups = [choice, { ...choice, credentialId: 'c' }, choice, choice];
  expect(refusals(ModelRoleSettingsSchema, { primary: null, backups })).toEqual([
    'backups.2: Backup models must be unique',
    'backups.3: Backup models must be unique',
  ]);
});

test('a "decisions" model can only be used for approvals', () => {
  expect(modelSupportsRole({ protocol: 'decisions' }, 'approval')).toBe(true);
  expect(modelSupportsRole({ protocol: 'decisions' }, 'main')).toBe(false);
  expect(modelSupportsRole({ images: false }, 'computer')).toBe(false);
  expect(modelSupportsRole({}, 'computer')).toBe(true);
});

test('both ids of a provider are equivalent', () => {
  expect(backupChoiceKey({ provider: 'azure-openai-responses', modelId: 'm' })).toBe(
    '["azure","m"]',
  );
});

test('a fallback moves within its list', () => {
  const list = ['a', 'b', 'c'];
  expect(moveBackupChoice(list, 0, 2)).toEqual(['c', 'b', 'a']);
  expect(moveBackupChoice(list, 0, -1)).toBe(list);
  expect(moveBackupChoice(list, 2, 1)).toBe(list);
});

test.each([
  ['p', 'Acme'],
  [' Acme ', 'Acme'],
  ['acme work', 'acme work'],
  ['Work', 'Acme (Work)'],
])('a connection labelled %j is shown as %s', (label, shown) => {
  expect(connectionDisplayName({ provider: 'p', label }, 'Acme')).toBe(shown);
});

test('the name of a connection combines provider and label', () => {
  expect(withConnectionName('M', 'Acme')).toBe('M (Acme)');
  expect(withConnectionName('M', 'Acme (EU) (Work)')).toBe('M (Acme (EU), Work)');
});

test('models are listed once for each connection that offers them', () => {
  const model = (provider: string, id: string, more?: Partial<ModelCatalogEntry>) => ({
    provider,
    id,
    label: id.toUpperCase(),
    ...more,
  });
  const connection = (id: string, provider: string, more?: Partial<ModelCredential>) => ({
    id,
    provider,
    label: '',
    hasKey: true,
    isDefault: false,
    ...more,
  });
  const catalog = [
    model('house', 'h1', { managed: true }),
    model('house', 'h2'),
    model('azure', 'a1', { credentialIds: ['c2'] }),
    model('azure', 'a2', { providerName: 'Azure' }),
    model('azure', 'a3', { placeholder: true }),
    model('openai-compatible', 'o1', { providerName: 'Own server' }),
  ];
  const connections = [
    connection('c1', 'azure-openai-responses', { label: 'Work' }),
    connection('c2', 'azure'),
    connection('c3', 'openai-compatible', {
      enabledModelIds: ['o1', ' o1 ', '', 'o2'],
      visionModelIds: ['o2'],
    }),
    connection('c4', 'openai-compatible', { modelId: 'o3' }),
  ];
  const offered = (visionOnly?: boolean) =>
    connectedBackupOptions(catalog, connections, visionOnly).map(
      (option) => `${option.label} ${option.connectionName} ${option.credentialId}`,
    );
  const connected = ['A2 Azure (Work) c1', 'A1 azure c2', 'A2 Azure c2'];
  expect(offered()).toEqual([
    'H1 house undefined',
    ...connected,
    'O1 Own server c3',
    'o2 openai-compatible c3',
    'o3 openai-compatible c4',
  ]);
  expect(offered(true)).toEqual([...connected, 'o2 openai-compatible c3']);
});
