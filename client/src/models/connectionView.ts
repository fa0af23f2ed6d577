import type { Me } from '@wemblix/schema/account';
import {
  cloudflareModelRouting,
  compatibleConnectionName,
  connectionDisplayName,
  isCloudflareModelProvider,
  type ModelCatalogEntry,
  type ModelCredential,
  modelHeadersInput,
  OPENAI_COMPATIBLE_PROVIDER_ID,
  savedCompatibleEndpointMatches,
} from '@wemblix/schema/models';
import { errorText } from '../server';
import { compatibleModelRows, savedCompatibleModelIds } from './compatibleModels';
import {
  compatibleConnectionReady,
  MIN_KEY_LENGTH,
  type ModelConnectionForm,
} from './connectionForm';
import type { ModelProbeState } from './serverProbe';

/** A message below the part of the form that it refers to. */
export interface ConnectionFeedback {
  kind: 'connection' | 'probe' | 'limits';
  error?: string;
  notice?: string;
}

/** State of the connection screen. */
export interface ModelConnectionState {
  provider: string;
  /** Null until the first successful load. */
  me: Me | null;
  catalog: readonly ModelCatalogEntry[];
  credentials: readonly ModelCredential[];
  /** Null for a new connection. */
  credentialId: string | null;
  form: ModelConnectionForm;
  /** The form as last loaded or saved. */
  savedForm: ModelConnectionForm;
  probe: ModelProbeState;
  /** The kind of the running or last request. */
  task: 'connection' | 'limits' | 'disconnection';
  feedback: ConnectionFeedback;
}

export const selectedModel = ({ catalog, provider, form }: ModelConnectionState) => {
  const models = catalog.filter((model) => model.provider === provider);
  return models.find(({ id }) => id === form.modelId) ?? models[0];
};

export const currentConnection = ({ credentials, credentialId }: ModelConnectionState) =>
  credentials.find(({ id }) => id === credentialId);

/** Name of the provider or connection, which is also the title of the screen. */
export function connectionTitle(state: ModelConnectionState): string {
  const selected = selectedModel(state);
  const connection = currentConnection(state);
  const providerName = selected?.providerName ?? selected?.provider ?? '';
  return connection
    ? connectionDisplayName(connection, providerName)
    : compatibleConnectionName(state.form.baseUrl, providerName);
}

/** Whether all required fields are filled in. */
export function isConnectionComplete(state: ModelConnectionState): boolean {
  const credential = currentConnection(state);
  if (state.provider === OPENAI_COMPATIBLE_PROVIDER_ID)
    return compatibleConnectionReady({ ...state.form, credential });
  const key = state.form.apiKey.trim();
  const isKeyComplete = key ? key.length >= MIN_KEY_LENGTH : credential !== undefined;
  return isKeyComplete && gatewayRouting(state).isComplete;
}

/** Account ids that only gateways require. */
export function gatewayRouting(state: ModelConnectionState) {
  const { provider, form } = state;
  const connection = currentConnection(state);
  const isGateway = isCloudflareModelProvider(provider);
  return {
    isComplete: !isGateway || cloudflareModelRouting({ ...form, provider }) !== undefined,
    /** The ids are saved separately, and the stored key is kept. */
    isSavedAlone: isGateway && connection !== undefined && !form.apiKey.trim(),
    isChanged:
      form.accountId.trim() !== (connection?.accountId ?? '') ||
      form.gatewayId.trim() !== (connection?.gatewayId ?? ''),
  };
}

const isSavedEndpoint = (state: ModelConnectionState) =>
  savedCompatibleEndpointMatches(state.form.baseUrl, currentConnection(state)?.baseUrl);

/** The header rows to show. Saved headers have no values until they are edited. */
export function shownHeaderRows(state: ModelConnectionState) {
  if (state.form.headerRows) return state.form.headerRows;
  return savedHeaderNames(state).map((name) => ({ name, value: '' }));
}

/** Why the typed headers are invalid. Incomplete rows are ignored. */
export function headersRefusal({ form }: Pick<ModelConnectionState, 'form'>): string | undefined {
  const rows = form.headerRows ?? [];
  if (rows.some(({ name, value }) => !name.trim() || !value)) return undefined;
  try {
    modelHeadersInput([...rows]);
    return undefined;
  } catch (error) {
    return errorText(error);
  }
}

export const savedHeaderNames = (state: ModelConnectionState): readonly string[] =>
  isSavedEndpoint(state) ? (currentConnection(state)?.headerNames ?? []) : [];

/** Ids of the models that a custom server is known to offer. */
export const knownModelIds = (state: ModelConnectionState): string[] =>
  compatibleModelRows(
    savedCompatibleModelIds(currentConnection(state), state.form.baseUrl),
    state.form.enabledModelIds,
    state.probe.models,
  );
