/*
 * Builds docker compose commands as data and runs nothing itself. The exported builders for pull,
 * up and ps go through composeCommand, which checks the target and puts the shared options before
 * the subcommand. As "up" never pulls, images must be pulled, built or present beforehand.
 */
import { type Environment, processEnvironment } from './environment';

// Commands are argument lists that run without a shell.

export interface Command {
  command: string;
  args: string[];
}

export interface ComposeTarget {
  projectName?: string;
  composeFiles: readonly string[];
  envFiles?: readonly string[];
  services?: readonly string[];
}

export const DEFAULT_COMPOSE_PROJECT_NAME = 'wemblet-prod';
export const COMPOSE_PROJECT_NAME_ENV = 'COMPOSE_PROJECT_NAME';
export const COMPOSE_PROJECT_NAME_OVERRIDE_ENV = 'WEMBLET_COMPOSE_PROJECT_NAME';
export const RECREATED_SERVICES: readonly string[] = ['api', 'worker', 'web'];

const START_TIMEOUT_SECONDS = 300;

export const isValidComposeProjectName = (name: string): boolean =>
  /^[a-zA-Z\d][\w-]{0,63}$/.test(name);

function checkedProjectName(name: string): string {
  if (isValidComposeProjectName(name)) return name;
  throw new Error(`Refusing an unusable Compose project name: ${name}`);
}

/**
 * A blank variable counts as unset, so the next one applies. An unusable name throws and doesn't
 * fall back to the default.
 */
export const resolveComposeProjectName = (env: Environment = processEnvironment()): string =>
  checkedProjectName(
    env[COMPOSE_PROJECT_NAME_ENV]?.trim() ||
      env[COMPOSE_PROJECT_NAME_OVERRIDE_ENV]?.trim() ||
      DEFAULT_COMPOSE_PROJECT_NAME,
  );

/**
 * Options such as "-p" and "--file" belong to compose itself and must precede the subcommand.
 * Later files override earlier ones, so their order is kept.
 */
function composeCommand(target: ComposeTarget, ...args: readonly string[]): Command {
  const { projectName = DEFAULT_COMPOSE_PROJECT_NAME, composeFiles, envFiles = [] } = target;
  checkedProjectName(projectName);
  if (!composeFiles.length) throw new Error('Refusing a Compose target with no Compose file.');
  return {
    command: 'docker',
    args: [
      ...['compose', '-p', projectName],
      ...envFiles.flatMap((file) => ['--env-file', file]),
      ...composeFiles.flatMap((file) => ['--file', file]),
      ...args,
    ],
  };
}

/**
 * An empty list means the default services here, because Compose would take it as all services.
 */
const servicesOf = ({ services }: ComposeTarget): readonly string[] =>
  services?.length ? services : RECREATED_SERVICES;

export const composePullArgv = (
  target: ComposeTarget,
  services: readonly string[] = servicesOf(target),
): Command => composeCommand(target, 'pull', ...services);

/**
 * Waits up to 300 seconds for the services to be running or healthy. With "build" unset, a missing
 * image makes the command fail.
 */
export const composeUpArgv = (
  target: ComposeTarget,
  {
    build = false,
    services = servicesOf(target),
  }: { build?: boolean; services?: readonly string[] } = {},
): Command =>
  composeCommand(
    target,
    ...['up', '--detach', '--wait', '--wait-timeout', `${START_TIMEOUT_SECONDS}`],
    ...['--pull', 'never', build ? '--build' : '--no-build'],
    ...services,
  );

export const composePsArgv = (target: ComposeTarget): Command =>
  composeCommand(target, 'ps', '--format', 'json');
