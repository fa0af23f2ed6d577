/*
 * Declares the oRPC contract for the voices of bots: connecting a provider, choosing a voice and a
 * speech model, listing voices, and preparing a text to be spoken. Only shapes and input rules are
 * here, no handler code. Connecting a provider and setting its speech model both answer with the
 * credential, while choosing a voice answers with the voice status. Several inputs carry the
 * shared `scope` entry, and `status` and `credentials` may be called with no input at all.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import { OPENAI_COMPATIBLE_PROVIDER_ID } from '../models/compatibleServer';
import { settingsScopeInput } from '../shared/baseTypes';
import { Id, rules, text } from '../shared/fields';
import {
  VoiceCatalogEntrySchema,
  VoiceCredentialSchema,
  VoiceInfoSchema,
  VoiceStatusSchema,
} from '../voice/voiceProviders';
import { ok, scope } from './replies';

/**
 * The nullable fields must be present and hold null when there is no value, whereas `description`
 * may be left out. `legacyIds` is required too, so a voice without former ids sends an empty list.
 * Nothing here ties `selectedVoiceId` to an entry of `voices`, so a reader has to handle an id
 * that isn't found. A lookup that compares only `id` also misses a voice that is known by one of
 * its `legacyIds`.
 */
const CallCatalog = v.object({
  provider: v.picklist(['managed', 'legacy']),
  model: v.nullable(v.string()),
  selectedVoiceId: v.nullable(v.string()),
  voices: v.array(
    v.object({
      id: v.string(),
      name: v.string(),
      description: v.optional(v.string()),
      /** Former ids of the same voice. */
      legacyIds: v.array(v.string()),
    }),
  ),
});

/**
 * An absent `apiKey` is replaced by its default, so a handler gets a string in any case, while the
 * other optional fields can arrive undefined. Those fields also have the lower bound 0, so a
 * handler has to deal with both an absent and an empty value. `provider` is a free string: a name
 * that no provider has still passes this schema, and the handler must deal with it.
 */
const ConnectVoiceInput = v.pipe(
  v.object({
    provider: v.string(),
    apiKey: v.optional(text(0, 4096), ''),
    voiceId: v.optional(text(0, 120)),
    speechModel: v.optional(text(0, 64)),
    baseUrl: v.optional(text(0, 2048)),
    ttsModel: v.optional(text(0, 200)),
    sttModel: v.optional(text(0, 200)),
    scope,
  }),
  rules(({ provider, baseUrl }, refuse) => {
    // Only the compatible server needs an address from the user, so other providers pass without
    // `baseUrl`. The test covers an absent value and one of blanks alike: `undefined?.trim()`
    // gives undefined and `'   '.trim()` gives an empty string, and both are refused. The trimmed
    // text serves only this test; the rule doesn't change the value that is passed on.
    if (provider === OPENAI_COMPATIBLE_PROVIDER_ID && !baseUrl?.trim())
      refuse('Enter a server URL.', 'baseUrl');
  }),
);

/** @internal */
export const voice = {
  callCatalog: oc.input(v.object({ botId: v.optional(Id) })).output(CallCatalog),
  catalog: oc.output(v.array(VoiceCatalogEntrySchema)),
  status: oc
    .input(v.optional(v.object({ scope, purpose: v.optional(v.literal('call')) })))
    .output(VoiceStatusSchema),
  credentials: oc.input(v.optional(settingsScopeInput)).output(v.array(VoiceCredentialSchema)),
  connect: oc.input(ConnectVoiceInput).output(VoiceCredentialSchema),
  disconnect: oc.input(v.object({ provider: text(1) })).output(ok),
  setVoice: oc
    .input(v.object({ scope, voiceId: text(1, 120), provider: v.optional(v.string()) }))
    .output(VoiceStatusSchema),
  setSpeechModel: oc
    .input(v.object({ scope, provider: text(1), speechModel: text(0, 64) }))
    .output(VoiceCredentialSchema),
  voices: oc
    .input(v.object({ scope, provider: v.optional(v.string()) }))
    .output(v.array(VoiceInfoSchema)),
  /** Splits a text into parts that are spoken one after the other. */
  prepare: oc
    .input(
      v.object({
        text: text(0, 20_000),
        purpose: v.optional(v.picklist(['call', 'callPreview'])),
        voiceId: v.optional(text(0, 120)),
        botId: v.optional(Id),
        scope,
      }),
    )
    .output(v.object({ ready: v.boolean(), utterances: v.array(v.string()) })),
};
