import {
  DEFAULT_MODEL_MAX_TOKENS,
  type ModelCredential,
  normalizeOpenAiCompatibleBaseUrl,
  OPENAI_COMPATIBLE_PROVIDER_ID,
} from '@wemblix/schema/models';

// The models of a server of the user's own: which it is known to serve, and which are offered.

/** What the field for the output limit shows. */
export const connectionMaxTokensField = (provider: string, saved?: number): string =>
  String(saved ?? (provider === OPENAI_COMPATIBLE_PROVIDER_ID ? DEFAULT_MODEL_MAX_TOKENS : ''));

function comparableAddress(address: string): string {
  try {
    return normalizeOpenAiCompatibleBaseUrl(address);
  } catch {
    return address.trim();
  }
}

/** The enabled models of a connection, as long as the form is about the same server. */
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

/** A server without a list of enabled models serves whatever it is asked for. */
export const canUseCompatibleModelAsDefault = (
  enabled: readonly string[] | undefined,
  modelId: string,
): boolean => enabled?.includes(modelId) ?? true;
