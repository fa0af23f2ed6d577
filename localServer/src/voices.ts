/*
 * Manages voice connections in one map that holds those of the account and of its spaces. `keep`
 * stores a connection and makes it the only default of its scope, and `inForce` looks for the
 * default of the space before that of the account. `status` reports on the connection found this
 * way. Changes address a connection by its exact scope through `own`, which does not fall back to
 * the account.
 */
import { randomUUID } from 'node:crypto';
import { ORPCError } from '@orpc/server';
import type { ProcedureInput } from '@wemblix/schema/contract';
import type {
  VoiceCatalogEntry,
  VoiceCredential,
  VoiceInfo,
  VoiceStatus,
} from '@wemblix/schema/voice';

const CATALOG: VoiceCatalogEntry[] = [
  {
    id: 'choir',
    name: 'Choir',
    description: 'Warm voices in many languages',
    transcribe: true,
    speechModels: [
      { id: 'choir-2', label: 'Choir 2' },
      { id: 'choir-2-quick', label: 'Choir 2 Quick' },
    ],
  },
  { id: 'fish-audio', name: 'Fish Audio', description: 'Voices of your own', transcribe: false },
  { id: 'house', name: 'House voices', description: 'No key', transcribe: false, keyless: true },
  {
    id: 'openai-compatible',
    name: 'Self-hosted',
    description: 'Your own server',
    transcribe: true,
  },
];
const VOICES: VoiceInfo[] = [
  { id: 'alto', label: 'Alto', description: 'Calm' },
  { id: 'tenor', label: 'Tenor', description: 'Lively' },
  { id: 'bass', label: 'Bass' },
];

type ConnectInput = NonNullable<ProcedureInput<'voice/connect'>>;

/** Voice connections of an account. A space inherits them until it has its own. */
export function createVoices() {
  const connections = new Map<string, VoiceCredential>();
  const connectionsOf = (spaceId?: string) =>
    [...connections].filter(([key]) => key.startsWith(`${spaceId ?? ''} `)).map(([, own]) => own);
  // The key is the space id, a blank and the provider: "space-1 choir" for a space, " choir" for
  // the account. The blank ends the prefix, so a search for "space-1" doesn't match "space-10
  // choir".
  const keyOf = (provider: string, spaceId?: string) => `${spaceId ?? ''} ${provider}`;
  const own = (provider: string, spaceId?: string): VoiceCredential => {
    const connection = connections.get(keyOf(provider, spaceId));
    if (!connection) throw new ORPCError('NOT_FOUND', { message: 'Connect this provider first.' });
    return connection;
  };
  const inForce = (spaceId?: string) =>
    connectionsOf(spaceId).find(({ isDefault }) => isDefault) ??
    connectionsOf().find(({ isDefault }) => isDefault);
  function keep(connection: VoiceCredential, spaceId?: string) {
    // Clears the default within this scope only; other scopes keep theirs. Replacing the value of
    // an existing key adds no entry, so changing the map during the loop is fine.
    for (const [key, other] of connections)
      if (key.startsWith(`${spaceId ?? ''} `)) connections.set(key, { ...other, isDefault: false });
    connections.set(keyOf(connection.provider, spaceId), { ...connection, isDefault: true });
  }

  return {
    catalog: CATALOG,
    connectionsOf,
    voicesOf: (provider?: string) =>
      provider === 'openai-compatible' ? VOICES.slice(0, 1) : VOICES,
    status(spaceId?: string): VoiceStatus {
      const connection = inForce(spaceId);
      return {
        configured: Boolean(connection),
        ready: Boolean(connection),
        transcribe: connection?.transcribe ?? false,
        realtimeDictation: connection?.transcribe ?? false,
        provider: connection?.provider ?? null,
        voiceId: connection?.voiceId ?? '',
      };
    },
    connect(input: ConnectInput, spaceId?: string): VoiceCredential {
      const { provider, apiKey = '', baseUrl, voiceId, speechModel, ttsModel, sttModel } = input;
      const entry = CATALOG.find(({ id }) => id === provider);
      // A key or address that contains "wrong", such as "wrong-key", is refused before anything is
      // stored.
      if (!entry || `${apiKey}${baseUrl}`.includes('wrong'))
        throw new ORPCError('BAD_REQUEST', { message: 'The provider refused this key.' });
      // Connecting again keeps the id, and also the voice and speech model unless the input
      // replaces them. An empty voice counts as not given; a first connection without one gets
      // "alto".
      const before = connections.get(keyOf(provider, spaceId));
      keep(
        {
          id: before?.id ?? randomUUID(),
          provider,
          hasKey: Boolean(apiKey),
          isDefault: true,
          voiceId: voiceId || before?.voiceId || VOICES[0]!.id,
          speechModel: speechModel ?? before?.speechModel ?? '',
          transcribe: entry.transcribe,
          endpoint: baseUrl ?? '',
          ttsModel: ttsModel ?? '',
          sttModel: sttModel ?? '',
        },
        spaceId,
      );
      return own(provider, spaceId);
    },
    disconnect(provider: string) {
      connections.delete(keyOf(provider));
      // If the default was removed, the oldest remaining connection of the account takes over:
      // after connecting choir and then house, disconnecting house makes choir the default.
      // Otherwise the default stays.
      const [next] = connectionsOf();
      if (next && !inForce()) keep(next);
    },
    setVoice(voiceId: string, provider: string | undefined, spaceId?: string) {
      const name = provider ?? inForce(spaceId)?.provider ?? '';
      // Going through `keep` also makes this provider the default of the scope.
      keep({ ...own(name, spaceId), voiceId }, spaceId);
    },
    setSpeechModel(provider: string, speechModel: string, spaceId?: string): VoiceCredential {
      const changed = { ...own(provider, spaceId), speechModel };
      // Written directly instead of through `keep`, so changing the model leaves the default
      // alone.
      connections.set(keyOf(provider, spaceId), changed);
      return changed;
    },
  };
}
