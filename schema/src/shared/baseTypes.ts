import * as v from 'valibot';
import { EmailAddress, Id } from './fields';

/** User and space of an operation. */
export const ActorSchema = v.object({
  userId: Id,
  spaceId: Id,
  email: EmailAddress,
  isDeploymentOwner: v.boolean(),
});
export type Actor = v.InferInput<typeof ActorSchema>;

/** Colors of bots in the order of the color picker. The first one is the default. */
export const BOT_COLORS = [
  '#3EC5A8',
  '#F5A03C',
  '#6A6BF5',
  '#9B5CF6',
  '#3B82F6',
  '#F2622A',
  '#D9508A',
] as const;

/** The last three values are final. */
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

/** State of an action with external effects. */
export const EffectStatus = v.picklist([
  'intended',
  'completed',
  'failed',
  'ambiguous',
  'reconciled',
]);
export type EffectStatus = v.InferInput<typeof EffectStatus>;

/** Reasoning effort, in ascending order. */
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

/** Owner of a memory document. */
export const MemoryScope = v.picklist(['bot', 'user']);
export type MemoryScope = v.InferInput<typeof MemoryScope>;

/** Type of a bot's computer. */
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

/** Host of the computers on a self-hosted server. @internal */
export const ComputerHost = v.picklist(['docker', 'this-mac']);

/** Whether a setting applies to the account or to the current space. */
export const SettingsScopeSchema = v.picklist(['account', 'space']);
export type SettingsScope = v.InferInput<typeof SettingsScopeSchema>;

/** Groups of settings that a space can override. */
export const SpaceSettingSchema = v.picklist(['models', 'voice', 'confirmations', 'credentials']);
export type SpaceSetting = v.InferInput<typeof SpaceSettingSchema>;

/** Input of all procedures for settings that exist in both scopes. */
export const settingsScopeInput = v.object({ scope: v.optional(SettingsScopeSchema) });

/** Selectable languages of the user interface. */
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
