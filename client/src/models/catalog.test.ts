/*
 * Checks how option keys, typed names, catalog entries and saved connections become the model
 * choices that a user sees, and which connection then runs a chosen model. Small builders fill in
 * the required fields, so a case states just what matters to it. Names are resolved against one
 * catalog and connections are listed against another. The order of the results is part of what is
 * expected, because defaults, preferences and first matches decide it.
 */
import type { ModelCatalogEntry, ModelCredential } from '@wemblix/schema/models';
import {
  chatModelChoices,
  clampCatalogThinkingLevel,
  connectedModelChoices,
  connectionsForModel,
  credentialForModel,
  groupModelChoices,
  parseModelOptionKey,
  pickCatalogModelId,
  platformMediaLabel,
  popularModelProvidersFirst,
  resolveSelectableModelId,
} from '.';

const model = (provider: string, id: string, own: Partial<ModelCatalogEntry> = {}) => ({
  provider,
  id,
  label: id.toUpperCase(),
  ...own,
});
const connection = (id: string, own: Partial<ModelCredential> = {}): ModelCredential => ({
  id,
  provider: 'anthropic',
  label: `Label of ${id}`,
  hasKey: true,
  isDefault: false,
  ...own,
});
const keys = (choices: readonly { key: string }[]) => choices.map(({ key }) => key);

test.each([
  ['openai::', { provider: 'openai', modelId: '' }],
  ['a::b::c', { provider: 'a', modelId: 'b::c' }],
  ['azure-openai-responses::m', { provider: 'azure', modelId: 'm' }],
  ['::x', null],
  ['gpt', null],
])('the option key %s', (key, parsed) => expect(parseModelOptionKey(key)).toEqual(parsed));

/**
 * 'gpt.5' and 'gpt_5' differ only in punctuation, so 'GPT 5' fits both of them. The placeholder
 * isn't matched even by its exact label 'OLD'.
 */
const NAMED = [
  model('deepseek', 'deepseek-v4-pro'),
  model('openai', 'gpt-4', { label: 'Four' }),
  model('openai', 'gpt.5'),
  model('openai', 'gpt_5'),
  model('openai', 'old', { placeholder: true }),
];
// The result 'deepseek-flash' isn't in the list above: a renamed model resolves without a catalog
// entry.
test.each([
  ['openai', ' ', ''],
  ['deepseek', 'DeepSeek V4.1 Flash', 'deepseek-flash'],
  ['deepseek', 'DeepSeek V4 Pro', 'deepseek-v4-pro'],
  ['openai', 'GPT 4', 'gpt-4'],
  ['openai', 'four', 'gpt-4'],
  // Ambiguous names are not resolved.
  ['openai', 'GPT 5', 'GPT 5'],
  ['openai', 'OLD', 'OLD'],
])('in %s, "%s" resolves to "%s"', (provider, typed, id) =>
  expect(resolveSelectableModelId(NAMED, provider, typed)).toBe(id),
);

// A maker prefix is dropped to find 'gpt.5'. An unknown id falls back to the first model of the
// provider, here 'gpt-4', not to the deepseek entry before it.
test.each([
  ['gpt-4', 'gpt-4'],
  ['maker/gpt.5', 'gpt.5'],
  ['unknown', 'gpt-4'],
])('the initial model for %s is %s', (wanted, id) =>
  expect(pickCatalogModelId(NAMED, 'openai', wanted)).toBe(id),
);

const CATALOG = [
  model('anthropic', 'large', { providerName: 'Anthropic' }),
  model('anthropic', 'small', { providerName: 'Anthropic', images: false }),
  model('deepseek', 'deepseek-v4.1-flash'),
  model('hosted', 'house', { managed: true }),
];

// Of the enabled ids ['small', ' '], the blank one is dropped. An unlisted model such as 'secret'
// replaces the provider's list instead of joining it.
test.each<[string, Partial<ModelCredential>, string[]]>([
  ['lists all that its provider has', {}, ['anthropic::large', 'anthropic::small']],
  ['lists a model by its new name', { provider: 'deepseek' }, ['deepseek::deepseek-flash']],
  ['lists only what is enabled', { enabledModelIds: ['small', ' '] }, ['anthropic::small']],
  ['lists the model that the catalog lacks', { modelId: 'secret' }, ['anthropic::secret']],
])('a connection %s', (_, own, offered) => {
  // Two equal connections yield the same keys, so each case also checks that duplicates are
  // dropped.
  const connections = [connection('one', own), connection('two', own)];
  const choices = connectedModelChoices(connections, CATALOG);
  expect(keys(choices)).toEqual([...offered, 'hosted::house']);
});

test('a model of two connections is listed once, under the first', () => {
  const both = ['first', 'second'].map((id) => connection(id, { enabledModelIds: ['large'] }));
  const [only, ...others] = connectedModelChoices(both, CATALOG);
  expect(only).toMatchObject({ label: 'large (Label of first)' });
  expect(keys(others)).toEqual(['hosted::house']);
});

test("connections that must be reconnected can't serve a model", () => {
  const connections = [connection('broken', { reconnectRequired: true }), connection('works')];
  expect(connectionsForModel(connections, CATALOG, 'anthropic::large')).toEqual([connections[1]]);
  // Models included in the service belong to no connection, and the empty key names no model, so
  // neither finds one.
  expect(connectionsForModel(connections, CATALOG, 'hosted::house')).toEqual([]);
  expect(connectionsForModel(connections, CATALOG, '')).toEqual([]);
});

const COMPATIBLE = { provider: 'openai-compatible' };
// A missing rank sorts last and isDefault outweighs rank 1, so 'default' wins although it is
// listed third. Among compatible servers the default is considered first, but its list ['x'] lacks
// 'm', so the choice moves on to 'other'.
test.each<[string, string, ModelCredential[], string | undefined]>([
  [
    'the preferred one of those that name it',
    'anthropic',
    [
      connection('last', { modelId: 'm' }),
      connection('second', { modelId: 'm', preferenceRank: 1 }),
      connection('default', { modelId: 'm', isDefault: true }),
    ],
    'default',
  ],
  ['nothing where none names it', 'anthropic', [connection('a', { isDefault: true })], undefined],
  [
    'a server that has it enabled',
    'openai-compatible',
    [
      connection('default', { ...COMPATIBLE, isDefault: true, enabledModelIds: ['x'] }),
      connection('other', { ...COMPATIBLE, enabledModelIds: ['m'] }),
    ],
    'other',
  ],
  [
    'a server without a list',
    'openai-compatible',
    [connection('any', { ...COMPATIBLE, modelId: 'x' })],
    'any',
  ],
])('a model runs on %s', (_, provider, connections, id) =>
  expect(credentialForModel(connections, provider, 'm')?.id).toBe(id),
);

test('a chat offers the default and its current model', () => {
  // 'gone::m' isn't among the choices, so it is inserted after the default, labeled with the model
  // part of its key.
  const choices = chatModelChoices([{ key: 'a::b', label: 'B' }], 'gone::m', 'Space default');
  expect(choices.map(({ label }) => label)).toEqual(['Space default', 'm', 'B']);
});

test('choices are grouped by connection and maker, those without one first', () => {
  const groups = groupModelChoices([
    { key: '1', label: '', providerLabel: 'Google', modelLabel: 'Flash: 2.5' },
    { key: '2', label: '', providerLabel: 'Google', modelLabel: 'Pro' },
    { key: '3', label: 'Default' },
  ]);
  expect(groups.map(({ heading, data }) => [heading, data[0]?.title])).toEqual([
    [undefined, 'Default'],
    ['Flash (Google)', '2.5'],
    ['Google', 'Pro'],
  ]);
});

// An unsupported level becomes the next higher supported one, and the next lower one if nothing
// higher exists: 'medium' out of low and max becomes 'max'. An unknown level passes unchanged
// unless nothing but 'off' is supported.
test.each([
  ['high', undefined, 'high'],
  ['off', undefined, null],
  ['high', ['off'], null],
  ['medium', ['low', 'max'], 'max'],
  ['max', ['low', 'medium'], 'medium'],
  ['xhigh', ['minimal', 'high'], 'high'],
  ['minimal', ['medium'], 'medium'],
  ['ultra' as 'max', ['low'], 'ultra'],
  ['ultra' as 'max', ['off'], null],
] as const)('the level %s becomes, out of %j, %s', (level, supported, sent) =>
  expect(clampCatalogThinkingLevel(level, supported)).toBe(sent),
);

test('popular providers come first', () => {
  // 'Álpha' must sort before 'zeta'; by plain character codes it would come last.
  const ids = ['google', 'zeta', 'anthropic', 'Álpha'];
  const same = (id: string) => id;
  expect(popularModelProvidersFirst(ids, same, same)).toEqual([
    'anthropic',
    'google',
    'Álpha',
    'zeta',
  ]);
});

// With an empty provider the model id alone decides, and 'eleven_labs' shows that the prefix
// 'eleven_' isn't enough.
test.each([
  ['elevenlabs', 'any', 'Wemblix'],
  ['', 'ElevenLabs:voice', 'Wemblix'],
  ['', 'eleven_v3', 'Wemblix'],
  ['', 'eleven_labs', undefined],
  ['openai', 'tts-1', undefined],
])('media of %s %s are labeled %s', (provider, modelId, label) =>
  expect(platformMediaLabel(provider, modelId)).toBe(label),
);
