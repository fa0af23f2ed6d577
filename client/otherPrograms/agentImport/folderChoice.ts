import { AGENT_IMPORT_CONFIG_FILES } from './configFiles';
import {
  AGENT_FILE_NAMES,
  isOpenClawDailyMemory,
  isPrivatePath,
  isSkillPath,
  skillFolder,
} from './homePaths';

// The user may select a directory around the agent's home, the home itself, or a workspace in it.
// An upload path is relative to the selected directory; a home path is relative to the home or
// workspace.

export interface FolderChoice {
  /** The name of the directory that contains the agent, or "". */
  root: string;
  /** Maps the upload paths of the selected files to their home paths. */
  files: Map<string, string>;
}

interface FolderOptions {
  /** Lowercase names of skills that are bundled with the runtime. They are not imported. */
  bundledSkills?: ReadonlySet<string>;
}

const WORKSPACE_NAME = /^workspace(?:-[^/]+)?$/;
/** Directories inside a home. They are never the home itself, even if nothing else was selected. */
const HOME_FOLDERS: readonly string[] = ['skills', 'memory', 'memories', '.agents'];
const HOME_MARKERS: readonly string[] = [
  'openclaw.json',
  'SOUL.md',
  'IDENTITY.md',
  'HERMES.md',
  '.hermes.md',
];

const isSettingsFile = (path: string): boolean => AGENT_IMPORT_CONFIG_FILES.includes(path);

/** Removes the first path segment. Returns "" if there is no other. */
const withoutTop = (path: string): string =>
  path.includes('/') ? path.slice(path.indexOf('/') + 1) : '';
const topOf = (path: string): string => path.split('/', 1)[0] as string;

export const isAgentImportCandidate = (path: string): boolean =>
  isSettingsFile(path) ||
  (!isPrivatePath(path) &&
    (AGENT_FILE_NAMES.has(path) || isOpenClawDailyMemory(path) || isSkillPath(path)));

/** Whether the file is one of the agent's own texts rather than a config file. */
export const isAgentText = (path: string): boolean =>
  isAgentImportCandidate(path) && !isSettingsFile(path);

const isHomeFile = (path: string): boolean =>
  AGENT_FILE_NAMES.has(path) || path.startsWith('memories/');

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

  // Config files are taken from the home only. Those of a workspace would replace them.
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

export const isAgentHome = (paths: readonly string[]): boolean =>
  paths.some((path) => path.startsWith('.openclaw/') || path.startsWith('.hermes/')) ||
  Array.from(agentImportFolder(paths).files.values()).some(
    (path) =>
      path.startsWith('memories/') ||
      HOME_MARKERS.includes(path) ||
      HOME_MARKERS.includes(withoutTop(path)),
  );
