// The settings of a self-hosted installation, and its updates.
import * as v from 'valibot';
import { Id, IsoDate, text, wholeNumber } from '../shared/fields';

const NullableText = v.nullable(v.string());

export const DeploymentSettingsSchema = v.object({
  ownerUserId: v.nullable(Id),
  signupsEnabled: v.boolean(),
  /** The addresses and domains that may sign up. */
  signupAllowlist: v.array(v.string()),
  hasDeploymentModelCredential: v.boolean(),
  defaultProvider: NullableText,
  defaultModel: NullableText,
  computerHost: v.nullable(v.picklist(['docker', 'this-mac'])),
  canChooseHostComputer: v.boolean(),
  sandboxProvider: v.string(),
});
export type DeploymentSettings = v.InferInput<typeof DeploymentSettingsSchema>;

const RepositoryUrl = text(0, 400);
const Branch = text(0, 200);

export const ServerUpdateSourceSchema = v.object({
  repoUrl: RepositoryUrl,
  branch: Branch,
  official: v.boolean(),
});
export type ServerUpdateSource = v.InferInput<typeof ServerUpdateSourceSchema>;

export const ServerUpdateStepSchema = v.object({
  id: text(0, 40),
  label: text(0, 200),
  ok: v.boolean(),
  exitCode: v.nullable(wholeNumber(-Infinity)),
  output: text(0, 8001),
});
export type ServerUpdateStep = v.InferInput<typeof ServerUpdateStepSchema>;

export const ServerUpdateStrategySchema = v.picklist(['pull', 'build', 'checkout']);
export type ServerUpdateStrategy = v.InferInput<typeof ServerUpdateStrategySchema>;

export const ServerUpdateModeSchema = v.picklist(['sidecar', 'checkout', 'unavailable']);
export type ServerUpdateMode = v.InferInput<typeof ServerUpdateModeSchema>;

export const ServerUpdateInstallKindSchema = v.picklist(['sidecar', 'compose', 'source']);
export type ServerUpdateInstallKind = v.InferInput<typeof ServerUpdateInstallKindSchema>;

/** One update, finished or under way. */
export const ServerUpdateRunSchema = v.object({
  startedAt: IsoDate,
  finishedAt: v.nullable(IsoDate),
  ok: v.boolean(),
  fromCommit: NullableText,
  toCommit: NullableText,
  fromTag: NullableText,
  toTag: NullableText,
  strategy: v.nullable(ServerUpdateStrategySchema),
  repoUrl: RepositoryUrl,
  branch: Branch,
  restart: v.picklist(['recreated', 'supervised', 'manual', 'not-required']),
  restartAdvice: v.string(),
  error: NullableText,
  steps: v.array(ServerUpdateStepSchema),
});
export type ServerUpdateRun = v.InferInput<typeof ServerUpdateRunSchema>;

export const ServerUpdateStatusSchema = v.object({
  supported: v.boolean(),
  unsupportedReason: NullableText,
  installKind: ServerUpdateInstallKindSchema,
  manualCommands: v.array(v.string()),
  mode: ServerUpdateModeSchema,
  strategy: v.nullable(ServerUpdateStrategySchema),
  strategyNote: NullableText,
  version: v.string(),
  revision: NullableText,
  commit: NullableText,
  branch: NullableText,
  remoteUrl: NullableText,
  /** The working copy has local changes. */
  dirty: v.boolean(),
  dirtyPaths: v.array(v.string()),
  image: NullableText,
  imageTag: NullableText,
  previousImageTag: NullableText,
  canRollback: v.boolean(),
  source: ServerUpdateSourceSchema,
  officialRepoUrl: v.string(),
  restartSupervisor: v.picklist(['systemd', 'pm2', 'declared', 'none']),
  restartAdvice: v.string(),
  /** An update runs now. */
  running: v.boolean(),
  lastRun: v.nullable(ServerUpdateRunSchema),
});
export type ServerUpdateStatus = v.InferInput<typeof ServerUpdateStatusSchema>;

export const ServerUpdateCheckSchema = v.object({
  status: v.picklist(['unavailable', 'dirty', 'up-to-date', 'available']),
  reason: NullableText,
  changed: v.array(v.string()),
  commit: NullableText,
  targetCommit: NullableText,
  targetTag: NullableText,
  /** Commits behind the target. */
  behindBy: wholeNumber(0),
});
export type ServerUpdateCheck = v.InferInput<typeof ServerUpdateCheckSchema>;

export const ServerUpdateRequestSchema = v.object({
  repoUrl: v.optional(RepositoryUrl),
  branch: v.optional(Branch),
});
export type ServerUpdateRequest = v.InferInput<typeof ServerUpdateRequestSchema>;
