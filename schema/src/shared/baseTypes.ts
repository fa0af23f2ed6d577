import * as v from 'valibot';
import { EmailAddress, Id } from './fields';

/** The user on whose behalf an operation acts, within one space. */
export const ActorSchema = v.object({
  userId: Id,
  spaceId: Id,
  email: EmailAddress,
  isDeploymentOwner: v.boolean(),
});
export type Actor = v.InferInput<typeof ActorSchema>;

/** Colours of bots, in the order in which pickers show them; the first is the default. */
export const BOT_COLORS = [
  '#3EC5A8',
  '#F5A03C',
  '#6A6BF5',
  '#9B5CF6',
  '#3B82F6',
  '#F2622A',
  '#D9508A',
] as const;

/** The state of a run; the last three are terminal. */
export const RunStatus = v.picklist([
  'queued',
  'leased',
  'running',
  'waiting_input',
  'waiting_takeover',
  'completed',
  'failed',
  'cancelled',
]);
export type RunStatus = v.InferInput<typeof RunStatus>;

/** The state of an action with consequences outside the system. */
export const EffectStatus = v.picklist([
  'intended',
  'completed',
  'failed',
  'ambiguous',
  'reconciled',
]);
export type EffectStatus = v.InferInput<typeof EffectStatus>;

/** The reasoning effort asked of a model, from least to most. */
export const ThinkingLevelSchema = v.picklist([
  'off',
  'minimal',
  'low',
  'medium',
  'high',
  'xhigh',
  'max',
]);
export type ThinkingLevel = v.InferInput<typeof ThinkingLevelSchema>;

/** Whose memory a memory document is. */
export const MemoryScope = v.picklist(['bot', 'user']);
export type MemoryScope = v.InferInput<typeof MemoryScope>;

/** What provides a bot's computer. */
export const SandboxKind = v.picklist([
  'none',
  'docker',
  'e2b',
  'novita',
  'daytona',
  'createos',
  'boat',
  'boxd',
  'railway',
  'kubernetes',
  'incus',
  'wuying',
  'desktop',
  'fake',
]);
export type SandboxKind = v.InferInput<typeof SandboxKind>;

/** Where a self-hosted server runs the computers of bots. @internal */
export const ComputerHost = v.picklist(['docker', 'this-mac']);

/** Does a setting apply to the whole account, or to the space that the request names? */
export const SettingsScopeSchema = v.picklist(['account', 'space']);
export type SettingsScope = v.InferInput<typeof SettingsScopeSchema>;

/** The groups of settings that a space may hold apart from the account. */
export const SpaceSettingSchema = v.picklist(['models', 'voice', 'confirmations', 'credentials']);
export type SpaceSetting = v.InferInput<typeof SpaceSettingSchema>;

/** What every procedure takes that reads or changes settings for either target. */
export const settingsScopeInput = v.object({ scope: v.optional(SettingsScopeSchema) });

/** The languages that a person may choose in the preferences. */
export const AppLocaleSchema = v.picklist([
  'en',
  'de',
  'ko',
  'tr',
  'hi',
  'pt-BR',
  'zh-CN',
  'zh-TW',
  'es',
  'ru',
  'fr',
  'he',
  'nl',
  'ja',
  'pl',
]);
export type AppLocale = v.InferInput<typeof AppLocaleSchema>;
