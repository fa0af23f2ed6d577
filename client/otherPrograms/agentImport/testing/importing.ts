/*
 * Connects the steps of an import for tests. `uploadOf` chooses files from an archive and builds
 * the request, and `planOf` parses such a request into a plan; both validate their result against
 * the schema. `folderOf` and `skillMd` create the input for them.
 */
import { AgentImportPlanSchema, AgentImportPreviewInput } from '@wemblix/schema/bots';
import { validated } from '@wemblix/schema/shared';
import type { AgentImportArchive } from '../archive';
import { parseAgentImport } from '../importPlan';
import { agentImportSkillFiles, agentImportUpload, chooseAgentImportFiles } from '../importUpload';

/** The upload that the client sends for an archive. */
export async function uploadOf(archive: AgentImportArchive, includeSecrets = false) {
  const { paths, read, size } = archive;
  const { entries } = await chooseAgentImportFiles(paths, read, { size, includeSecrets });
  const pairs = entries.map(({ path, home }) => [path, home] as const);
  return validated(AgentImportPreviewInput, {
    files: agentImportUpload(entries, { includeSecrets }),
    includeSecrets,
    skillFiles: agentImportSkillFiles(paths, pairs),
  });
}

export function planOf(upload: Pick<AgentImportPreviewInput, 'files' | 'skillFiles'>) {
  const plan = parseAgentImport(upload.files, upload.skillFiles);
  // The parser returns errors as values. Throwing them lets tests use the plan without a check.
  if ('error' in plan) throw plan.error;
  return validated(AgentImportPlanSchema, plan);
}

/** A selected directory, with the interface of an archive. */
export const folderOf = (files: Readonly<Record<string, string>>): AgentImportArchive => ({
  paths: Object.keys(files),
  // Counts UTF-16 units, which equal bytes only for ASCII text.
  size: (path) => files[path]?.length,
  read: (path) => files[path] ?? '',
});

/**
 * The extra `lines` go into the front matter, so 'os: [linux]' becomes a field of the skill.
 */
export const skillMd = (name: string, body = 'Steps', ...lines: string[]) =>
  ['---', `name: ${name}`, 'description: Shows', ...lines, '---', '', body].join('\n');
