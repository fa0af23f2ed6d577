import { AGENT_IMPORT_CONFIG_FILES } from './configFiles';
import {
  AGENT_FILE_NAMES,
  isOpenClawDailyMemory,
  isPrivatePath,
  isSkillPath,
  skillFolder,
} from './homePaths';

// People pick a folder around the home, the home itself or a workspace in it. An upload path is a
// file's path as they picked it, its home path the one in the agent's home or workspace.

export interface FolderChoice {
  /** The folder that holds the agent, if it has a name. */
  root: string;
  /** The files that belong to an import: their upload paths with their home paths. */
  files: Map<string, string>;
}

interface FolderOptions {
  /** Names of skills that ship with the runtime, in lower case: they stay behind. */
  bundledSkills?: ReadonlySet<string>;
}

const WORKSPACE_NAME = /^workspace(?:-[^/]+)?$/;
/** Folders of a home itself, even when nothing lies beside them. */
const HOME_FOLDERS: readonly string[] = ['skills', 'memory', 'memories', '.agents'];
const HOME_MARKERS: readonly string[] = [
  'openclaw.json',
  'SOUL.md',
  'IDENTITY.md',
  'HERMES.md',
  '.hermes.md',
];

const isSettingsFile = (path: string): boolean => AGENT_IMPORT_CONFIG_FILES.includes(path);

/** Without its first folder; empty for a path that has none. */
const withoutTop = (path: string): string =>
  path.includes('/') ? path.slice(path.indexOf('/') + 1) : '';
const topOf = (path: string): string => path.split('/', 1)[0] as string;

/** Does a file of a home belong to an import? */
export const isAgentImportCandidate = (path: string): boolean =>
  isSettingsFile(path) ||
  (!isPrivatePath(path) &&
    (AGENT_FILE_NAMES.has(path) || isOpenClawDailyMemory(path) || isSkillPath(path)));

/** Does the path lead to one of the agent's own texts, rather than to a setting? */
export const isAgentText = (path: string): boolean =>
  isAgentImportCandidate(path) && !isSettingsFile(path);

const isHomeFile = (path: string): boolean =>
  AGENT_FILE_NAMES.has(path) || path.startsWith('memories/');

/** Finds the agent among the paths of an upload. */
export function agentImportFolder(
  paths: readonly string[],
  { bundledSkills }: FolderOptions = {},
): FolderChoice {
  const isShipped = (path: string) =>
    bundledSkills !== undefined && isSkillPath(path) && bundledSkills.has(skillFolder(path));
  const isTaken = (path: string) => isAgentImportCandidate(path) && !isShipped(path);

  const top = topOf(paths[0] ?? '');
  const isWrapped =
    top !== '' && !HOME_FOLDERS.includes(top) && paths.every((path) => path.startsWith(`${top}/`));
  const root = isWrapped ? top : '';
  const relative = paths.map((path) => [path, isWrapped ? withoutTop(path) : path] as const);

  const workspaces = new Set(
    relative
      .filter(([, path]) => WORKSPACE_NAME.test(topOf(path)))
      .filter(([, path]) => isAgentImportCandidate(withoutTop(path)))
      .map(([, path]) => topOf(path)),
  );
  if (!workspaces.size || relative.some(([, path]) => isHomeFile(path)))
    return { root, files: new Map(relative.filter(([, path]) => isTaken(path))) };

  const [first] = workspaces;
  const workspace = workspaces.has('workspace') ? 'workspace' : first;
  if (workspace === undefined || (workspaces.size > 1 && workspace !== 'workspace'))
    return { root, files: new Map() };

  // Settings belong to the home: those of a workspace would take the place of its own.
  const files = new Map(
    relative
      .filter(([, path]) => topOf(path) === workspace)
      .map(([path, home]) => [path, withoutTop(home)] as const)
      .filter(([, path]) => isTaken(path) && !isSettingsFile(path)),
  );
  const taken = new Set(files.values());
  for (const [path, home] of relative) {
    const isShared = isSettingsFile(home) || (home.startsWith('skills/') && isSkillPath(home));
    if (isShared && !taken.has(home)) files.set(path, home);
  }
  return { root: workspace, files };
}

/** Do these paths look like the home of an agent? */
export const isAgentHome = (paths: readonly string[]): boolean =>
  paths.some((path) => path.startsWith('.openclaw/') || path.startsWith('.hermes/')) ||
  Array.from(agentImportFolder(paths).files.values()).some(
    (path) =>
      path.startsWith('memories/') ||
      HOME_MARKERS.includes(path) ||
      HOME_MARKERS.includes(withoutTop(path)),
  );
