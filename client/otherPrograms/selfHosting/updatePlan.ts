/*
 * Decides whether and how a self-hosted server can update, and builds the commands for it as plain
 * data without running them. There are two kinds of plan: one for Docker Compose, which either
 * pulls images or builds them from a fork, and one for a git checkout, which merges an exact
 * commit and rebuilds with npm. Remote names, branches and addresses are checked while a plan is
 * built, so a bad value throws before a caller receives any step. The steps depend on each other
 * and must run in the order of the array.
 */
import type { GitStatus } from './checkoutState';
import {
  type Command,
  type ComposeTarget,
  composePullArgv,
  composeUpArgv,
} from './composeCommands';
import {
  DEFAULT_UPDATE_BRANCH,
  DEFAULT_UPDATE_REMOTE,
  normalizeRepoUrl,
  normalizeUpdateBranch,
} from './repository';

export interface UpdateStep extends Command {
  id: string;
  /** Shown to the operator. */
  label: string;
}

/** Official images are pulled; forks have no published images and are built locally. */
export type UpdateStrategy = 'pull' | 'build';

/**
 * The reason is text for the operator and goes with the strategy, so both are chosen in one place.
 */
export const chooseUpdateStrategy = ({
  official,
}: {
  official: boolean;
}): { strategy: UpdateStrategy; reason: string } =>
  official
    ? {
        strategy: 'pull',
        reason:
          'Official releases are published as images, so the update is a download and restart.',
      }
    : {
        strategy: 'build',
        reason:
          'A fork has no published images, so the server builds this update itself. Expect minutes, not seconds.',
      };

export interface ExecutionMode {
  mode: 'unavailable' | 'sidecar' | 'checkout';
  reason: string | null;
}

/**
 * The first match wins: the off switch overrides everything, and an updater sidecar is preferred
 * when a checkout exists too.
 */
export function resolveExecutionMode(deployment: {
  disabled: boolean;
  hasUpdater: boolean;
  hasCheckout: boolean;
}): ExecutionMode {
  if (deployment.disabled)
    return { mode: 'unavailable', reason: 'Self-update is switched off for this deployment.' };
  if (deployment.hasUpdater) return { mode: 'sidecar', reason: null };
  if (deployment.hasCheckout) return { mode: 'checkout', reason: null };
  return {
    mode: 'unavailable',
    reason:
      'This deployment has neither an updater sidecar nor a git checkout, so it cannot update itself. Add the `updater` service from infra/compose/docker-compose.prod.yml.',
  };
}

/**
 * The status field tells the variants apart, so a reader must check it before using fields such as
 * changed or targetCommit.
 */
export type UpdateAvailability =
  | { status: 'unavailable'; reason: string }
  | { status: 'dirty'; changed: string[] }
  | { status: 'up-to-date'; commit: string }
  | { status: 'available'; commit: string; targetCommit: string; behindBy: number };

/**
 * The order of the checks sets the priority. A checkout with local changes is reported as dirty
 * even if it is already at the target commit.
 */
export function decideUpdateAvailability(checkout: {
  checkoutReason?: string | null;
  commit?: string | null;
  targetCommit?: string | null;
  status?: GitStatus | null;
  behindBy?: number | null;
}): UpdateAvailability {
  const { checkoutReason, commit, targetCommit, status, behindBy } = checkout;
  if (checkoutReason) return { status: 'unavailable', reason: checkoutReason };
  if (!commit || !targetCommit)
    return { status: 'unavailable', reason: 'Could not read the current commit.' };
  // A missing status does not block the update; just a status that reports changes does.
  if (status && !status.clean) return { status: 'dirty', changed: status.changed };
  if (commit === targetCommit) return { status: 'up-to-date', commit };
  // A count of 0 can also mean that the distance is unknown, so it must not be read as up to date.
  return { status: 'available', commit, targetCommit, behindBy: behindBy ?? 0 };
}

/** Accepts only full hashes. */
export const isGitCommit = (text: string): boolean =>
  /^(?:[\da-f]{40}|[\da-f]{64})$/i.test(text.trim());

/**
 * The || operator also catches a blank string, which is trimmed to an empty one and shown as
 * "unknown".
 */
export const shortCommit = (commit?: string | null): string =>
  commit?.trim().slice(0, 7) || 'unknown';

// Git parses an argument that starts with a dash as an option, and some options execute programs.
// All values are therefore validated here, regardless of the caller.

function checkedRemote(remote = DEFAULT_UPDATE_REMOTE): string {
  if (remote.startsWith('-')) throw new Error('A remote name cannot start with a dash.');
  return remote;
}

function checkedBranch(name: string): string {
  const result = normalizeUpdateBranch(name);
  // Turns the refusal into an exception, because a plan has no way to carry an error among its
  // steps.
  if ('error' in result) throw new Error(result.error);
  return result.branch;
}

function remoteStep(remote: string, address: string): UpdateStep {
  // The command below gets the normalized URL, not the original address, so git sees exactly the
  // text that passed the checks.
  const result = normalizeRepoUrl(address);
  if ('error' in result) throw new Error(result.error);
  return {
    id: 'remote',
    label: 'Point the checkout at the chosen repository',
    command: 'git',
    args: ['remote', 'set-url', remote, result.url],
  };
}

/**
 * A pull reads just the strategy and the target; the other fields matter for a build. There, a
 * missing remote or branch falls back to the default.
 */
export interface ComposeUpdate {
  strategy: UpdateStrategy;
  target: ComposeTarget;
  remote?: string;
  branch?: string;
  repointRemote?: boolean;
  repoUrl?: string;
}

export function composeUpdatePlan(update: ComposeUpdate): UpdateStep[] {
  const { strategy, target, repointRemote, repoUrl } = update;
  if (strategy !== 'build')
    return [
      { id: 'pull', label: 'Download the new images', ...composePullArgv(target) },
      { id: 'recreate', label: 'Recreate the services', ...composeUpArgv(target) },
    ];

  // Both values are checked before the array is created, since they appear in several steps below.
  const remote = checkedRemote(update.remote);
  const branch = checkedBranch(update.branch ?? DEFAULT_UPDATE_BRANCH);
  // The remote must be changed before the fetch, or the commits would come from the old
  // repository. If repointRemote is set without a repoUrl, the current remote is kept. The merge
  // uses --ff-only, so git stops with an error if the local branch has commits of its own, instead
  // of creating a merge commit.
  return [
    ...(repointRemote && repoUrl ? [remoteStep(remote, repoUrl)] : []),
    {
      id: 'fetch',
      label: 'Fetch the latest commits',
      command: 'git',
      args: ['fetch', remote, branch],
    },
    {
      id: 'checkout',
      label: `Check out ${branch}`,
      command: 'git',
      args: ['checkout', branch],
    },
    {
      id: 'merge',
      label: 'Fast-forward to the fetched commit',
      command: 'git',
      args: ['merge', '--ff-only', `${remote}/${branch}`],
    },
    {
      id: 'recreate',
      label: 'Build the new images and recreate the services',
      ...composeUpArgv(target, { build: true }),
    },
  ];
}

const runScript = (script: string, workspace: string): Command => ({
  command: 'npm',
  args: ['run', script, '--workspace', workspace],
});

/**
 * The order matters: packages are needed before the scripts can run, and the database client is
 * regenerated before the web app is built. Migrations come last, so a runner that stops at the
 * first failure leaves the database unchanged when the build breaks.
 */
const buildSteps = (): UpdateStep[] => [
  { id: 'install', label: 'Install dependencies', command: 'npm', args: ['ci'] },
  {
    id: 'generate',
    label: 'Regenerate the database client',
    ...runScript('generate', '@wemblet/db'),
  },
  { id: 'build', label: 'Build the web app', ...runScript('build', '@wemblet/web') },
  { id: 'migrate', label: 'Apply database migrations', ...runScript('migrate', '@wemblet/db') },
];

/**
 * remoteUrl is required by the type, but it is read and validated just when repointRemote is set.
 */
export interface CheckoutUpdate {
  targetCommit: string;
  remote?: string;
  repointRemote?: boolean;
  remoteUrl: string;
  branch: string;
}

/**
 * Differs from the Compose build in merging a given commit instead of the branch tip. If someone
 * pushes to the branch between the check and the update, the newer commits are fetched but not
 * merged.
 */
export function updateSteps(update: CheckoutUpdate): UpdateStep[] {
  const commit = update.targetCommit.trim();
  // An abbreviated hash or a branch name is refused here, since either could resolve to a
  // different commit later.
  if (!isGitCommit(commit)) throw new Error('An update needs a full commit digest.');
  const remote = checkedRemote(update.remote);
  const branch = checkedBranch(update.branch);
  return [
    ...(update.repointRemote ? [remoteStep(remote, update.remoteUrl)] : []),
    {
      id: 'fetch',
      label: 'Fetch the selected branch',
      command: 'git',
      args: ['fetch', '--no-tags', '--prune', remote, branch],
    },
    {
      id: 'merge',
      label: 'Fast-forward to the checked commit',
      command: 'git',
      args: ['merge', '--ff-only', commit],
    },
    ...buildSteps(),
  ];
}
