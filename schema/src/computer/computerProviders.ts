import * as v from 'valibot';
import { text, trimmedText } from '../shared/fields';

/** A field in the setup form of a provider. */
export const ComputerProviderFieldSchema = v.object({
  key: v.string(),
  label: v.string(),
  kind: v.picklist(['text', 'secret', 'url', 'select']),
  required: v.boolean(),
  /** Options of a select field. */
  options: v.optional(v.array(v.object({ value: v.string(), label: v.string() }))),
  validation: v.optional(v.literal('public-https')),
  destination: v.optional(v.string()),
});
export type ComputerProviderField = v.InferInput<typeof ComputerProviderFieldSchema>;

/** A service that hosts the computers of bots. */
export const ComputerProviderDescriptorSchema = v.object({
  id: v.string(),
  displayName: v.string(),
  fields: v.array(ComputerProviderFieldSchema),
  capabilities: v.object({ perAccount: v.boolean() }),
});
export type ComputerProviderDescriptor = v.InferInput<typeof ComputerProviderDescriptorSchema>;

/** Saved settings by field key. For secrets, only their presence is returned. */
const savedFields = {
  values: v.record(v.string(), v.string()),
  savedSecrets: v.record(v.string(), v.boolean()),
};

export const ComputerProviderSettingsSchema = v.object({
  ...savedFields,
  provider: v.string(),
  defaultProvider: v.string(),
  providers: v.array(ComputerProviderDescriptorSchema),
  savedConnections: v.optional(v.record(v.string(), v.object(savedFields))),
});
export type ComputerProviderSettings = v.InferInput<typeof ComputerProviderSettingsSchema>;

export const ComputerProviderUpdateSchema = v.object({
  provider: trimmedText(1, 64),
  values: v.optional(v.record(text(0, 64), trimmedText(0, 4096)), {}),
});
export type ComputerProviderUpdate = v.InferInput<typeof ComputerProviderUpdateSchema>;
