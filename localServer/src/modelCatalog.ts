/*
 * Builds the sample catalog of models that the model state serves and searches. The models helper
 * spreads the shared provider fields over a map of ids and labels, so one call yields one entry
 * per model. Entries that differ from their provider's others, or stand alone, are written out in
 * full.
 */
import { type ModelCatalogEntry, OPENAI_COMPATIBLE_PROVIDER_ID } from '@wemblix/schema/models';

type Provider = Omit<ModelCatalogEntry, 'id' | 'label'>;
const models = (provider: Provider, labels: Record<string, string>): ModelCatalogEntry[] =>
  Object.entries(labels).map(([id, label]) => ({ ...provider, id, label }));

const MAKERS = ['Aster', 'Birch', 'Cedar', 'Dahlia', 'Elder', 'Fern', 'Ginkgo', 'Hazel'];
/**
 * The ids become keys of an object, so they have to be unique; the running number guarantees that.
 */
const manyModels = (count: number) =>
  Object.fromEntries(
    Array.from({ length: count }, (_, index) => {
      // Spreads the makers evenly in blocks. With 400 models each maker gets 50: index 49 is still
      // Aster, index 50 gives 50 / 400 * 8 = 1, which is Birch. As the index stays below the
      // count, the result stays below 8.
      const maker = MAKERS[Math.floor((index / count) * MAKERS.length)]!;
      // The number runs on across makers, so Birch starts at "birch/model-51".
      const number = index + 1;
      return [`${maker.toLowerCase()}/model-${number}`, `${maker}: Model ${number}`];
    }),
  );

const LEVELS: Provider['thinkingLevels'] = ['off', 'low', 'medium', 'high'];

/** One provider for each kind of sign-in, and one with a long list of models. */
export const createModelCatalog = (longListCount = 400): ModelCatalogEntry[] => [
  ...models(
    {
      provider: 'anthropic',
      providerName: 'Anthropic',
      auth: 'both',
      signIn: 'auth-url',
      oauthLabel: 'Sign in with your subscription',
      thinkingLevels: LEVELS,
    },
    { 'large-1': 'Large 1', 'medium-1': 'Medium 1', 'small-1': 'Small 1' },
  ),
  ...models(
    { provider: 'openai', providerName: 'OpenAI', auth: 'api-key', thinkingLevels: LEVELS },
    { 'general-2': 'General 2', 'general-2-mini': 'General 2 mini' },
  ),
  { provider: 'openai', providerName: 'OpenAI', id: 'text-2', label: 'Text 2', images: false },
  ...models(
    {
      provider: 'openai-codex',
      providerName: 'OpenAI subscription',
      auth: 'oauth',
      signIn: 'device-code',
      subscription: true,
      thinkingLevels: LEVELS,
    },
    { 'code-2': 'Code 2' },
  ),
  ...models(
    { provider: 'openrouter', providerName: 'OpenRouter', auth: 'api-key' },
    manyModels(longListCount),
  ),
  ...models(
    { provider: 'harbour', providerName: 'Harbour Plus', auth: 'oauth', subscription: true },
    { tide: 'Tide' },
  ),
  ...models(
    { provider: 'cloudflare-ai-gateway', providerName: 'Cloudflare AI Gateway', auth: 'api-key' },
    { 'edge-large': 'Edge Large' },
  ),
  {
    provider: OPENAI_COMPATIBLE_PROVIDER_ID,
    providerName: 'OpenAI-compatible server',
    id: 'custom',
    label: 'Your own server',
    auth: 'api-key',
    placeholder: true,
  },
];
