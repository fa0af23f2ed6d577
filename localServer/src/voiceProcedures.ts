/*
 * Translates voice requests into calls on the voice connections of the world. Where a scope
 * applies, `ownSpace` turns it into a space id, or into undefined for the account, and that
 * decides which connections are read or changed. `prepare`, and `status` with a purpose, pass the
 * space id whatever the scope, so they see what is in force there, including what the space
 * inherits. The voices for calls are a fixed list, independent of these connections.
 */
import { toUtterances } from '@wemblix/client/voice';
import type { SettingsScope } from '@wemblix/schema/shared';
import { done, signedIn } from './context';

/** Id of the space in the space's scope; undefined in the account's scope. */
const ownSpace = (scope: SettingsScope | undefined, spaceId: string) =>
  scope === 'space' ? spaceId : undefined;

const CALL_VOICES = [
  { id: 'voice-coral', name: 'Coral', description: 'Warm and calm', legacyIds: [] },
  { id: 'voice-flint', name: 'Flint', description: 'Low and dry', legacyIds: [] },
  { id: 'voice-lark', name: 'Lark', description: 'Bright and quick', legacyIds: [] },
];

const { voice } = signedIn;

export const voiceProcedures = {
  voice: {
    callCatalog: voice.callCatalog.handler(({ context: { world }, input }) => ({
      provider: 'managed' as const,
      model: null,
      selectedVoiceId: world.bots.get(input.botId ?? '')?.voiceId ?? null,
      voices: CALL_VOICES,
    })),
    catalog: voice.catalog.handler(({ context: { world } }) => world.voices.catalog),
    status: voice.status.handler(({ context: { world, spaceId }, input }) =>
      world.voices.status(input?.purpose ? spaceId : ownSpace(input?.scope, spaceId)),
    ),
    credentials: voice.credentials.handler(({ context: { world, spaceId }, input }) =>
      world.voices.connectionsOf(ownSpace(input?.scope, spaceId)),
    ),
    connect: voice.connect.handler(({ context: { world, spaceId }, input }) =>
      world.voices.connect(input, ownSpace(input.scope, spaceId)),
    ),
    disconnect: voice.disconnect.handler(({ context: { world }, input }) => {
      world.voices.disconnect(input.provider);
      return done;
    }),
    setVoice: voice.setVoice.handler(({ context: { world, spaceId }, input }) => {
      // Computed once, so that the returned status describes the same scope that was just changed.
      const space = ownSpace(input.scope, spaceId);
      world.voices.setVoice(input.voiceId, input.provider, space);
      return world.voices.status(space);
    }),
    setSpeechModel: voice.setSpeechModel.handler(({ context: { world, spaceId }, input }) =>
      world.voices.setSpeechModel(
        input.provider,
        input.speechModel,
        ownSpace(input.scope, spaceId),
      ),
    ),
    voices: voice.voices.handler(({ context: { world }, input }) =>
      world.voices.voicesOf(input.provider),
    ),
    prepare: voice.prepare.handler(({ context: { world, spaceId }, input }) => {
      // `ready` is returned along with the utterances, so the caller can tell a missing connection
      // from a text that yields no utterances.
      const { ready } = world.voices.status(spaceId);
      return { ready, utterances: ready ? toUtterances(input.text) : [] };
    }),
  },
};
