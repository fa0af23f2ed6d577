import {
  AGENT_IMPORT_MAX_FILE_LENGTH,
  AGENT_IMPORT_MAX_FILES,
  AGENT_IMPORT_MAX_PATH_LENGTH,
  AGENT_IMPORT_MAX_TOTAL_LENGTH,
  type AgentImportFile,
  isAgentImportPath,
} from '@wemblix/schema/bots';
import { tooLarge } from './archiveError';
import {
  isAgentImportSecretFile,
  prepareAgentImportFiles,
  type SecretsOption,
} from './configFiles';
import { agentImportFolder, type FolderChoice } from './folderChoice';
import { bundledSkillNames } from './hermes';
import { BUNDLED_MANIFEST, isSkillPath } from './homePaths';

// Selects and prepares the files that are uploaded for an import, from a directory or an opened
// backup.

interface ChosenFile {
  /** Relative to the selected directory. */
  path: string;
  /** Relative to the agent's home. */
  home: string;
  content: string;
}

type SizeOf = (path: string) => number | undefined;

/** The maximum length of a character in UTF-8. */
const BYTES_PER_CHARACTER = 4;
const MAX_SKILL_FILES = 200;

// The server rejects the whole import for a single invalid path, so such files are skipped.
const isShort = (path: string): boolean => path.length <= AGENT_IMPORT_MAX_PATH_LENGTH;
const isUploadable = (path: string): boolean => isShort(path) && isAgentImportPath(path);

function checkSizes(paths: readonly string[], size: SizeOf = () => undefined): void {
  if (paths.length > AGENT_IMPORT_MAX_FILES) throw tooLarge();
  let total = 0;
  for (const path of paths) {
    const bytes = size(path) ?? 0;
    total += bytes;
    if (bytes > BYTES_PER_CHARACTER * AGENT_IMPORT_MAX_FILE_LENGTH) throw tooLarge();
  }
  if (total > BYTES_PER_CHARACTER * AGENT_IMPORT_MAX_TOTAL_LENGTH) throw tooLarge();
}

const manifestPath = ({ files }: FolderChoice): string | undefined =>
  Array.from(files).find(([, home]) => home === BUNDLED_MANIFEST)?.[0];

const withoutShippedSkills = (paths: readonly string[], manifest: string): FolderChoice =>
  agentImportFolder(paths, { bundledSkills: bundledSkillNames(manifest) });

export function prepareUploadedFolder(
  uploaded: readonly AgentImportFile[],
  options: SecretsOption,
): { root: string; files: Map<string, string> } {
  const contents = new Map(uploaded.map(({ path, content }) => [path, content]));
  const paths = uploaded.map(({ path }) => path);
  const firstChoice = agentImportFolder(paths);
  const manifest = manifestPath(firstChoice);
  const { root, files } =
    manifest === undefined
      ? firstChoice
      : withoutShippedSkills(paths, contents.get(manifest) ?? '');
  const homeFiles = new Map(Array.from(files, ([path, home]) => [home, contents.get(path) ?? '']));
  return { root, files: prepareAgentImportFiles(homeFiles, options) };
}

/** Reads the agent's files. Throws before reading any of them if they are too large. */
export async function chooseAgentImportFiles(
  paths: readonly string[],
  read: (path: string) => string | Promise<string>,
  { size, includeSecrets }: SecretsOption & { size?: SizeOf },
): Promise<{ entries: ChosenFile[]; hasSecretFiles: boolean }> {
  let choice = agentImportFolder(paths);
  const manifest = manifestPath(choice);
  if (manifest !== undefined) {
    checkSizes([manifest], size);
    choice = withoutShippedSkills(paths, await read(manifest));
  }
  const chosen = Array.from(choice.files).filter(([path]) => isUploadable(path));
  const kept = chosen.filter(([, home]) => includeSecrets || !isAgentImportSecretFile(home));
  checkSizes(
    kept.map(([path]) => path),
    size,
  );
  return {
    entries: await Promise.all(
      kept.map(async ([path, home]) => ({ path, home, content: await read(path) })),
    ),
    hasSecretFiles: chosen.some(([, home]) => isAgentImportSecretFile(home)),
  };
}

/** Maps the home path of each SKILL.md to the other files in its directory. */
export function agentImportSkillFiles(
  paths: readonly string[],
  chosen: Iterable<readonly [path: string, home: string]>,
): Record<string, string[]> {
  const skillFiles: Record<string, string[]> = {};
  for (const [path, home] of chosen) {
    if (!isSkillPath(home)) continue;
    const folder = path.slice(0, -'SKILL.md'.length);
    const others = paths
      .filter((other) => other.startsWith(folder) && other !== path)
      .map((other) => other.slice(folder.length))
      .filter(isShort);
    if (others.length) skillFiles[home] = others.slice(0, MAX_SKILL_FILES);
  }
  return skillFiles;
}

/** The files to upload. Secrets are removed unless `includeSecrets` is set. */
export function agentImportUpload(
  entries: readonly ChosenFile[],
  options: SecretsOption,
): AgentImportFile[] {
  const homeFiles = new Map(entries.map(({ home, content }) => [home, content]));
  const prepared = prepareAgentImportFiles(homeFiles, options);
  return entries.flatMap(({ path, home }) => {
    const content = prepared.get(home);
    return content === undefined ? [] : [{ path, content }];
  });
}
