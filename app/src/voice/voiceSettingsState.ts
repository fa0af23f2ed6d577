import { isSameValue } from '@wemblix/client/state';
import { OPENAI_COMPATIBLE_PROVIDER_ID } from '@wemblix/schema/models';
import type {
  VoiceCatalogEntry,
  VoiceCredential,
  VoiceInfo,
  VoiceStatus,
} from '@wemblix/schema/voice';

/** The provider whose speech model is any name that the user types. */
const FREE_MODEL_PROVIDER = 'fish-audio';
const MIN_KEY_LENGTH = 8;

/** What is typed about a connection; the rest of it is chosen from lists. */
export interface VoiceForm {
  apiKey: string;
  baseUrl: string;
  ttsModel: string;
  sttModel: string;
  speechModel: string;
}
export type SavedField = Exclude<keyof VoiceForm, 'apiKey'>;

export interface VoiceSettingsState {
  catalog: readonly VoiceCatalogEntry[];
  connections: readonly VoiceCredential[];
  /** Absent until the server has answered. */
  status?: VoiceStatus;
  /** Those of the chosen provider. */
  voices: readonly VoiceInfo[];
  /** The id of the chosen provider. */
  provider?: string;
  voiceId: string;
  form: VoiceForm;
  loading: boolean;
  /** What runs: one thing at a time. */
  action?: 'device' | 'provider' | 'connect' | 'disconnect' | 'speechModel' | 'voice' | 'sample';
  actionError?: string;
  loadError?: string;
  /** The device itself speaks. Absent until it is known; a space has no say in it. */
  byDevice?: boolean;
  /** Each absent until it is known. */
  callSounds?: boolean;
  waitSound?: boolean;
}

export const EMPTY_FORM: VoiceForm = {
  apiKey: '',
  baseUrl: '',
  ttsModel: '',
  sttModel: '',
  speechModel: '',
};

export const chosenEntry = ({ catalog, provider }: VoiceSettingsState) =>
  catalog.find(({ id }) => id === provider);
export const connectionOf = (
  { connections }: Pick<VoiceSettingsState, 'connections'>,
  provider: string | undefined,
) => connections.find((connection) => connection.provider === provider);
export const isSelfHosted = (provider: string | undefined): boolean =>
  provider === OPENAI_COMPATIBLE_PROVIDER_ID;
export const takesTypedModel = (provider: string | undefined): boolean =>
  provider === FREE_MODEL_PROVIDER;

/** Is there enough in the form to connect the chosen provider? */
export function canConnect(state: VoiceSettingsState): boolean {
  const entry = chosenEntry(state);
  if (!entry) return false;
  if (entry.keyless) return true;
  const { baseUrl, apiKey } = state.form;
  return isSelfHosted(entry.id) ? baseUrl.trim() !== '' : apiKey.trim().length >= MIN_KEY_LENGTH;
}

/** Is anything typed that the server does not have? */
export function isFormChanged(state: VoiceSettingsState): boolean {
  const { apiKey, ...others } = state.form;
  return apiKey !== '' || !isSameValue(others, savedForm(connectionOf(state, state.provider)));
}

export const savedForm = (connection: VoiceCredential | undefined): Omit<VoiceForm, 'apiKey'> => ({
  baseUrl: connection?.endpoint ?? '',
  ttsModel: connection?.ttsModel ?? '',
  sttModel: connection?.sttModel ?? '',
  speechModel: connection?.speechModel ?? '',
});

export const providerInForce = (
  catalog: readonly VoiceCatalogEntry[],
  ...wanted: (string | null | undefined)[]
) => wanted.find((id) => catalog.some((entry) => entry.id === id)) ?? catalog[0]?.id;
