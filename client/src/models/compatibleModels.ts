import {
  DEFAULT_MODEL_MAX_TOKENS,
  type ModelCredential,
  normalizeOpenAiCompatibleBaseUrl,
  OPENAI_COMPATIBLE_PROVIDER_ID,
} from '@wemblix/schema/models';

// Models of a custom, OpenAI-compatible server.

/** Initial text of the field for the output limit. */
export const connectionMaxTokensField = (provider: string, saved?: number): string =>
  String(saved ?? (provider === OPENAI_COMPATIBLE_PROVIDER_ID ? DEFAULT_MODEL_MAX_TOKENS : ''));

function comparableAddress(address: string): string {
  try {
    return normalizeOpenAiCompatibleBaseUrl(address);
  } catch {
    return address.trim();
  }
}

/** The enabled models of a connection, or none if the typed address is another server's. */
export const savedCompatibleModelIds = (
  connection: Pick<ModelCredential, 'enabledModelIds' | 'baseUrl'> | undefined,
  typedAddress: string,
): string[] =>
  connection?.enabledModelIds &&
  comparableAddress(connection.baseUrl ?? '') === comparableAddress(typedAddress)
    ? [...connection.enabledModelIds]
    : [];

export const compatibleModelRows = (
  saved: readonly string[],
  enabled: readonly string[],
  found: readonly string[],
): string[] => [...new Set([...saved, ...enabled, ...found])];

export function toggleEnabledModelId(
  ids: readonly string[],
  modelId: string,
  on: boolean,
): string[] {
  if (on) return ids.includes(modelId) ? [...ids] : [...ids, modelId];
  return ids.filter((id) => id !== modelId);
}

/** Without a list of enabled models, a server accepts any model. */
export const canUseCompatibleModelAsDefault = (
  enabled: readonly string[] | undefined,
  modelId: string,
): boolean => enabled?.includes(modelId) ?? true;
