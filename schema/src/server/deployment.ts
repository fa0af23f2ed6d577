// Settings and updates of a self-hosted server.
import * as v from 'valibot';
import { ComputerHost } from '../shared/baseTypes';
import { Id, IsoDate, integer, text, wholeNumber } from '../shared/fields';

/**
 * The nullable fields must still be present: null stands for "no value", and a missing key fails
 * the parse. Keys that aren't listed are dropped from the parsed result.
 */
export const DeploymentSettingsSchema = v.object({
  ownerUserId: v.nullable(Id),
  signupsEnabled: v.boolean(),
  /** E-mail addresses and domains that are allowed to sign up. */
  signupAllowlist: v.array(v.string()),
  hasDeploymentModelCredential: v.boolean(),
  defaultProvider: v.nullable(v.string()),
  defaultModel: v.nullable(v.string()),
  computerHost: v.nullable(ComputerHost),
  canChooseHostComputer: v.boolean(),
  sandboxProvider: v.string(),
});
export type DeploymentSettings = v.InferInput<typeof DeploymentSettingsSchema>;

/**
 * Shared by the source, the request and the record of a run, so a repository URL or branch
 * accepted in a request also fits the limits of the other two.
 */
const RepositoryUrl = text(0, 400);
const Branch = text(0, 200);

/**
 * All three fields are required here, while a request may leave out the repository, the branch or
 * both.
 */
export const ServerUpdateSourceSchema = v.object({
  repoUrl: RepositoryUrl,
  branch: Branch,
  official: v.boolean(),
});
export type ServerUpdateSource = v.InferInput<typeof ServerUpdateSourceSchema>;

/**
 * The result is carried by ok, since exitCode may be null for a step that has none. A step that
 * breaks one of the length limits fails the parse of the run that contains it, and with it that of
 * a status with this run as lastRun.
 */
export const ServerUpdateStepSchema = v.object({
  id: text(0, 40),
  label: text(0, 200),
  ok: v.boolean(),
  exitCode: v.nullable(integer),
  output: text(0, 8001),
});
export type ServerUpdateStep = v.InferInput<typeof ServerUpdateStepSchema>;

export const ServerUpdateStrategySchema = v.picklist(['pull', 'build', 'checkout']);
export type ServerUpdateStrategy = v.InferInput<typeof ServerUpdateStrategySchema>;

/**
 * Strategy, mode and install kind are separate lists that share some words: "checkout" is a
 * strategy and a mode, "sidecar" a mode and an install kind. Compare a value with its own list,
 * and extend the lists separately.
 */
export const ServerUpdateModeSchema = v.picklist(['sidecar', 'checkout', 'unavailable']);
export type ServerUpdateMode = v.InferInput<typeof ServerUpdateModeSchema>;

export const ServerUpdateInstallKindSchema = v.picklist(['sidecar', 'compose', 'source']);
export type ServerUpdateInstallKind = v.InferInput<typeof ServerUpdateInstallKindSchema>;

/** A running or completed update. */
export const ServerUpdateRunSchema = v.object({
  startedAt: IsoDate,
  finishedAt: v.nullable(IsoDate),
  ok: v.boolean(),
  fromCommit: v.nullable(v.string()),
  toCommit: v.nullable(v.string()),
  fromTag: v.nullable(v.string()),
  toTag: v.nullable(v.string()),
  strategy: v.nullable(ServerUpdateStrategySchema),
  repoUrl: RepositoryUrl,
  branch: Branch,
  restart: v.picklist(['recreated', 'supervised', 'manual', 'not-required']),
  restartAdvice: v.string(),
  error: v.nullable(v.string()),
  steps: v.array(ServerUpdateStepSchema),
});
export type ServerUpdateRun = v.InferInput<typeof ServerUpdateRunSchema>;

/**
 * Combines the state of the installation with the last update. An installation without a recorded
 * run has lastRun null, and running is a flag of its own, not derived here from finishedAt.
 */
export const ServerUpdateStatusSchema = v.object({
  supported: v.boolean(),
  unsupportedReason: v.nullable(v.string()),
  installKind: ServerUpdateInstallKindSchema,
  manualCommands: v.array(v.string()),
  mode: ServerUpdateModeSchema,
  strategy: v.nullable(ServerUpdateStrategySchema),
  strategyNote: v.nullable(v.string()),
  version: v.string(),
  revision: v.nullable(v.string()),
  commit: v.nullable(v.string()),
  branch: v.nullable(v.string()),
  remoteUrl: v.nullable(v.string()),
  /** The working copy has local changes. */
  dirty: v.boolean(),
  dirtyPaths: v.array(v.string()),
  image: v.nullable(v.string()),
  imageTag: v.nullable(v.string()),
  previousImageTag: v.nullable(v.string()),
  canRollback: v.boolean(),
  source: ServerUpdateSourceSchema,
  officialRepoUrl: v.string(),
  restartSupervisor: v.picklist(['systemd', 'pm2', 'declared', 'none']),
  restartAdvice: v.string(),
  running: v.boolean(),
  lastRun: v.nullable(ServerUpdateRunSchema),
});
export type ServerUpdateStatus = v.InferInput<typeof ServerUpdateStatusSchema>;

/**
 * Unlike the commits and the tag, behindBy can't be null, so a check with the status "unavailable"
 * must still supply a number of 0 or more.
 */
export const ServerUpdateCheckSchema = v.object({
  status: v.picklist(['unavailable', 'dirty', 'up-to-date', 'available']),
  reason: v.nullable(v.string()),
  changed: v.array(v.string()),
  commit: v.nullable(v.string()),
  targetCommit: v.nullable(v.string()),
  targetTag: v.nullable(v.string()),
  /** Number of commits behind the target version. */
  behindBy: wholeNumber(0),
});
export type ServerUpdateCheck = v.InferInput<typeof ServerUpdateCheckSchema>;

/**
 * An empty object is a valid request. To leave a field unset, omit it, because v.optional accepts
 * undefined but not null.
 */
export const ServerUpdateRequestSchema = v.object({
  repoUrl: v.optional(RepositoryUrl),
  branch: v.optional(Branch),
});
export type ServerUpdateRequest = v.InferInput<typeof ServerUpdateRequestSchema>;
