/*
 * Checks how edits to a bot become an update, and which models, connections and thinking levels
 * the editor offers. The tests share one bot and one set of options, whose differences between
 * models and connections decide the expected results.
 */
import type { UpdateBotInput } from '@wemblix/schema/bots';
import type { ModelCatalogEntry, ModelCredential } from '@wemblix/schema/models';

import { aBot } from '../testing';
import {
  type BotEdits,
  type BotModelOptions,
  botThinkingLevels,
  botUpdate,
  changedFields,
  chatModelPickerChoices,
  savedDraft,
  withModel,
} from './index';

const model = (id: string, own: Partial<ModelCatalogEntry> = {}) =>
  ({ provider: 'openai', id, label: id.toUpperCase(), managed: true, ...own }) as ModelCatalogEntry;
const connection = (id: string, enabledModelIds: string[]) =>
  ({ id, provider: 'openai', label: id, enabledModelIds }) as unknown as ModelCredential;

/**
 * Only 'work' offers both models, and small-1 has no level besides 'off'. The cases below depend
 * on both facts.
 */
const options: BotModelOptions = {
  me: { modelsManaged: false, defaultProvider: 'openai', defaultModel: 'large-1' },
  catalog: [
    model('large-1', { thinkingLevels: ['off', 'low', 'high'] }),
    model('small-1', { thinkingLevels: ['off'] }),
  ],
  connections: [connection('work', ['large-1', 'small-1']), connection('home', ['large-1'])],
};
const bot = aBot({
  description: 'Counts ',
  instructions: 'Count.',
  modelProvider: 'openai',
  // An old name of the model.
  modelId: 'Large 1',
  modelCredentialId: 'home',
  thinkingLevel: 'low',
});

test.each<[string, BotEdits, Omit<UpdateBotInput, 'botId'>]>([
  ['nothing', {}, {}],
  [
    'unchanged values',
    { description: ' Counts', instructions: 'Count.\n', modelKey: 'openai::large-1' },
    {},
  ],
  [
    'texts',
    { description: ' Adds ', instructions: 'Add. ' },
    { description: 'Adds', instructions: 'Add. ' },
  ],
  ['a level', { thinkingLevel: 'high' }, { thinkingLevel: 'high' }],
  [
    'the model of the space',
    { modelKey: '', connectionId: '', thinkingLevel: '' },
    { modelProvider: null, modelId: null, modelCredentialId: null, thinkingLevel: null },
  ],
  [
    'a model that does not think',
    { modelKey: 'openai::small-1', connectionId: '' },
    { modelProvider: 'openai', modelId: 'small-1', modelCredentialId: null, thinkingLevel: null },
  ],
])('sends an update for %s', (_, edits, update) => {
  // The edits are first reduced to real changes. The stored name 'Large 1' counts as large-1, so
  // choosing that model again sends nothing.
  expect(botUpdate(bot, changedFields(bot, edits, options), options)).toEqual(update);
});

test('omits the thinking level until the models are loaded', () => {
  // The catalog is empty here, so nothing tells whether small-1 supports 'high'; the level is left
  // out rather than sent as null.
  const changes = { modelKey: 'openai::small-1', thinkingLevel: 'high' } as const;
  expect(botUpdate(bot, changes, { catalog: [], connections: [] })).toEqual({
    modelProvider: 'openai',
    modelId: 'small-1',
  });
});

test('keeps the connection if it offers the new model', () => {
  // The saved draft uses 'home', which lacks small-1, so the connection is cleared. 'work' has the
  // model and stays, while the level 'low' is reset because small-1 does not offer it.
  const draft = savedDraft(bot, options);
  expect(withModel(options, draft, 'openai::small-1')).toMatchObject({ connectionId: '' });
  expect(withModel(options, { ...draft, connectionId: 'work' }, 'openai::small-1')).toEqual({
    modelKey: 'openai::small-1',
    connectionId: 'work',
    thinkingLevel: '',
  });
});

test('offers the thinking levels of the selected model or the space default', () => {
  // An empty key stands for the space default, here large-1. 'off' is not among the returned
  // levels, so small-1 yields an empty list.
  const levels = (modelKey: string) => botThinkingLevels(options, { modelKey, connectionId: '' });
  expect([levels(''), levels('openai::small-1')]).toEqual([['low', 'high'], []]);
});

test('lists the default first, then a selected model that is no longer available', () => {
  const t = ((text: string) => text) as Parameters<typeof chatModelPickerChoices>[2];
  const labels = (me: BotModelOptions['me'], key: string) =>
    chatModelPickerChoices({ ...options, me }, key, t).map(({ label }) => label);
  // A model without a catalog entry is labelled with the id from its key.
  expect(labels(options.me, 'openai::gone').slice(0, 2)).toEqual([
    'Space default (LARGE-1)',
    'gone',
  ]);
  // Without the user's settings no default model is known, so the label has no name in brackets.
  expect(labels(undefined, '')[0]).toBe('Space default');
});
