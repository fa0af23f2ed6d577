/*
 * Checks how the connection form becomes a request, when a custom server is ready to be saved, and
 * how headers and address changes are judged. The builders `saved`, `form` and `request` supply a
 * usable starting point, and each case overrides just the fields it is about. Request cases match
 * partially, so a row names only the part of the result that it proves.
 */
import type { ModelCredential } from '@wemblix/schema/models';
import {
  addressEdit,
  compatibleConnectionReady,
  connectionFormFields,
  headersRefusal,
  type ModelConnectionForm,
  modelConnectRequest,
} from '.';

const SERVER = 'http://127.0.0.1:9000/v1';
const saved = (own: Partial<ModelCredential> = {}): ModelCredential => ({
  id: 'saved',
  provider: 'openai-compatible',
  label: 'Work',
  hasKey: true,
  isDefault: true,
  baseUrl: SERVER,
  modelId: 'a',
  enabledModelIds: ['a', 'b'],
  ...own,
});
/**
 * `own` is spread last so that a case can override everything. The address has to be set here,
 * since the fields of a new connection leave it empty and the request would be incomplete.
 */
const form = (provider: string, own: Partial<ModelConnectionForm> = {}): ModelConnectionForm => ({
  ...connectionFormFields({ catalog: [], provider, modelId: 'a', credential: undefined }),
  baseUrl: SERVER,
  modelId: 'a',
  apiKey: '',
  headerRows: null,
  ...own,
});
const request = (
  provider: string,
  own: Partial<ModelConnectionForm>,
  credential?: ModelCredential,
) =>
  modelConnectRequest({
    form: form(provider, own),
    selected: { provider, providerName: 'The provider', id: 'a', label: 'A' },
    credential,
    credentialId: credential?.id ?? null,
    makeDefault: { makeDefault: true, scope: 'account' },
  });

/**
 * With a saved connection, a catalog provider accepts an empty key and saves only the limit.
 */
const CATALOG_PROVIDER = saved({ provider: 'openai', baseUrl: undefined });
// Seven characters are one too few, while ` 12345678 ` has exactly eight after trimming. With two
// wrong limits, `maxTokens` is reported because it is checked first.
test.each<[string, Parameters<typeof request>, object]>([
  ['a short key', ['openai', { apiKey: '1234567' }], { status: 'incomplete' }],
  ['a key', ['openai', { apiKey: ' 12345678 ' }], { savingLimitOnly: false }],
  ['no key', ['openai', {}], { status: 'incomplete' }],
  [
    'no key, and no limit any more',
    ['openai', { maxTokens: '' }, CATALOG_PROVIDER],
    { savingLimitOnly: true, input: expect.objectContaining({ maxTokens: null, label: 'Work' }) },
  ],
  ['no output limit', ['openai-compatible', { maxTokens: '' }], { field: 'maxTokens' }],
  [
    'two wrong limits',
    ['openai-compatible', { maxTokens: '0', contextWindow: '0' }],
    { field: 'maxTokens' },
  ],
  ['no context', ['openai-compatible', { contextWindow: '0' }], { field: 'contextWindow' }],
  [
    'too many images',
    ['openai-compatible', { supportsImages: true, maxImagesPerPrompt: '1001' }],
    { field: 'maxImagesPerPrompt' },
  ],
  [
    'any number of images',
    ['openai-compatible', { supportsImages: true }],
    { input: expect.objectContaining({ maxImagesPerPrompt: null }) },
  ],
  [
    'a level without thinking, and its own model among the others',
    ['openai-compatible', { thinkingLevel: 'high', enabledModelIds: ['a', 'b'] }],
    { input: expect.objectContaining({ thinkingLevel: null, enabledModelIds: ['b'] }) },
  ],
])('a form with %s', (_, input, result) => expect(request(...input)).toMatchObject(result));

test('unchanged fields are not sent', () => {
  // The cast is needed because only a `ready` result has an `input`.
  const { input } = request('openai-compatible', {}) as { input: object };
  for (const field of ['headers', 'apiKey', 'maxImagesPerPrompt'])
    expect(input).not.toHaveProperty(field);
});

// The stored key of the local server does not count for the hosted address. In the last row it
// does, although the saved address ends in `/v1` and the typed one does not.
test.each<[string, Partial<ModelConnectionForm>, ModelCredential | undefined, boolean]>([
  ['a server without a key', {}, undefined, true],
  ['a header without a value', { headerRows: [{ name: 'x-team', value: '' }] }, undefined, false],
  ['the hosted service without a key', { baseUrl: 'https://ollama.com' }, saved(), false],
  [
    'the hosted service with its stored key',
    { baseUrl: 'https://ollama.com' },
    saved({ baseUrl: 'https://ollama.com/v1' }),
    true,
  ],
])('%s', (_, own, credential, isReady) =>
  expect(compatibleConnectionReady({ ...form('openai-compatible', own), credential })).toBe(
    isReady,
  ),
);

// An empty value is an incomplete row and shows no error yet. 1024 characters are the longest
// accepted value, and `authorization` is refused for its name.
test.each([
  ['x-team', '', undefined],
  ['x-team', 'a'.repeat(1024), undefined],
  ['x-team', 'a'.repeat(1025), 'Invalid custom headers'],
  ['authorization', 'a', 'Invalid custom headers'],
])('an invalid header shows an error once it is complete (%s)', (name, value, refusal) => {
  const typed = form('openai-compatible', { headerRows: [{ name, value }] });
  expect(headersRefusal({ form: typed })).toBe(refusal);
});

test('changing the address resets the models, and restores them for the saved address', () => {
  const begun = form('openai-compatible', { enabledModelIds: ['a', 'b'] });
  const other = { ...begun, ...addressEdit(begun, saved(), 'http://elsewhere') };
  expect(other).toMatchObject({ modelId: '', enabledModelIds: [] });
  // `other` has no models left, so the restored ids can only come from the saved connection.
  expect(addressEdit(other, saved(), 'http://127.0.0.1:9000/')).toMatchObject({
    modelId: 'a',
    enabledModelIds: ['a', 'b'],
  });
});
