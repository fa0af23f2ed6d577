// Detects local changes in the git checkout that a server runs from. Differences in line endings
// are ignored.

const READ_ONLY = ['--no-optional-locks'];
const ANY_LINE_ENDS = [...READ_ONLY, '-c', 'core.autocrlf=true'];

export const gitStatusArgv = (): string[] => [
  ...ANY_LINE_ENDS,
  ...['status', '--porcelain', '--untracked-files=no'],
];
export const gitWorktreeContentDiffArgv = (): string[] => [
  ...ANY_LINE_ENDS,
  ...['diff', '--name-only', '--ignore-cr-at-eol'],
];
export const gitIndexContentDiffArgv = (): string[] => [
  ...ANY_LINE_ENDS,
  ...['diff', '--cached', '--name-only', '--ignore-cr-at-eol'],
];
export const gitUntrackedFilesArgv = (): string[] => [
  ...READ_ONLY,
  ...['ls-files', '--others', '--exclude-standard'],
];

export interface GitStatus {
  clean: boolean;
  changed: string[];
}

export const parseGitNameOnly = (output: string): string[] =>
  output
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);

export function parseGitStatusPorcelain(output: string): GitStatus {
  // Each line has a two-letter status, which may include a space, followed by a space and the path.
  const changed = output
    .split('\n')
    .map((line) => line.trimEnd().slice(3).trim())
    .filter(Boolean);
  return { clean: !changed.length, changed };
}

export function resolveTrackedDirtyPaths(state: {
  contentDiffOk: boolean;
  contentChanged: readonly string[];
  porcelainChanged: readonly string[];
  untrackedPaths?: readonly string[];
}): { dirty: boolean; dirtyPaths: string[] } {
  const tracked = state.contentDiffOk ? state.contentChanged : state.porcelainChanged;
  const paths = new Set([...tracked, ...(state.untrackedPaths ?? [])].filter(Boolean));
  return { dirty: paths.size > 0, dirtyPaths: [...paths] };
}
