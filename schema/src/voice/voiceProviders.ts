/*
 * Valibot schemas that check speech provider data at run time, with the types inferred from them,
 * so a field is changed in one place. A catalog entry describes what a provider offers, a
 * credential holds the choices saved for one, and a status tells which voice is in effect and what
 * it can do. Nothing here calls a provider.
 */
import * as v from 'valibot';
import { Id } from '../shared/fields';

/** A provider of speech synthesis. */
export const VoiceCatalogEntrySchema = v.object({
  id: v.string(),
  name: v.string(),
  description: v.string(),
  /** The provider also supports speech recognition. */
  transcribe: v.boolean(),
  /** The provider requires no API key. */
  keyless: v.optional(v.boolean()),
  speechModels: v.optional(v.array(v.object({ id: v.string(), label: v.string() }))),
});
export type VoiceCatalogEntry = v.InferInput<typeof VoiceCatalogEntrySchema>;

export const VoiceInfoSchema = v.object({
  id: v.string(),
  label: v.string(),
  description: v.optional(v.string()),
});
export type VoiceInfo = v.InferInput<typeof VoiceInfoSchema>;

/** A saved connection to a provider. Doesn't contain the key. */
export const VoiceCredentialSchema = v.object({
  id: Id,
  provider: v.string(),
  hasKey: v.boolean(),
  isDefault: v.boolean(),
  voiceId: v.string(),
  speechModel: v.string(),
  transcribe: v.boolean(),
  endpoint: v.optional(v.string(), ''),
  ttsModel: v.optional(v.string(), ''),
  sttModel: v.optional(v.string(), ''),
});
/**
 * As an input type, it leaves endpoint, ttsModel and sttModel optional, although parsing fills in
 * a default for each missing one.
 */
export type VoiceCredential = v.InferInput<typeof VoiceCredentialSchema>;

/**
 * provider must be present but may be null, whereas realtimeDictation may be missing but not null.
 */
export const VoiceStatusSchema = v.object({
  configured: v.boolean(),
  ready: v.boolean(),
  transcribe: v.boolean(),
  realtimeDictation: v.optional(v.boolean()),
  provider: v.nullable(v.string()),
  voiceId: v.string(),
});
export type VoiceStatus = v.InferInput<typeof VoiceStatusSchema>;
