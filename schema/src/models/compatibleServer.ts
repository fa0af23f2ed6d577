// Custom model servers with an OpenAI-compatible API.
import { OLLAMA_CLOUD_BASE_URL } from '../shared/deploymentValues';
import { MessageError } from '../shared/messageTemplate';
import { hasCredentials, parsedUrl } from '../shared/webAddress';

/** This provider requires an address and a model id instead of an API key. */
export const OPENAI_COMPATIBLE_PROVIDER_ID = 'openai-compatible';

export const OPENAI_COMPATIBLE_BASE_URL_HINT =
  'Paste the OpenAI-compatible address from your server. Wemblix adds /v1 if needed.';
/** Suggested models for speech synthesis and speech recognition. */
export const DEFAULT_COMPATIBLE_TTS_MODEL = 'mlx-community/Kokoro-82M-bf16';
export const DEFAULT_COMPATIBLE_STT_MODEL = 'mlx-community/whisper-large-v3-turbo-asr-fp16';

/** Normalizes the address of a server. Appends "/v1" unless it contains a version. */
export function normalizeOpenAiCompatibleBaseUrl(typed: string): string {
  const url = parsedUrl(typed.trim());
  if (!url) throw new MessageError('Base URL must be an absolute HTTP(S) URL');
  if (!/^https?:$/.test(url.protocol)) throw new MessageError('Base URL must use http or https');
  if (hasCredentials(url)) throw new MessageError('Base URL must not contain credentials');
  const segments = url.pathname.split('/');
  while (segments.at(-1) === '') segments.pop();
  const path = segments.join('/');
  const hasVersion = segments.some((segment) => /^v\d+[a-z]*$/.test(segment));
  return url.origin + path + (hasVersion ? '' : '/v1');
}

function normalizesTo(saved: string, typed: string) {
  try {
    return normalizeOpenAiCompatibleBaseUrl(typed) === saved;
  } catch {
    return false;
  }
}

export const isOllamaCloudBaseUrl = (baseUrl?: string) =>
  normalizesTo(OLLAMA_CLOUD_BASE_URL, baseUrl ?? '');

export const savedCompatibleEndpointMatches = (typed: string, saved?: string) =>
  Boolean(saved) && normalizesTo(saved ?? '', typed);

export const compatibleConnectionName = (baseUrl: string | undefined, name: string) =>
  isOllamaCloudBaseUrl(baseUrl) ? 'Ollama Cloud' : name;

/** Whether all required fields are filled in. Only the hosted service requires a key. */
export const openAiCompatibleConnectReady = (form: {
  baseUrl: string;
  modelId: string;
  apiKey?: string | undefined;
}) =>
  Boolean(
    form.baseUrl.trim() &&
      form.modelId.trim() &&
      (form.apiKey?.trim() || !isOllamaCloudBaseUrl(form.baseUrl)),
  );

export const openAiCompatibleProbeSuccessMessage = (models?: number) =>
  models ? `Found ${models} model${models === 1 ? '' : 's'}.` : 'Server found. Enter a model name.';

interface ServedModels {
  defaultModel?: string | undefined;
  enabledModelIds?: readonly string[] | undefined;
}

/** Selects the connection for a model: the preferred one, or the first one that has enabled it. */
export function selectCompatibleModelCredential<C extends ServedModels>(
  preferred: C,
  candidates: readonly C[],
  modelId: string,
): C | undefined {
  const enabled = (connection: C) => connection.enabledModelIds?.includes(modelId);
  if (preferred.defaultModel === modelId || enabled(preferred)) return preferred;
  // Without a list of enabled models, a connection accepts any model.
  return candidates.find(enabled) ?? (preferred.enabledModelIds ? undefined : preferred);
}
