import * as v from 'valibot';
import { text } from '../shared/fields';
import { PADDED_HTTP_TOKEN } from '../shared/httpHeaders';
import { areDistinct } from '../shared/lists';
import { MessageError } from '../shared/messageTemplate';

export const MODEL_KEY_REJECTED_ERROR = 'API key was rejected by the provider.';
export const MODEL_KEY_FORMAT_ERROR = "That doesn't look like an API key. Paste only the key.";

const INVALID_HEADERS = 'Invalid custom headers';
const MAX_HEADERS = 8;

/** Headers for authentication and connection control. */
const BLOCKED_HEADERS = [
  'authorization',
  'proxy-authorization',
  'cookie',
  'host',
  'content-length',
  'content-type',
  'transfer-encoding',
  'connection',
  'keep-alive',
  'upgrade',
  'te',
  'trailer',
  'expect',
];
const comparable = (name: string) => name.trim().toLowerCase();

export const allowedModelHeaderName = (name: string) =>
  !BLOCKED_HEADERS.includes(comparable(name)) && !/^(?:proxy|sec)-/.test(comparable(name));

const HeaderName = v.pipe(
  text(1, 256),
  v.regex(PADDED_HTTP_TOKEN),
  v.check(allowedModelHeaderName, INVALID_HEADERS),
);
const HeaderValue = v.pipe(text(1, 1024), v.regex(/^[ -~]+$/));
const areFewAndDistinct = (names: string[]) =>
  names.length <= MAX_HEADERS && areDistinct(names.map(comparable));

/** Custom request headers of a model connection. */
export const ModelHeadersSchema = v.pipe(
  v.record(HeaderName, HeaderValue),
  v.check((headers) => areFewAndDistinct(Object.keys(headers)), INVALID_HEADERS),
  v.transform((headers) =>
    Object.fromEntries(Object.entries(headers).map(([name, value]) => [name.trim(), value])),
  ),
);
export type ModelHeaders = v.InferInput<typeof ModelHeadersSchema>;

/** Custom headers as an array of rows. */
export const ModelHeaderRowsSchema = v.pipe(
  v.array(v.strictObject({ name: HeaderName, value: HeaderValue })),
  v.check((rows) => areFewAndDistinct(rows.map(({ name }) => name)), INVALID_HEADERS),
);
export type ModelHeaderRows = v.InferInput<typeof ModelHeaderRowsSchema>;

/** Error messages don't name the invalid header, since its value may be a key. */
export function parseModelHeaders(value: unknown): ModelHeaders {
  const result = v.safeParse(ModelHeadersSchema, value);
  if (!result.success) throw new MessageError(INVALID_HEADERS);
  return result.output;
}

export function modelHeadersInput(rows: ModelHeaderRows | null): ModelHeaders | undefined {
  if (!rows) return undefined;
  const result = v.safeParse(ModelHeaderRowsSchema, rows);
  if (!result.success) throw new MessageError(INVALID_HEADERS);
  return Object.fromEntries(result.output.map(({ name, value }) => [name.trim(), value]));
}

/** Rejects keys with spaces, line breaks or other text around them. */
export function assertHeaderSafeApiKey(key?: string) {
  if (key && !/^[!-~]+$/.test(key)) throw new MessageError(MODEL_KEY_FORMAT_ERROR);
}

/** One provider has two ids. Normalize them for comparisons. */
export const canonicalPiProviderId = (provider: string) =>
  provider === 'azure-openai-responses' ? 'azure' : provider;

/** All ids under which connections of a provider may be stored. */
export const storedPiProviderIds = (provider: string) =>
  canonicalPiProviderId(provider) === 'azure' ? ['azure', 'azure-openai-responses'] : [provider];
